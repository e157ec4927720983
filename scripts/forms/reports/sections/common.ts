import { type ColumnOrGetter, comparatorFor, readColumn, type SortKey } from '#core/view/lists/sorting';
import type { Remcost } from '#database/rows';
import { groupBy } from '#values/lists';
import { keyOrBlank } from '#values/varcheck';
import type { ListOrder } from '../build/arrangement';
import type { Report } from '../build/section';

export type RowGroup<T> = [name: string, rows: T[]];

/** The groups ascend by name; within each the rows keep their order. */
export function groupRows<T>(rows: readonly T[], by: ColumnOrGetter<T> = () => ''): RowGroup<T>[] {
  const groups = groupBy(rows, (row) => readColumn(row, by));
  return [...groups].sort(comparatorFor([{ by: ([name]) => name }]));
}

type Arranged = Partial<
  Pick<Remcost, 'rcno' | Exclude<ListOrder['sort'][number] | ListOrder['group'], 'intSort' | undefined>>
>;

const byNumber: SortKey<Arranged> = { by: ({ rcno = '' }) => Number.parseInt(rcno, 10), as: 'number' };

export function sortAndGroupRows<T extends Arranged>(rows: readonly T[], { group, sort }: ListOrder): RowGroup<T>[] {
  const order = comparatorFor<Arranged>(sort.map((by) => (by === 'intSort' ? byNumber : { by })));
  return groupRows(rows.toSorted(order), group);
}

/** The id of the report's diary entry, or the empty text. */
export const reportEntryId = ({ diary }: Report): string => keyOrBlank(diary?.ddid);
