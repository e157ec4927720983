import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/layers/actionSheet';
import type { PageEvent } from '#core/view/pages/page';
import { addMisc, addToJob } from './adding';
import { copySelect, edit } from './editing';
import { readLines, type TimesheetLine } from './lines';
import { load, loadGroup, reload, rows, state } from './sheet';
import { calcHours } from './times';

const types: Record<string, { label: string; next: string }> = {
  'Labour,Vehicle': { label: 'All', next: 'Labour' },
  Labour: { label: 'Labour', next: 'Vehicle' },
  Vehicle: { label: 'Vehicles', next: 'Labour,Vehicle' },
};

function filter(change: Partial<typeof state>): Promise<void> {
  Object.assign(state, change);
  return reload();
}

async function setGroup(): Promise<void> {
  const name = await choose(['Job', 'Resource']);
  if (name) loadGroup(name);
}

function flipDays(): Promise<void> {
  loadGroup('Date');
  return filter({ allDays: !state.allDays });
}

/** Hours of earlier days are only read. */
const isOpen = () => !state.allDays;

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, shown: isOpen, run: () => (state.isJob ? addToJob() : addMisc()) },
  { text: 'Edit', icon: 'edit', shown: isOpen, run: () => edit() },
  { text: 'Copy', icon: 'copy', shown: () => state.isJob && isOpen(), run: () => copySelect() },
  { text: () => (state.allDays ? 'All Days' : 'Today'), shown: () => state.isJob, run: flipDays },
  { text: 'Group', caption: () => state.currentGroup, shown: () => !state.isJob, run: setGroup },
  { text: () => types[state.type]?.label ?? '', icon: 'filter', run: () => filter({ type: types[state.type]?.next }) },
];

/** The hours of people and vehicles: of the current job, or of the user's day. */
export const timesheetForm = {
  commands,

  async show({ params, visit }: PageEvent): Promise<void> {
    Object.assign(state, { isJob: params.isJob === 'true', allDays: false });
    loadGroup(state.isJob ? 'Date' : 'Resource');
    visit.afterSync(({ jobs }) => jobs.length && load());
    await load();
  },

  select: (row: TimesheetLine): void => rows.select(row),
  hide: (): void => rows.clear(),

  // Offered by name; the app itself has no caller.
  get: readLines,
  calcHours,
};
