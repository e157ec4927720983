import { DataSource } from '#core/view/lists/dataSource';
import { createState, current } from '#session/current';
import {
  createDiaryEntryRows,
  groupKeyReaders,
  type ResourceRow,
  readTimesheetLines,
  type TimesheetGrouping,
  type TimesheetLine,
} from './lines';

export const timesheetState = createState({
  /** Whether the timesheet shows the current job. Otherwise it shows the hours of all jobs. */
  isJob: false,
  allDays: false,
  type: 'Labour,Vehicle',
  currentGroup: 'Date' as TimesheetGrouping,
});

export const timesheetRows = new DataSource<TimesheetLine>({
  sort: [{ by: 'diarysort' }],
  key: (row) => (row.remcost ? row.remcost.tableID : `action ${row.diary.tableID}`),
});

export const getResourceRows = (): ResourceRow[] =>
  timesheetRows.rows.filter((row): row is ResourceRow => !!row.remcost);

export function loadGroup(name: TimesheetGrouping): void {
  timesheetState.currentGroup = name;
  timesheetRows.setOptions({ group: { by: groupKeyReaders[name] } });
}

export async function loadTimesheet(): Promise<void> {
  const { isJob, allDays, type } = timesheetState;
  const lines = readTimesheetLines({ rp: isJob ? current.removal.rnumber : '', type, ...(allDays && { days: 'all' }) });
  await timesheetRows.load(lines.then((rows) => (isJob ? [...rows, ...createDiaryEntryRows(rows)] : rows)));
}

/** Clears the selection, so that the next edit doesn't concern the same row by accident. */
export function reloadTimesheet(): Promise<void> {
  timesheetRows.select();
  return loadTimesheet();
}
