import { type ColumnOrGetter, comparatorFor, getValueText, type SortKey } from '#core/view/lists/sorting';
import type { JobLine } from '#database/rows';
import { groupBy } from '#values/lists';
import { keyOrBlank } from '#values/varcheck';
import type { ListArrangement } from '../build/arrangement';
import type { Report } from '../build/section';

export type RowGroup<T> = [name: string, rows: T[]];

/** The groups are sorted by their names. The rows of a group keep their order. */
export function groupRows<T>(rows: readonly T[], by: ColumnOrGetter<T> = () => ''): RowGroup<T>[] {
  const groups = groupBy(rows, (row) => getValueText(row, by));
  return [...groups].sort(comparatorFor([{ by: ([name]) => name }]));
}

type SortableLine = Partial<
  Pick<JobLine, 'rcno' | Exclude<ListArrangement['sort'][number] | ListArrangement['group'], 'intSort' | undefined>>
>;

const byItemNumber: SortKey<SortableLine> = { by: ({ rcno = '' }) => Number.parseInt(rcno, 10), as: 'number' };

export function sortAndGroupRows<T extends SortableLine>(
  rows: readonly T[],
  { group, sort }: ListArrangement,
): RowGroup<T>[] {
  const compare = comparatorFor<SortableLine>(sort.map((by) => (by === 'intSort' ? byItemNumber : { by })));
  return groupRows(rows.toSorted(compare), group);
}

/** Unlike `filedDiaryEntryId`, also returns the current diary entry if the report is about the whole job. */
export const reportDiaryEntryId = ({ diary }: Report): string => keyOrBlank(diary?.ddid);
