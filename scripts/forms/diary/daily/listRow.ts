import {
  addressFieldsOf,
  entryAddress,
  firstNonEmpty,
  jobAddress,
  type MoveEnd,
  typedAddress,
} from '#core/summary/places';
import { isOffline } from '#core/view/dialogs/networkCheck';
import type { DiaryPair } from '#records/diary/diary';
import { entryKindOf } from '#records/diary/entryKind';
import { needsSync } from '#session/access/login';

export interface ObjectCounts {
  pieceCount: number;
  packCount: number;
  packed: number;
  unpacked: number;
}

export interface DiaryListRow extends DiaryPair {
  /** What the crew has answered to being booked. */
  confirmed?: string;
  /** Only a fine-art job of the fine-art company has them. */
  counts?: ObjectCounts;
}

/** Job items are indexed by their job: without this, a read for the listed entries goes through every inventory. */
export const jobsCondition = (rows: readonly DiaryPair[]) =>
  ({ name: 'rpidnumber', op: 'in', val: ['', ...rows.map(({ diary }) => diary.rpidnumber)] }) as const;

/** Without a network, a job has to do as it is. */
export const isOutOfDate = ({ removal }: DiaryPair): boolean => !isOffline() && needsSync(removal.rsynctoken ?? '');

function addressOf({ diary, removal }: DiaryPair, end: MoveEnd): string[] {
  if (!removal.rnumber) return entryAddress(diary, end);
  return firstNonEmpty(addressFieldsOf(diary, end), typedAddress(diary, end), jobAddress(removal, end));
}

/** Where the work of this kind is done; a local move has two places. */
export function workplaceOf({ diary }: DiaryPair): MoveEnd | 'both' {
  const kind = entryKindOf(diary);
  if (/Local|Office/.test(kind)) return 'both';
  return /Delivery|Unpack/.test(kind) && !/(Carton|Ctn) Delivery/.test(kind) ? 't' : 'f';
}

export function addressLine(pair: DiaryPair): string {
  const [end, { rnumber, rfsub, rtsub }] = [workplaceOf(pair), pair.removal];
  const line = (which: MoveEnd) => addressOf(pair, which).join(' ');
  if (end !== 'both') return line(end);
  return (rnumber ? [rfsub, rtsub] : [line('f'), line('t')]).filter(Boolean).join(' - ');
}
