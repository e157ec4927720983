/*
 * Lists the records of one type, lets the user tick them and deletes them from the device, or
 * clears the list of changes waiting to be sent. The filters, the list and the ticks are shared by
 * the whole module. A filter choice goes through `setFilter` to `loadRecords`, which empties the
 * list and reads it again. Both destructive commands ask first and then refresh the list with new
 * unsent counts.
 */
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

/**
 * `cutOff` is empty until `show` sets it, so `show` has to run before the first load by date.
 */
const state = createState({
  type: 'Jobs' as RecordType,
  all: 'Date' as 'Date' | 'All',
  cutOff: '',
});
const records = new DataSource<DeletableRecord>({ group: { by: () => state.type }, search: ['searchText'] });
/**
 * Holds `tableID` values without their type, so the ticks must not outlive a change of type.
 */
const ticked = new ReactiveSet<number>();

/** If the earlier month is shorter, returns its last day: 30 April for 31 May. */
function getDateMonthsAgo(months: number): string {
  const now = new Date();
  // Day 0 is the last day of the month before, and a negative month rolls back into earlier years.
  // On 15 January, 1 month ago gives 31 December here, and the smaller day then makes it 15
  // December.
  const lastOfMonth = new Date(now.getFullYear(), now.getMonth() - months + 1, 0);
  const day = Math.min(now.getDate(), lastOfMonth.getDate());
  return dates.toIso(new Date(lastOfMonth.setDate(day)));
}

/** Clears the list first. If old records appeared under the new type, the user could delete the wrong ones. */
async function loadRecords(filterChanges: Partial<typeof state> = {}): Promise<void> {
  records.clear();
  ticked.clear();
  Object.assign(state, filterChanges);
  const isLimitedByDate = state.all === 'Date';
  // Because the range has a start (20 years ago), records without a date aren't listed.
  const range = isLimitedByDate ? { start: getDateMonthsAgo(240), end: state.cutOff } : {};
  await records.load(readDeletableRecords(state.type, range));
}

async function setFilter<K extends keyof typeof state>(key: K, choice: Promise<(typeof state)[K] | undefined>) {
  // If nothing was chosen, the list and its ticks stay as they are.
  const value = await choice;
  if (value) await spinner.showDuring(() => loadRecords({ [key]: value }));
}

function createLossWarning(unsentCount: number): string {
  const text =
    unsentCount === 1
      ? '1 change has not been sent to the office. It will be lost.'
      : '%1 changes have not been sent to the office. They will be lost.';
  return unsentCount ? `\n\n${translate(text, unsentCount)}` : '';
}

const confirmLoss = (question: string, title: string): Promise<boolean> =>
  message.askYesNo(question, { title, buttons: ['Yes', 'Cancel'], danger: true });

const getTickedRecords = (): DeletableRecord[] => records.getVisibleTickedRows(ticked);

async function deleteTicked(): Promise<void> {
  // Keeps the type from before the dialogs, so the question and the deletion use the same one.
  const { type } = state;
  // Counts again, because changes may have been made or sent since the list was loaded.
  const rows = await countUnsentChanges(type, getTickedRecords());
  if (!rows.length) return void (await message.alert('No Records Selected', { title: 'Please Select' }));
  const question = translate('Are you sure you want to Delete selected %1 from the device?', translate(type));
  const unsentCount = rows.reduce((sum, { unsentCount }) => sum + unsentCount, 0);
  if (!(await confirmLoss(question + createLossWarning(unsentCount), 'Delete Record?'))) return;
  // Reloads only after the deletion has succeeded, which also clears the ticks.
  await spinner.showDuring(() => deleteRecords(type, rows).then(() => loadRecords()));
}

async function deletePendingChanges(): Promise<void> {
  const question = translate(
    'Are you sure you want to clear the sync table? This will remove everything from your sync list, but it will not remove any data from your device.',
  );
  const changeCount = await database.recordCount('Sync');
  const warning = changeCount ? `\n\n${translate('Changes that the office will then never get: %1', changeCount)}` : '';
  if (!(await confirmLoss(question + warning, 'Clear Table?'))) return;
  await database.clearSyncTable();
  // The records still exist, so only their counts are renewed. Signatures and outbox messages can
  // still count as unsent, because they aren't counted from the cleared table.
  await records.load(countUnsentChanges(state.type, records.rows));
}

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

export const deleteForm = {
  records,
  ticked,
  filters,
  commands,
  // Resets only the date. The type and the "By" filter keep their last choice.
  show: () => loadRecords({ cutOff: getDateMonthsAgo(1) }),
  hide: () => records.clear(),
  updateAllRadios(rows: readonly DeletableRecord[], isTicked: boolean): void {
    const ids = rows.map(({ tableID }) => tableID);
    ticked.set(ids, isTicked);
  },
};
