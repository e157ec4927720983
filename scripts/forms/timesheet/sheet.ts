import { DataSource } from '#core/view/lists/dataSource';
import { current, drawable } from '#session/current';
import { actionRows, type Grouping, groupOf, type LineRow, readLines, type TimesheetLine } from './lines';

export const state = drawable({
  isJob: false,
  allDays: false,
  type: 'Labour,Vehicle',
  currentGroup: 'Date' as Grouping,
});

export const rows = new DataSource<TimesheetLine>({
  sort: [{ by: 'diarysort' }],
  key: (row) => (row.remcost ? row.remcost.tableID : `action ${row.diary.tableID}`),
});

export const listedLines = (): LineRow[] => rows.rows.filter((row): row is LineRow => !!row.remcost);

export function loadGroup(name: Grouping): void {
  state.currentGroup = name;
  // Of all jobs, the last days are looked for.
  rows.arrange({ group: { by: groupOf[name], descending: name === 'Date' && !state.isJob } });
}

/** Hours that have just been entered stay in sight: the next man's may differ, or there was a slip. */
export async function load(added: readonly number[] = []): Promise<void> {
  const { isJob, allDays, type } = state;
  const rp = isJob ? current.removal.rnumber : '';
  const listed = [...added, ...listedLines().map(({ remcost: { tableID } }) => tableID)];
  const lines = readLines({ rp, days: allDays ? 'all' : 'due', type, listed });
  await rows.load(lines.then((found) => (isJob ? [...found, ...actionRows(found)] : found)));
}

/** After a change nothing is selected: the next one takes a tap of its own. */
export function reload(added?: readonly number[]): Promise<void> {
  rows.select();
  return load(added);
}
