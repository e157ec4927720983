import { compareAll, type Reading, read, type SortKey } from '#core/view/lists/order';
import type { Remcost } from '#database/rows';
import { groupBy } from '#values/lists';
import { idOf } from '#values/varcheck';
import type { ListOrder } from '../build/arrangement';
import type { Report } from '../build/section';

export type Group<T> = [name: string, rows: T[]];

/** The groups ascend by name; within each the rows keep their order. */
export function grouped<T>(rows: readonly T[], by: Reading<T> = () => ''): Group<T>[] {
  const groups = groupBy(rows, (row) => read(row, by));
  return [...groups].sort(compareAll([{ by: ([name]) => name }]));
}

type Arranged = Partial<
  Pick<Remcost, 'rcno' | Exclude<ListOrder['sort'][number] | ListOrder['group'], 'intSort' | undefined>>
>;

const byNumber: SortKey<Arranged> = { by: ({ rcno = '' }) => Number.parseInt(rcno, 10), as: 'number' };

export function arranged<T extends Arranged>(rows: readonly T[], { group, sort }: ListOrder): Group<T>[] {
  const order = compareAll<Arranged>(sort.map((by) => (by === 'intSort' ? byNumber : { by })));
  return grouped(rows.toSorted(order), group);
}

/** The id of the report's diary entry, or the empty text. */
export const entryOf = ({ diary }: Report): string => idOf(diary?.ddid);
