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

export interface DiaryListRow extends DiaryPair {
  /** Whether the crew has confirmed the work: "Confirmed" or "Unconfirmed". */
  confirmed?: string;
  /** Only the rows of fine-art jobs have counts, and only at the company that wants them. */
  counts?: ObjectCounts;
}

/**
 * Returns a condition that limits a read of lines to the jobs of these entries. It makes the read fast, because lines
 * are indexed by their job.
 */
export const jobsCondition = (rows: readonly DiaryPair[]) =>
  ({ name: 'rpidnumber', op: 'in', val: ['', ...rows.map(({ diary }) => diary.rpidnumber)] }) as const;

/**
 * Whether the job should be fetched again before the work begins. Without a network this is false, because it isn't
 * possible.
 */
export const isJobOutOfDate = ({ removal }: DiaryPair): boolean => !isOffline() && needsSync(removal.rsynctoken ?? '');

/** Returns the lines of an address: of the entry if it has one, otherwise of its job. */
function addressOf({ diary, removal }: DiaryPair, end: MoveEnd): string[] {
  if (!removal.rnumber) return diaryEntryAddress(diary, end);
  return firstNonEmptyAddress(addressFieldsOf(diary, end), typedAddress(diary, end), jobAddress(removal, end));
}

/** Returns where the crew works: "f" at the origin, "t" at the destination, or at both for a local move. */
export function workplaceOf({ diary }: DiaryPair): MoveEnd | 'both' {
  const kind = entryKindOf(diary);
  if (/Local|Office/.test(kind)) return 'both';
  // Empty cartons are delivered to the origin.
  const isCartonDelivery = /(Carton|Ctn) Delivery/.test(kind);
  return /Delivery|Unpack/.test(kind) && !isCartonDelivery ? 't' : 'f';
}

/**
 * Returns the address of an entry in one line. For a local move, it names both places, such as "Hallbrook - Westerby".
 */
export function addressLine(pair: DiaryPair): string {
  const workplace = workplaceOf(pair);
  const { rnumber, rfsub: originSuburb, rtsub: destinationSuburb } = pair.removal;
  const formatAddress = (end: MoveEnd) => addressOf(pair, end).join(' ');
  if (workplace !== 'both') return formatAddress(workplace);
  const places = rnumber ? [originSuburb, destinationSuburb] : [formatAddress('f'), formatAddress('t')];
  return places.filter(Boolean).join(' - ');
}
