import { isMenuEntryHidden } from '#core/navigation/menus/hiddenEntries';
import { menuCodes } from '#core/navigation/menus/menuList';
import type { Diary, Remcost } from '#database/rows';
import { type DiaryPair, diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { events } from '#session/events';
import { type DiaryListRow, jobsCondition } from './listRow';
import { reopenedDiaryEntries } from './reopenedEntries';

/* An entry of the daily diary is completed by itself when the crew has finished all of its tasks. */

const fields = ['tableID', 'ddid', 'rpidnumber', 'rcmenutype', 'rcstatus', 'rcdateiso', 'rctodate'] as const;
type Task = Pick<Remcost, (typeof fields)[number]>;

/**
 * Whether a task counts for the day on which the entry is now. A task that was done before that day only counts if it
 * was done ahead for this day. Otherwise it belongs to another day, from which the office has moved the entry.
 */
const isForDayOfEntry = (
  { rcdateiso: dayOfTask, rctodate: plannedDay }: Task,
  { dddateiso: dayOfEntry }: Diary,
): boolean => !plannedDay || plannedDay === dayOfEntry || dayOfTask >= dayOfEntry;

/** Whether a task belongs to an entry. Tasks without a job and an entry belong to the day itself, not to an entry. */
const isTaskOfEntry = (task: Task, entry: Diary): boolean =>
  task.ddid === entry.ddid &&
  (entry.rpidnumber ? task.rpidnumber === entry.rpidnumber : !!entry.ddid) &&
  isForDayOfEntry(task, entry);

/**
 * Whether all tasks of an entry are finished. Only tasks count that the job menu shows for this job and this kind of
 * work. If there are none, this returns false.
 */
function areTasksFinished({ diary: entry, removal }: DiaryPair, tasks: Task[]): boolean {
  const job = removal.rnumber ? removal : { rbrch: current.user.cbranch };
  const isInMenu = ({ rcmenutype }: Task) =>
    menuCodes().some(
      (menu) =>
        menu.ccode === rcmenutype &&
        menu.cdesc !== 'Spacer' &&
        !isMenuEntryHidden({ menu, menuMode: 'Daily', removal: job, diary: entry }),
    );
  const entryTasks = tasks.filter((task) => isTaskOfEntry(task, entry) && isInMenu(task));
  // The crew gets new tasks on each day on which they open the entry. Only those of the last day have to be finished.
  const lastDay = entryTasks
    .map(({ rcdateiso }) => rcdateiso)
    .sort()
    .at(-1);
  return (
    entryTasks.length > 0 && entryTasks.every(({ rcstatus, rcdateiso }) => rcstatus === 'Y' || rcdateiso !== lastDay)
  );
}

/** Completes an entry and returns its row as it is then. If that fails, it returns the old row. */
async function completeEntry(row: DiaryListRow): Promise<DiaryListRow> {
  try {
    await diary.complete(row.diary.tableID, 'Y');
    const [storedEntry = row.diary] = await diary.getByTid(row.diary.tableID);
    return { ...row, diary: storedEntry };
  } catch (error) {
    diary.err(error);
    return row;
  }
}

const isOpen = (row: DiaryPair) => row.diary.ddcompleted !== 'Y';

/**
 * Whether an entry should be completed now. An entry that the user has reopened stays open, although its tasks are
 * finished. This ends when one of its tasks is open again.
 */
function shouldComplete(row: DiaryListRow, tasks: Task[]): boolean {
  const isFinished = areTasksFinished(row, tasks);
  if (!isFinished) reopenedDiaryEntries.update(row.diary.tableID, false);
  return isFinished && !reopenedDiaryEntries.has(row.diary.tableID);
}

/** Completes the entries whose tasks are all finished, and returns the updated rows. All tasks are read at once. */
export async function completeFinishedDiaryEntries(rows: DiaryListRow[]): Promise<DiaryListRow[]> {
  const tasks = await remcost.get(
    [
      jobsCondition(rows),
      { name: 'rctype', op: 'eq', val: 'Menu' },
      { name: 'ddid', op: 'in', val: rows.filter(isOpen).map((row) => row.diary.ddid) },
    ],
    { fields },
  );
  return Promise.all(rows.map((row) => (isOpen(row) && shouldComplete(row, tasks) ? completeEntry(row) : row)));
}

// Entries are normally completed when the list of the diary is shown. After the last entry of a day, that doesn't
// happen any more, and the list of the next day doesn't contain it. Otherwise the office would not learn that it is
// completed.
events.on('lastEntryWalked', ({ tableID }) => {
  diary
    .getRemovals([{ name: 'tableID', op: 'key', val: tableID }])
    .then(completeFinishedDiaryEntries)
    .catch(diary.err);
});
