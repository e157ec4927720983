/*
 * Holds the rows of the timesheet and the choices that decide which of them are read. `load` reads
 * with the current choices and, for a job, adds rows for actions, which are derived from the lines
 * found. `loadGroup` only arranges the rows that are already there.
 */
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
  rows.arrange({ group: { by: groupOf[name] } });
}

export async function load(): Promise<void> {
  const { isJob, allDays, type } = state;
  const lines = readLines({ rp: isJob ? current.removal.rnumber : '', type, ...(allDays && { days: 'all' }) });
  await rows.load(lines.then((found) => (isJob ? [...found, ...actionRows(found)] : found)));
}

/** After a change nothing is selected: the next one takes a tap of its own. */
export function reload(): Promise<void> {
  rows.select();
  return load();
}
