import {
  addressFieldsOf,
  diaryEntryAddress,
  firstNonEmptyAddress,
  jobAddress,
  type MoveEnd,
  typedAddress,
} from '#core/summary/places';
import { isOffline } from '#core/view/dialogs/networkCheck';
import type { DiaryPair } from '#records/diary/diary';
import { entryKindOf } from '#records/diary/entryKind';
import { needsSync } from '#session/access/login';

/** How many works of art a diary entry handles, and in how many containers. */
export interface ObjectCounts {
  pieceCount: number;
  packCount: number;
  packed: number;
  unpacked: number;
}

/** A diary entry in the list of the daily diary, with its job. */
export interface DiaryListRow extends DiaryPair {
  /** Whether the crew has confirmed the work: "Confirmed" or "Unconfirmed". */
  confirmed?: string;
  /** Only the rows of fine-art jobs have counts, and only at the company that wants them. */
  counts?: ObjectCounts;
}

/**
 * Returns a database condition for the lines (crew, tasks, items) of the jobs to which these diary entries belong. It
 * makes the query fast, because lines are indexed by their job. Lines without a job have an empty job number.
 */
export const jobsCondition = (rows: readonly DiaryPair[]) =>
  ({ name: 'rpidnumber', op: 'in', val: ['', ...rows.map(({ diary }) => diary.rpidnumber)] }) as const;

/**
 * Whether the job of a diary entry should be updated before the work begins, because the last update was long ago.
 * While the device is offline, returns false, because an update isn't possible.
 */
export const isJobOutOfDate = ({ removal }: DiaryPair): boolean => !isOffline() && needsSync(removal.rsynctoken ?? '');

/** Returns the lines of the address at which the crew works: that of the diary entry, or by default that of its job. */
function addressOf({ diary, removal }: DiaryPair, end: MoveEnd): string[] {
  if (!removal.rnumber) return diaryEntryAddress(diary, end);
  return firstNonEmptyAddress(addressFieldsOf(diary, end), typedAddress(diary, end), jobAddress(removal, end));
}

/**
 * Returns where the crew of a diary entry works: "f" at the origin of the move, "t" at the destination, or "both" for a
 * local move.
 */
export function workplaceOf({ diary }: DiaryPair): MoveEnd | 'both' {
  const kind = entryKindOf(diary);
  if (/Local|Office/.test(kind)) return 'both';
  // Empty cartons are delivered to the origin.
  const isCartonDelivery = /(Carton|Ctn) Delivery/.test(kind);
  const isAtDestination = /Delivery|Unpack/.test(kind) && !isCartonDelivery;
  return isAtDestination ? 't' : 'f';
}

/**
 * Returns the address of a diary entry as a single line for the list. For a local move, the line names both places,
 * such as "Hallbrook - Westerby". The origin is "f" (from), and the destination is "t" (to).
 */
export function addressLine(pair: DiaryPair): string {
  const workplace = workplaceOf(pair);
  const { rnumber: jobNumber, rfsub: originSuburb, rtsub: destinationSuburb } = pair.removal;
  const formatAddress = (end: MoveEnd) => addressOf(pair, end).join(' ');
  if (workplace !== 'both') return formatAddress(workplace);
  const places = jobNumber ? [originSuburb, destinationSuburb] : [formatAddress('f'), formatAddress('t')];
  return places.filter(Boolean).join(' - ');
}
