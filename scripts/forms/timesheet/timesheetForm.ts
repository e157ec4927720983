import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import type { PageEvent } from '#core/view/pages/page';
import { addMisc, pickResourcesForJob } from './adding';
import { copySelect, editTimes } from './editing';
import { readTimesheetLines, type TimesheetLine } from './lines';
import { calcHours } from './times';
import { loadGroup, loadTimesheet, reloadTimesheet, timesheetRows, timesheetState } from './timesheetList';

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

function toggleAllDays(): Promise<void> {
  loadGroup('Date');
  return applyFilter({ allDays: !timesheetState.allDays });
}

const isEditable = () => !timesheetState.allDays;

const commands: Command[] = [
  {
    text: 'Add',
    icon: 'plus',
    primary: true,
    visible: isEditable,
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
