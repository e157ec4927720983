import { dateSelect } from '#core/toolkit/keypad/dateSelect';
import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import { database } from '#database/database';
import { createState } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import {
  countUnsentChanges,
  type DeletableRecord,
  type RecordType,
  readDeletableRecords,
  tableByRecordType,
} from './deletable';
import { deleteRecords } from './deleteRecords';

/** The filters of the page. */
const state = createState({
  type: 'Jobs' as RecordType,
  /** Whether the page lists only the records up to a date ("Date"), or all records ("All"). */
  all: 'Date' as 'Date' | 'All',
  /** The latest date of the listed records, as an ISO date. */
  cutOff: '',
});
const records = new DataSource<DeletableRecord>({ group: { by: () => state.type }, search: ['searchText'] });
const ticked = new ReactiveSet<number>();

/** Returns today's date some months ago. If that month is shorter, returns its last day: 30 April for 31 May. */
function getDateMonthsAgo(months: number): string {
  const now = new Date();
  const lastOfMonth = new Date(now.getFullYear(), now.getMonth() - months + 1, 0);
  const day = Math.min(now.getDate(), lastOfMonth.getDate());
  return dates.toIso(new Date(lastOfMonth.setDate(day)));
}

/**
 * Changes the filters, and loads the matching records. Clears the list before, because the records of the old type must
 * not appear under the new one. Otherwise the user could delete the wrong records.
 */
async function loadRecords(filterChanges: Partial<typeof state> = {}): Promise<void> {
  records.clear();
  ticked.clear();
  Object.assign(state, filterChanges);
  const isLimitedByDate = state.all === 'Date';
  // The range starts 20 years (240 months) ago. Because it has a start, records without a date aren't listed.
  const range = isLimitedByDate ? { start: getDateMonthsAgo(240), end: state.cutOff } : {};
  await records.load(readDeletableRecords(state.type, range));
}

/** Changes a filter to the value that the user chooses, and loads the matching records. Does nothing if they cancel. */
async function setFilter<K extends keyof typeof state>(key: K, choice: Promise<(typeof state)[K] | undefined>) {
  const value = await choice;
  if (value) await spinner.showDuring(() => loadRecords({ [key]: value }));
}

/** Returns the warning that unsent changes will be lost, or an empty text if there are none. */
function createLossWarning(unsentCount: number): string {
  const text =
    unsentCount === 1
      ? '1 change has not been sent to the office. It will be lost.'
      : '%1 changes have not been sent to the office. They will be lost.';
  return unsentCount ? `\n\n${translate(text, unsentCount)}` : '';
}

/** Asks the user for confirmation before data is deleted. */
const confirmLoss = (question: string, title: string): Promise<boolean> =>
  message.askYesNo(question, { title, buttons: ['Yes', 'Cancel'], danger: true });

const getTickedRecords = (): DeletableRecord[] => records.getVisibleTickedRows(ticked);

/** Deletes the ticked records after a confirmation. The question says how many unsent changes would be lost. */
async function deleteTicked(): Promise<void> {
  const { type } = state;
  const rows = await countUnsentChanges(type, getTickedRecords());
  if (!rows.length) return void (await message.alert('No Records Selected', { title: 'Please Select' }));
  const question = translate('Are you sure you want to Delete selected %1 from the device?', translate(type));
  const unsentCount = rows.reduce((sum, { unsentCount }) => sum + unsentCount, 0);
  if (!(await confirmLoss(question + createLossWarning(unsentCount), 'Delete Record?'))) return;
  await spinner.showDuring(() => deleteRecords(type, rows).then(() => loadRecords()));
}

/**
 * Deletes all changes that are waiting to be sent, after a confirmation. The data itself stays on the device, but the
 * server never gets these changes.
 */
async function deletePendingChanges(): Promise<void> {
  const question = translate(
    'Are you sure you want to clear the sync table? This will remove everything from your sync list, but it will not remove any data from your device.',
  );
  const changeCount = await database.recordCount('Sync');
  const warning = changeCount ? `\n\n${translate('Changes that the office will then never get: %1', changeCount)}` : '';
  if (!(await confirmLoss(question + warning, 'Clear Table?'))) return;
  await database.clearSyncTable();
  await records.load(countUnsentChanges(state.type, records.rows));
}

/** The buttons that filter the list of records by type and date. */
const filters: Command[] = [
  {
    text: 'Type:',
    caption: () => state.type,
    run: () => setFilter('type', showActionSheet(Object.keys(tableByRecordType) as RecordType[])),
  },
  { text: 'By:', caption: () => state.all, run: () => setFilter('all', showActionSheet(['All', 'Date'])) },
  {
    text: 'Date to:',
    caption: () => dates.display(state.cutOff),
    enabled: () => state.all === 'Date',
    run: () => setFilter('cutOff', dateSelect.openDate({ init: state.cutOff, title: 'Select Date' })),
  },
];

const commands: Command[] = [
  { text: 'Delete', icon: 'trash', danger: true, badge: () => getTickedRecords().length, run: deleteTicked },
  { text: 'Clear', caption: 'Sync Table', icon: 'void', danger: true, run: deletePendingChanges },
];

/** The page on which the user deletes old records, such as jobs and messages, from the device. */
export const deleteForm = {
  records,
  ticked,
  filters,
  commands,
  /** Opens the page. By default, it lists the records that are older than a month. */
  show: () => loadRecords({ cutOff: getDateMonthsAgo(1) }),
  hide: () => records.clear(),
  /** Ticks several records, or removes their ticks. */
  updateAllRadios(rows: readonly DeletableRecord[], isTicked: boolean): void {
    const ids = rows.map(({ tableID }) => tableID);
    ticked.set(ids, isTicked);
  },
};
