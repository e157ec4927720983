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
  /** "Confirmed" or "Unconfirmed". */
  confirmed?: string;
  /** Only the rows of fine-art jobs have counts, and only at the company that wants them. */
  counts?: ObjectCounts;
}

/**
 * Add this to a query for lines to make it fast, because lines are indexed by their job. Lines without a job have an
 * empty job number.
 */
export const jobsCondition = (rows: readonly DiaryPair[]) =>
  ({ name: 'rpidnumber', op: 'in', val: ['', ...rows.map(({ diary }) => diary.rpidnumber)] }) as const;

/** Returns false while the device is offline, because an update isn't possible. */
export const isJobOutOfDate = ({ removal }: DiaryPair): boolean => !isOffline() && needsSync(removal.rsynctoken ?? '');

function addressOf({ diary, removal }: DiaryPair, end: MoveEnd): string[] {
  if (!removal.rnumber) return diaryEntryAddress(diary, end);
  return firstNonEmptyAddress(addressFieldsOf(diary, end), typedAddress(diary, end), jobAddress(removal, end));
}

export function workplaceOf({ diary }: DiaryPair): MoveEnd | 'both' {
  const kind = entryKindOf(diary);
  if (/Local|Office/.test(kind)) return 'both';
  // Empty cartons are delivered to the origin.
  const isCartonDelivery = /(Carton|Ctn) Delivery/.test(kind);
  const isAtDestination = /Delivery|Unpack/.test(kind) && !isCartonDelivery;
  return isAtDestination ? 't' : 'f';
}

/** For a local move, the line names both places, such as "Hallbrook - Westerby". */
export function addressLine(pair: DiaryPair): string {
  const workplace = workplaceOf(pair);
  const { rnumber: jobNumber, rfsub: originSuburb, rtsub: destinationSuburb } = pair.removal;
  const formatAddress = (end: MoveEnd) => addressOf(pair, end).join(' ');
  if (workplace !== 'both') return formatAddress(workplace);
  const places = jobNumber ? [originSuburb, destinationSuburb] : [formatAddress('f'), formatAddress('t')];
  return places.filter(Boolean).join(' - ');
}
