import { DataSource } from '#core/view/lists/dataSource';
import { createState, current } from '#session/current';
import {
  createEntryRows,
  type Grouping,
  groupKeyReaders,
  type LineRow,
  readTimesheetLines,
  type TimesheetLine,
} from './lines';

export const timesheetState = createState({
  isJob: false,
  allDays: false,
  type: 'Labour,Vehicle',
  currentGroup: 'Date' as Grouping,
});

export const timesheetRows = new DataSource<TimesheetLine>({
  sort: [{ by: 'diarysort' }],
  key: (row) => (row.remcost ? row.remcost.tableID : `action ${row.diary.tableID}`),
});

export const listedLines = (): LineRow[] => timesheetRows.rows.filter((row): row is LineRow => !!row.remcost);

export function loadGroup(name: Grouping): void {
  timesheetState.currentGroup = name;
  timesheetRows.setOptions({ group: { by: groupKeyReaders[name] } });
}

export async function loadTimesheet(): Promise<void> {
  const { isJob, allDays, type } = timesheetState;
  const lines = readTimesheetLines({ rp: isJob ? current.removal.rnumber : '', type, ...(allDays && { days: 'all' }) });
  await timesheetRows.load(lines.then((found) => (isJob ? [...found, ...createEntryRows(found)] : found)));
}

/** After a change nothing is selected: the next one takes a tap of its own. */
export function reloadTimesheet(): Promise<void> {
  timesheetRows.select();
  return loadTimesheet();
}
