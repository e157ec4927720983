import { dateSelect } from '#core/toolkit/keypad/dateSelect';
import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import { database } from '#database/database';
import { createState } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { countUnsentChanges, type DeletableRecord, type RecordType, readDeletableRecords, tables } from './deletable';
import { deleteRecords } from './deleteRecords';

const state = createState({ type: 'Jobs' as RecordType, all: 'Date' as 'Date' | 'All', cutOff: '' });
const records = new DataSource<DeletableRecord>({ group: { by: () => state.type }, search: ['words'] });
const ticked = new ReactiveSet<number>();

/** The same day so many months ago, or the last of that month. */
function monthsAgo(months: number): string {
  const now = new Date();
  const last = new Date(now.getFullYear(), now.getMonth() - months + 1, 0);
  return dates.toIso(new Date(last.setDate(Math.min(now.getDate(), last.getDate()))));
}

/** Rows of the type before must not stand under the new one's name, where they could be deleted as such. */
async function get(choice: Partial<typeof state> = {}): Promise<void> {
  records.clear();
  ticked.clear();
  Object.assign(state, choice);
  await records.load(
    readDeletableRecords(state.type, state.all === 'All' ? {} : { start: monthsAgo(240), end: state.cutOff }),
  );
}

async function setChoice<K extends keyof typeof state>(key: K, answer: Promise<(typeof state)[K] | undefined>) {
  const value = await answer;
  if (value) await spinner.showDuring(() => get({ [key]: value }));
}

function warning(unsent: number): string {
  const text =
    unsent === 1
      ? '1 change has not been sent to the office. It will be lost.'
      : '%1 changes have not been sent to the office. They will be lost.';
  return unsent ? `\n\n${translate(text, unsent)}` : '';
}

const agrees = (question: string, title: string): Promise<boolean> =>
  message.askYesNo(question, { title, buttons: ['Yes', 'Cancel'], danger: true });

const chosen = (): DeletableRecord[] => records.visibleRowsOf(ticked);

async function confirm(): Promise<void> {
  const { type } = state;
  const rows = await countUnsentChanges(type, chosen());
  if (!rows.length) return void (await message.alert('No Records Selected', { title: 'Please Select' }));
  const question = translate('Are you sure you want to Delete selected %1 from the device?', translate(type));
  if (!(await agrees(question + warning(rows.reduce((sum, { unsent }) => sum + unsent, 0)), 'Delete Record?'))) return;
  await spinner.showDuring(() => deleteRecords(type, rows).then(() => get()));
}

async function clearSync(): Promise<void> {
  const question = translate(
    'Are you sure you want to clear the sync table? This will remove everything from your sync list, but it will not remove any data from your device.',
  );
  const count = await database.recordCount('Sync');
  const loss = count ? `\n\n${translate('Changes that the office will then never get: %1', count)}` : '';
  if (!(await agrees(question + loss, 'Clear Table?'))) return;
  await database.clearSyncTable();
  await records.load(countUnsentChanges(state.type, records.rows));
}

const filters: Command[] = [
  {
    text: 'Type:',
    caption: () => state.type,
    run: () => setChoice('type', choose(Object.keys(tables) as RecordType[])),
  },
  { text: 'By:', caption: () => state.all, run: () => setChoice('all', choose(['All', 'Date'])) },
  {
    text: 'Date to:',
    caption: () => dates.display(state.cutOff),
    enabled: () => state.all === 'Date',
    run: () => setChoice('cutOff', dateSelect.openDate({ init: state.cutOff, title: 'Select Date' })),
  },
];

const commands: Command[] = [
  { text: 'Delete', icon: 'trash', danger: true, badge: () => chosen().length, run: confirm },
  { text: 'Clear', caption: 'Sync Table', icon: 'void', danger: true, run: clearSync },
];

/** Frees the device of old records. */
export const deleteForm = {
  records,
  ticked,
  filters,
  commands,
  show: () => get({ cutOff: monthsAgo(1) }),
  hide: () => records.clear(),
  updateAllRadios: (rows: readonly DeletableRecord[], on: boolean) =>
    ticked.set(
      rows.map(({ tableID }) => tableID),
      on,
    ),
};
