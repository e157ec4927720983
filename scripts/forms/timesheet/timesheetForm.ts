import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import type { PageEvent } from '#core/view/pages/page';
import { addMisc, pickResourcesForJob } from './adding';
import { copySelect, editTimes } from './editing';
import { readTimesheetLines, type TimesheetLine } from './lines';
import { calcHours } from './times';
import { loadGroup, loadTimesheet, reloadTimesheet, timesheetRows, timesheetState } from './timesheetList';

/**
 * The button that filters the timesheet by people ("Labour") and vehicles: its label for each filter, and the filter
 * after the next tap.
 */
const typeFilters: Record<string, { label: string; next: string }> = {
  'Labour,Vehicle': { label: 'All', next: 'Labour' },
  Labour: { label: 'Labour', next: 'Vehicle' },
  Vehicle: { label: 'Vehicles', next: 'Labour,Vehicle' },
};

function applyFilter(changes: Partial<typeof timesheetState>): Promise<void> {
  Object.assign(timesheetState, changes);
  return reloadTimesheet();
}

async function setGroup(): Promise<void> {
  const name = await showActionSheet(['Job', 'Resource']);
  if (name) loadGroup(name);
}

/** Switches between the hours of today and those of all days. */
function toggleAllDays(): Promise<void> {
  loadGroup('Date');
  return applyFilter({ allDays: !timesheetState.allDays });
}

/** Whether the user can change the hours. While all days are shown, the timesheet is read-only. */
const isEditable = () => !timesheetState.allDays;

/**
 * The buttons above the timesheet. Some are only shown for the hours of a job, others only for those of a day. "Copy"
 * copies the times of the selected row to other people and vehicles.
 */
const commands: Command[] = [
  {
    text: 'Add',
    icon: 'plus',
    primary: true,
    visible: isEditable,
    // `addMisc` adds time that belongs to no job, such as a training.
    run: () => (timesheetState.isJob ? pickResourcesForJob() : addMisc()),
  },
  { text: 'Edit', icon: 'edit', visible: isEditable, run: () => editTimes() },
  { text: 'Copy', icon: 'copy', visible: () => timesheetState.isJob && isEditable(), run: () => copySelect() },
  {
    text: () => (timesheetState.allDays ? 'All Days' : 'Today'),
    visible: () => timesheetState.isJob,
    run: toggleAllDays,
  },
  { text: 'Group', caption: () => timesheetState.currentGroup, visible: () => !timesheetState.isJob, run: setGroup },
  {
    text: () => typeFilters[timesheetState.type]?.label ?? '',
    icon: 'filter',
    run: () => applyFilter({ type: typeFilters[timesheetState.type]?.next }),
  },
];

/**
 * The timesheet: the working hours of people and vehicles. It is opened for the current job, or for the user's day with
 * all jobs.
 */
export const timesheetForm = {
  commands,

  async show({ params, visit }: PageEvent): Promise<void> {
    const isJob = params.isJob === 'true';
    Object.assign(timesheetState, { isJob, allDays: false });
    loadGroup(isJob ? 'Date' : 'Resource');
    visit.onSyncEnd(({ jobs: updatedJobs }) => updatedJobs.length && loadTimesheet());
    await loadTimesheet();
  },

  select: (row: TimesheetLine): void => timesheetRows.select(row),
  hide: (): void => timesheetRows.clear(),

  // The app doesn't use these functions yet. Keep them and their names.
  get: readTimesheetLines,
  calcHours,
};
