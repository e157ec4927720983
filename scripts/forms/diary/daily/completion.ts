import { isEntryHidden } from '#core/navigation/menus/hiddenEntries';
import { menuCodes } from '#core/navigation/menus/menuList';
import type { Diary, Remcost } from '#database/rows';
import { type DiaryPair, diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { events } from '#session/events';
import { type DiaryListRow, jobsCondition } from './listRow';
import { reopenedEntries } from './reopenedEntries';

const fields = ['tableID', 'ddid', 'rpidnumber', 'rcmenutype', 'rcstatus', 'rcdateiso', 'rctodate'] as const;
type Task = Pick<Remcost, (typeof fields)[number]>;

/** What was done before the entry's day was done ahead, or else on another visit, from which the office has moved it. */
const isOfVisit = ({ rcdateiso, rctodate }: Task, { dddateiso }: Diary): boolean =>
  !rctodate || rctodate === dddateiso || rcdateiso >= dddateiso;

/** Tasks with neither a job nor an entry are those of the day itself. */
const isOwnTask = (task: Task, entry: Diary): boolean =>
  task.ddid === entry.ddid &&
  (entry.rpidnumber ? task.rpidnumber === entry.rpidnumber : !!entry.ddid) &&
  isOfVisit(task, entry);

/** Whether an entry has tasks that apply to its job and kind of work, and all are done that its menu showed last. */
function isDone({ diary: entry, removal }: DiaryPair, tasks: Task[]): boolean {
  const job = removal.rnumber ? removal : { rbrch: current.user.cbranch };
  const applies = ({ rcmenutype }: Task) =>
    menuCodes().some(
      (menu) =>
        menu.ccode === rcmenutype &&
        menu.cdesc !== 'Spacer' &&
        !isEntryHidden({ menu, menuMode: 'Daily', removal: job, diary: entry }),
    );
  const own = tasks.filter((task) => isOwnTask(task, entry) && applies(task));
  // Each day on which it is opened has tasks of its own.
  const last = own
    .map(({ rcdateiso }) => rcdateiso)
    .sort()
    .at(-1);
  return own.length > 0 && own.every(({ rcstatus, rcdateiso }) => rcstatus === 'Y' || rcdateiso !== last);
}

async function complete(row: DiaryListRow): Promise<DiaryListRow> {
  try {
    await diary.complete(row.diary.tableID, 'Y');
    const [stored = row.diary] = await diary.getByTid(row.diary.tableID);
    return { ...row, diary: stored };
  } catch (error) {
    diary.err(error);
    return row;
  }
}

const isOpen = (row: DiaryPair) => row.diary.ddcompleted !== 'Y';

/** With a task open again, an entry completes as any other. */
function isDue(row: DiaryListRow, tasks: Task[]): boolean {
  const isAllDone = isDone(row, tasks);
  if (!isAllDone) reopenedEntries.update(row.diary.tableID, false);
  return isAllDone && !reopenedEntries.has(row.diary.tableID);
}

/** Completes the entries whose tasks are all done. One read serves the whole list. */
export async function completeFinishedEntries(rows: DiaryListRow[]): Promise<DiaryListRow[]> {
  const tasks = await remcost.get(
    [
      jobsCondition(rows),
      { name: 'rctype', op: 'eq', val: 'Menu' },
      { name: 'ddid', op: 'in', val: rows.filter(isOpen).map((row) => row.diary.ddid) },
    ],
    { fields },
  );
  return Promise.all(rows.map((row) => (isOpen(row) && isDue(row, tasks) ? complete(row) : row)));
}

// No listing follows the day's last entry, and tomorrow's doesn't hold it: the office would never hear that it is done.
events.on('lastEntryWalked', ({ tableID }) => {
  diary
    .getRemovals([{ name: 'tableID', op: 'key', val: tableID }])
    .then(completeFinishedEntries)
    .catch(diary.err);
});
