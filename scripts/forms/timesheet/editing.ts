import { hasStartedToday } from '#core/navigation/workflow/dayTasks';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { Diary, Remcost } from '#database/rows';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { isOnOtherDay, removeOutdatedColumns } from '#records/diary/movedEntries';
import { moveLinesToJobOfEntry } from '#records/items/crewLines';
import { remcost } from '#records/items/remcost';
import { current, setDiary } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { copyTimes, entryTimes, hasOtherTimes } from './copyTimes';
import { deriveCrewTimes, offerEntryUpdate, offerOverwrite, pickLinePerResource, toFilledRows } from './corrections';
import { createLineRows, type LineRow, readEntryCrew } from './lines';
import { sendTimesMessage } from './messages';
import { createTimeFields, entryTimeColumns, lineTimeColumns } from './timeFields';
import { listedLines, reloadTimesheet, timesheetRows, timesheetState } from './timesheetList';

/** As they are now, on the job to which the office may have moved them. */
const asStored = async (ids: readonly number[]): Promise<LineRow[]> => {
  const stored = await remcost.getByTids([...ids]);
  return createLineRows(await moveLinesToJobOfEntry(stored.flatMap((line) => line ?? [])));
};

/** Hours count for the day for which they are entered, also when the office moves the line meanwhile. */
function onItsDay(row: Partial<Remcost>, { rcdate, rcdateiso }: Remcost, now?: Remcost): Partial<Remcost> {
  if (!now || now.rcdateiso === rcdateiso) return row;
  const { _enteredColumns = [] } = row as { _enteredColumns?: readonly string[] };
  return {
    ...row,
    rcdate,
    rcdateiso,
    _enteredColumns: [..._enteredColumns, 'rcdate', 'rcdateiso'],
  } as Partial<Remcost>;
}

async function editLine({ remcost: listed, diary: action }: LineRow): Promise<void> {
  const stored = async () => (await remcost.getByTid(listed.tableID))[0];
  const line = await stored();
  if (!line) return reloadTimesheet();
  const { fields, opened, mergeStoredTimes } = createTimeFields<Remcost>(lineTimeColumns, action?.ddtime);
  const answer = await dynamicModal.open<Remcost>({
    title: 'Edit Item',
    table: 'Remcost',
    item: line,
    buttons: { del: line.rcno },
    onOpen: opened,
    async preSave(entered, item, changed) {
      const now = await stored();
      const row = mergeStoredTimes(entered, item, changed, now);
      return changed.some((column) => column !== 'rcqty') ? onItsDay(row, line, now) : row;
    },
    values: [
      { text: 'Name', value: 'rcno', disabled: true },
      { text: 'Date', value: 'rcdate', type: 'date', disabled: true },
      ...fields,
      { text: 'Quantity', value: 'rcqty', type: 'number', step: '1' },
    ],
  });
  if (!answer) return;
  await reloadTimesheet();
  if (answer.status !== 'saved') return;
  const saved = { ...line, ...answer.row };
  if (action) await offerEntryUpdate(action, saved);
  await reloadTimesheet();
  await sendTimesMessage(await asStored([saved.tableID]), timesheetState.isJob);
}

async function editAction({ tableID }: Diary): Promise<void> {
  const stored = async () => (await diary.getByTid(tableID))[0];
  const action = await stored();
  if (!action) return reloadTimesheet();
  const { fields, opened, mergeStoredTimes } = createTimeFields<Diary>(entryTimeColumns);
  let entered: Partial<Diary> = {};
  // Who has worked on the day that was shown gets its times, also when the office has moved the entry meanwhile.
  const workedOf = (saved: Partial<Diary>): Diary => ({
    ...action,
    ...(isOnOtherDay(action, saved) ? entered : saved),
  });
  const answer = await dynamicModal.open<Diary>({
    title: 'Edit Item',
    table: 'Diary',
    item: action,
    buttons: { del: action.dddesc },
    onOpen: opened,
    async preSave(row, item, changed) {
      const now = (await stored()) ?? action;
      entered = mergeStoredTimes(row, item, changed, now);
      return removeOutdatedColumns(entered, item, now, changed);
    },
    getDependentRows: async (saved) => ({ Remcost: await deriveCrewTimes(workedOf(saved)) }),
    values: [
      { text: 'Description', value: 'dddesc', disabled: true },
      { text: 'Date', value: 'dddate', type: 'date', disabled: true },
      { text: 'OnSite', value: 'ddonsite', type: 'time' },
      ...fields,
    ],
  });
  if (answer?.status === 'deleted') {
    if (current.diary.tableID === tableID) setDiary();
    await reloadTimesheet();
  }
  if (answer?.status !== 'saved') return;
  // The entry at work stays the current one: its remaining tasks must not be ticked on another's list.
  await setCurrentDiary(hasStartedToday(current.diary) ? current.diary.tableID : tableID);
  const worked = workedOf(answer.row);
  // An entry that was saved as it stood brings nothing along.
  await remcost.save(await deriveCrewTimes(worked));
  await reloadTimesheet();
  const [crew, times] = [await readEntryCrew(worked), entryTimes(worked)];
  await offerOverwrite(pickLinePerResource(crew, worked.ddid, times).map((line) => [line, copyTimes(line, times)]));
  await reloadTimesheet();
  await sendTimesMessage(await asStored(crew.map((line) => line.tableID)), true);
}

export function editTimes(row = timesheetRows.selected): Promise<unknown> {
  if (!row) return message.alert('Please select a Record to Edit first', { title: 'Select Record' });
  return row.remcost ? editLine(row) : editAction(row.diary);
}

/** One person may be on two visits of the day, or still on yesterday's: each of his lines says on which. */
const named = ({ remcost: line, diary: action }: LineRow) => {
  const day = line.rcdateiso === dates.workDay() ? '' : dates.display(line.rcdateiso);
  const start = measures.displayTime(line.rcstart || action?.ddtime || '');
  return { ...line, visit: joinWithDashes(translate(action?.dddesc || line.rcdesc), day, start) };
};

async function chooseTargets(): Promise<readonly Remcost[] | undefined> {
  const looks = { line: 'rcno', subline: 'visit', translate: false } as const;
  const rows = listedLines().map(named);
  const entries = { rows, result: 'tableID', isAlternate: true, ...looks } as const;
  return (await globalLookup.pickMany<(typeof rows)[number]>(entries))?.rows;
}

/** Who has no times yet gets the copied ones; who has others keeps them, unless the user says so. */
export async function copySelect(source = timesheetRows.selected): Promise<unknown> {
  if (!source) return message.alert('Please select a record to copy first', { title: 'Select Record' });
  const how = await choose(['Copy to All Records', 'Copy to Selected Records']);
  if (!how) return;
  const { ddid } = source.remcost ?? source.diary;
  const times = source.remcost ?? entryTimes(source.diary);
  const ofDay = listedLines().flatMap(({ date, remcost: line }) => (date === source.date ? line : []));
  const targets = how === 'Copy to All Records' ? pickLinePerResource(ofDay, ddid, times) : await chooseTargets();
  if (!targets) return;
  // Others may have entered theirs since the list was read.
  const stored = await remcost.getByTids(targets.map(({ tableID }) => tableID));
  const changes = stored.flatMap((line) => (line ? [[line, copyTimes(line, times)] as const] : []));
  await remcost.save(toFilledRows(changes.filter(([line, times]) => !hasOtherTimes(times, line))));
  await offerOverwrite(changes.filter(([line, times]) => hasOtherTimes(times, line)));
  return reloadTimesheet();
}
