import { hasStartedToday } from '#core/navigation/workflow/dayTasks';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { DiaryEntry, JobLine } from '#database/rows';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { isOnOtherDay, removeOutdatedColumns } from '#records/diary/movedEntries';
import { moveLinesToAppointmentJob } from '#records/items/crewLines';
import { remcost } from '#records/items/remcost';
import { current, setDiary } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { copyTimes, hasConflictingTimes, toLineTimes } from './copyTimes';
import {
  deriveCrewTimes,
  offerDiaryEntryUpdate,
  offerTimeOverwrite,
  pickLinePerResource,
  toAutoFilledRows,
} from './corrections';
import { createResourceRows, type ResourceRow, readDiaryEntryCrew } from './lines';
import { sendTimesMessage } from './messages';
import { createTimeFields, diaryEntryTimeColumns, lineTimeColumns } from './timeFields';
import { getResourceRows, reloadTimesheet, timesheetRows, timesheetState } from './timesheetList';

/*
 * A diary entry and each line of its crew have working times. When the user saves some of them, others can follow:
 *
 * | The user saves …           | At once, the app fills in       | After a question, the app overwrites |
 * | -------------------------- | ------------------------------- | ------------------------------------ |
 * | the times of a diary entry | times that its crew lacks       | other times of its crew              |
 * | the times of one line      | nothing                         | the times of the diary entry         |
 * | copied times               | lines without conflicting times | lines with conflicting times         |
 *
 * After the first two, the customer or the office gets a message if the settings ask for one.
 */

const readLatestRows = async (ids: readonly number[]): Promise<ResourceRow[]> => {
  const storedLines = await remcost.getByTids([...ids]);
  return createResourceRows(await moveLinesToAppointmentJob(storedLines.flatMap((line) => line ?? [])));
};

/**
 * The hours are saved for the day that the form has shown (`openedLine`), even if the office has moved them to another
 * day while the form was open (`storedLine`).
 */
function restoreEnteredDay(change: Partial<JobLine>, openedLine: JobLine, storedLine?: JobLine): Partial<JobLine> {
  const { rcdate: enteredDate, rcdateiso: enteredIsoDate } = openedLine;
  const wasMoved = storedLine && storedLine.rcdateiso !== enteredIsoDate;
  if (!wasMoved) return change;
  const { _enteredColumns: enteredColumns = [] } = change as { _enteredColumns?: readonly string[] };
  return {
    ...change,
    rcdate: enteredDate,
    rcdateiso: enteredIsoDate,
    // Otherwise the form would not save the date, because the user hasn't changed it.
    _enteredColumns: [...enteredColumns, 'rcdate', 'rcdateiso'],
  } as Partial<JobLine>;
}

async function editWorkingHours({ remcost: listedLine, diary: entry }: ResourceRow): Promise<void> {
  const readStoredLine = async () => (await remcost.getByTid(listedLine.tableID))[0];
  const line = await readStoredLine();
  if (!line) return reloadTimesheet();
  const { rcno: name } = line;
  const { ddtime: startOfEntry } = entry ?? {};
  const { fields, onOpen, mergeStoredTimes } = createTimeFields<JobLine>(lineTimeColumns, startOfEntry);
  const result = await dynamicModal.open<JobLine>({
    title: 'Edit Item',
    table: 'Remcost',
    item: line,
    buttons: { del: name },
    onOpen,
    async preSave(row, openedItem, changedColumns) {
      const storedLine = await readStoredLine();
      const change = mergeStoredTimes(row, openedItem, changedColumns, storedLine);
      // All fields that can be changed are times, except for the quantity. If only the quantity has changed, the line
      // stays on the day to which the office has moved it.
      const hasNewTimes = changedColumns.some((column) => column !== 'rcqty');
      return hasNewTimes ? restoreEnteredDay(change, line, storedLine) : change;
    },
    values: [
      { text: 'Name', value: 'rcno', disabled: true },
      { text: 'Date', value: 'rcdate', type: 'date', disabled: true },
      ...fields,
      { text: 'Quantity', value: 'rcqty', type: 'number', step: '1' },
    ],
  });
  if (!result) return;
  await reloadTimesheet();
  if (result.status !== 'saved') return;
  const savedLine = { ...line, ...result.row };
  if (entry) await offerDiaryEntryUpdate(entry, savedLine);
  await reloadTimesheet();
  await sendTimesMessage(await readLatestRows([savedLine.tableID]), timesheetState.isJob);
}

async function editDiaryEntryTimes({ tableID }: DiaryEntry): Promise<void> {
  const readStoredEntry = async () => (await diary.getByTid(tableID))[0];
  const entry = await readStoredEntry();
  if (!entry) return reloadTimesheet();
  const { fields, onOpen, mergeStoredTimes } = createTimeFields<DiaryEntry>(diaryEntryTimeColumns);
  let enteredRow: Partial<DiaryEntry> = {};
  // If the office has moved the entry to another day while the form was open, the entered times are not saved with the
  // entry. The crew still gets them, because they have worked on the day that the form has shown.
  const findWorkedTimes = (savedRow: Partial<DiaryEntry>): DiaryEntry => ({
    ...entry,
    ...(isOnOtherDay(entry, savedRow) ? enteredRow : savedRow),
  });
  const result = await dynamicModal.open<DiaryEntry>({
    title: 'Edit Item',
    table: 'Diary',
    item: entry,
    buttons: { del: entry.dddesc },
    onOpen,
    async preSave(row, openedItem, changedColumns) {
      const storedEntry = (await readStoredEntry()) ?? entry;
      enteredRow = mergeStoredTimes(row, openedItem, changedColumns, storedEntry);
      return removeOutdatedColumns(enteredRow, openedItem, storedEntry, changedColumns);
    },
    getDependentRows: async (savedRow) => ({ Remcost: await deriveCrewTimes(findWorkedTimes(savedRow)) }),
    values: [
      { text: 'Description', value: 'dddesc', disabled: true },
      { text: 'Date', value: 'dddate', type: 'date', disabled: true },
      { text: 'OnSite', value: 'ddonsite', type: 'time' },
      ...fields,
    ],
  });
  if (result?.status === 'deleted') {
    if (current.diary.tableID === tableID) setDiary(); // there is no current entry any more
    await reloadTimesheet();
  }
  if (result?.status !== 'saved') return;
  // The edited entry becomes the current one, unless the crew has begun to work at another one. Otherwise they would
  // complete the remaining tasks of that entry in the wrong list.
  await setCurrentDiary(hasStartedToday(current.diary) ? current.diary.tableID : tableID);
  const workedEntry = findWorkedTimes(result.row);
  // If the user has saved the form without a change, it has not stored the times of the crew.
  await remcost.save(await deriveCrewTimes(workedEntry));
  await reloadTimesheet();
  const crewLines = await readDiaryEntryCrew(workedEntry);
  const newTimes = toLineTimes(workedEntry);
  const linesToChange = pickLinePerResource(crewLines, workedEntry.ddid, newTimes);
  await offerTimeOverwrite(linesToChange.map((line) => [line, copyTimes(line, newTimes)]));
  await reloadTimesheet();
  // `true`: the message is about the hours of a job.
  await sendTimesMessage(await readLatestRows(crewLines.map((line) => line.tableID)), true);
}

export function editTimes(row = timesheetRows.selected): Promise<unknown> {
  if (!row) return message.alert('Please select a Record to Edit first', { title: 'Select Record' });
  return row.remcost ? editWorkingHours(row) : editDiaryEntryTimes(row.diary);
}

/** One person may have several lines. Those from another day also show their date. */
const addEntryText = ({ remcost: line, diary: entry }: ResourceRow) => {
  const otherDay = line.rcdateiso === dates.workDay() ? '' : dates.display(line.rcdateiso);
  const start = measures.displayTime(line.rcstart || entry?.ddtime || '');
  return { ...line, entryText: joinWithDashes(translate(entry?.dddesc || line.rcdesc), otherDay, start) };
};

async function chooseCopyTargets(): Promise<readonly JobLine[] | undefined> {
  const rows = getResourceRows().map(addEntryText);
  const answer = await globalLookup.pickMany<(typeof rows)[number]>({
    rows,
    result: 'tableID',
    isAlternate: true,
    line: 'rcno',
    subline: 'entryText',
    translate: false,
  });
  return answer?.rows;
}

export async function copySelect(source = timesheetRows.selected): Promise<unknown> {
  if (!source) return message.alert('Please select a record to copy first', { title: 'Select Record' });
  const answer = await showActionSheet(['Copy to All Records', 'Copy to Selected Records']);
  if (!answer) return;
  const { ddid: entryId } = source.remcost ?? source.diary;
  const times = source.remcost ?? toLineTimes(source.diary);
  const linesOfSameDay = getResourceRows().flatMap(({ date, remcost: line }) => (date === source.date ? line : []));
  const isForAll = answer === 'Copy to All Records';
  const targets = isForAll ? pickLinePerResource(linesOfSameDay, entryId, times) : await chooseCopyTargets();
  if (!targets) return;
  // Read the lines again, because colleagues may have entered times since the list was shown.
  const storedLines = await remcost.getByTids(targets.map(({ tableID }) => tableID));
  const changes = storedLines.flatMap((line) => (line ? [[line, copyTimes(line, times)] as const] : []));
  const hasConflict = ([line, newTimes]: (typeof changes)[number]) => hasConflictingTimes(newTimes, line);
  await remcost.save(toAutoFilledRows(changes.filter((change) => !hasConflict(change))));
  await offerTimeOverwrite(changes.filter(hasConflict));
  return reloadTimesheet();
}
