import { type ColumnOrGetter, comparatorFor, getValueText, type SortKey } from '#core/view/lists/sorting';
import type { JobLine } from '#database/rows';
import { groupBy } from '#values/lists';
import { keyOrBlank } from '#values/varcheck';
import type { ListArrangement } from '../build/arrangement';
import type { Report } from '../build/section';

export type RowGroup<T> = [name: string, rows: T[]];

/** Groups rows by a column. The groups are sorted by their names. The rows of a group keep their order. */
export function groupRows<T>(rows: readonly T[], by: ColumnOrGetter<T> = () => ''): RowGroup<T>[] {
  const groups = groupBy(rows, (row) => getValueText(row, by));
  return [...groups].sort(comparatorFor([{ by: ([name]) => name }]));
}

/** The columns that are needed to sort and group the items of a job. */
type SortableLine = Partial<
  Pick<JobLine, 'rcno' | Exclude<ListArrangement['sort'][number] | ListArrangement['group'], 'intSort' | undefined>>
>;

const byItemNumber: SortKey<SortableLine> = { by: ({ rcno = '' }) => Number.parseInt(rcno, 10), as: 'number' };

/** Sorts and groups the items of a job as the parameters of the report say. */
export function sortAndGroupRows<T extends SortableLine>(
  rows: readonly T[],
  { group, sort }: ListArrangement,
): RowGroup<T>[] {
  const compare = comparatorFor<SortableLine>(sort.map((by) => (by === 'intSort' ? byItemNumber : { by })));
  return groupRows(rows.toSorted(compare), group);
}

/** Returns the ID of the report's diary entry, or an empty text if the report has none. */
export const reportDiaryEntryId = ({ diary }: Report): string => keyOrBlank(diary?.ddid);
