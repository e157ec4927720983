import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/dialogs/actionSheet';
import type { PageEvent } from '#core/view/pages/page';
import { addMisc, pickResourcesForJob } from './adding';
import { copySelect, editTimes } from './editing';
import { readTimesheetLines, type TimesheetLine } from './lines';
import { calcHours } from './times';
import { loadGroup, loadTimesheet, reloadTimesheet, timesheetRows, timesheetState } from './timesheetList';

const types: Record<string, { label: string; next: string }> = {
  'Labour,Vehicle': { label: 'All', next: 'Labour' },
  Labour: { label: 'Labour', next: 'Vehicle' },
  Vehicle: { label: 'Vehicles', next: 'Labour,Vehicle' },
};

function filter(change: Partial<typeof timesheetState>): Promise<void> {
  Object.assign(timesheetState, change);
  return reloadTimesheet();
}

async function setGroup(): Promise<void> {
  const name = await choose(['Job', 'Resource']);
  if (name) loadGroup(name);
}

function flipDays(): Promise<void> {
  loadGroup('Date');
  return filter({ allDays: !timesheetState.allDays });
}

/** Hours of earlier days are only read. */
const isOpen = () => !timesheetState.allDays;

const commands: Command[] = [
  {
    text: 'Add',
    icon: 'plus',
    primary: true,
    visible: isOpen,
    run: () => (timesheetState.isJob ? pickResourcesForJob() : addMisc()),
  },
  { text: 'Edit', icon: 'edit', visible: isOpen, run: () => editTimes() },
  { text: 'Copy', icon: 'copy', visible: () => timesheetState.isJob && isOpen(), run: () => copySelect() },
  { text: () => (timesheetState.allDays ? 'All Days' : 'Today'), visible: () => timesheetState.isJob, run: flipDays },
  { text: 'Group', caption: () => timesheetState.currentGroup, visible: () => !timesheetState.isJob, run: setGroup },
  {
    text: () => types[timesheetState.type]?.label ?? '',
    icon: 'filter',
    run: () => filter({ type: types[timesheetState.type]?.next }),
  },
];

/** The hours of people and vehicles: of the current job, or of the user's day. */
export const timesheetForm = {
  commands,

  async show({ params, visit }: PageEvent): Promise<void> {
    Object.assign(timesheetState, { isJob: params.isJob === 'true', allDays: false });
    loadGroup(timesheetState.isJob ? 'Date' : 'Resource');
    visit.onSyncEnd(({ jobs }) => jobs.length && loadTimesheet());
    await loadTimesheet();
  },

  select: (row: TimesheetLine): void => timesheetRows.select(row),
  hide: (): void => timesheetRows.clear(),

  // Offered by name; the app itself has no caller.
  get: readTimesheetLines,
  calcHours,
};
