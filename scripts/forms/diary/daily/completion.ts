import { isMenuEntryHidden } from '#core/navigation/menus/hiddenEntries';
import { menuCodes } from '#core/navigation/menus/menuList';
import type { DiaryEntry, JobLine } from '#database/rows';
import { type DiaryPair, diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { events } from '#session/events';
import type { ReferenceRow } from '#session/rows';
import { type DiaryListRow, jobsCondition } from './listRow';
import { reopenedDiaryEntries } from './reopenedEntries';

/*
 * A diary entry has tasks for its crew, such as "Check the inventory". When all of them are finished, the app completes
 * the entry:
 * - when the diary is listed,
 * - after the last job of a day,
 * - when the crew starts to work at an entry, for the entries of the last seven days.
 *
 * An entry that the user has reopened stays open. The app only completes it again if one of its tasks was unfinished
 * in the meantime.
 */

const fields = ['tableID', 'ddid', 'rpidnumber', 'rcmenutype', 'rcstatus', 'rcdateiso', 'rctodate'] as const;
type Task = Pick<JobLine, (typeof fields)[number]>;

/**
 * An earlier task only counts if it was planned for this day and done in advance. Otherwise it belongs to a previous
 * day, from which the office has moved the entry.
 */
const isForDayOfEntry = (
  { rcdateiso: dayOfTask, rctodate: plannedDay }: Task,
  { dddateiso: dayOfEntry }: DiaryEntry,
): boolean => !plannedDay || plannedDay === dayOfEntry || dayOfTask >= dayOfEntry;

/**
 * Tasks without a job and without a diary entry belong to the day itself, such as the check of a vehicle in the
 * morning.
 */
function isTaskOfEntry(task: Task, entry: DiaryEntry): boolean {
  const { ddid: entryId, rpidnumber: jobNumber } = entry;
  const isSameEntry = task.ddid === entryId;
  const isSameJob = jobNumber ? task.rpidnumber === jobNumber : !!entryId;
  return isSameEntry && isSameJob && isForDayOfEntry(task, entry);
}

/** Only tasks count that the menu shows for this job and this kind of work. */
function areTasksFinished({ diary: entry, removal }: DiaryPair, tasks: Task[]): boolean {
  const job = removal.rnumber ? removal : { rbrch: current.user.cbranch };
  const isVisibleInMenu = (menu: ReferenceRow) =>
    menu.cdesc !== 'Spacer' && !isMenuEntryHidden({ menu, menuMode: 'Daily', removal: job, diary: entry });
  const isInMenu = ({ rcmenutype: menuCode }: Task) =>
    menuCodes().some((menu) => menu.ccode === menuCode && isVisibleInMenu(menu));
  const entryTasks = tasks.filter((task) => isTaskOfEntry(task, entry) && isInMenu(task));
  // The crew gets new tasks on each day on which they open the diary entry.
  const days = entryTasks.map(({ rcdateiso: day }) => day);
  const lastDay = days.sort().at(-1);
  const tasksOfLastDay = entryTasks.filter(({ rcdateiso: day }) => day === lastDay);
  return entryTasks.length > 0 && tasksOfLastDay.every(({ rcstatus: status }) => status === 'Y');
}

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

function shouldComplete(row: DiaryListRow, tasks: Task[]): boolean {
  const { tableID: entryId } = row.diary;
  const isFinished = areTasksFinished(row, tasks);
  if (!isFinished) reopenedDiaryEntries.setReopened(entryId, false);
  return isFinished && !reopenedDiaryEntries.has(entryId);
}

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

// After the last entry of a day, the crew doesn't return to the list, and the list of the next day doesn't contain this
// entry. So without this, the office would not see that the work is done.
events.on('lastJobCompleted', ({ tableID }) => {
  diary
    .getRemovals([{ name: 'tableID', op: 'key', val: tableID }])
    .then(completeFinishedDiaryEntries)
    .catch(diary.err);
});
