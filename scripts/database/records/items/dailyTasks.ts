import { bb } from '#session/bb';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { createQueue } from '#values/queue';
import { varcheck } from '#values/varcheck';
import { omitBlank } from '../base/filter';
import { codeTable } from '../codes/codeTable';
import { remcostTable } from './remcostTable';

/*
 * The tasks of a working day, such as "Vehicle check": one row for each entry of the daily menu, and for each entry of
 * a job's menu. The app marks a task as started when the user opens its page, and as finished when they leave the page.
 */

/**
 * One change after the other, because the page that is left and the next one change the pending task almost at once.
 */
const enqueueTaskWork = createQueue();

const taskFilter = { type: 'Menu', table: 'Daily Task' };

/** Creates the tasks that a menu has for today and that don't exist yet. Without a job, this is the daily menu. */
async function addMissingTasks(jobNumber: string, entryId: string): Promise<void> {
  const { cdesc: userName, payid } = current.user;
  const { inid: vehicleId } = current.vehicle;
  if (!userName) return;
  // The day of the diary entry isn't always today, because crews also pack ahead.
  const dayOfEntry = jobNumber || entryId ? current.diary.dddateiso : '';
  const workDate = dates.toDefault(dates.workDay());
  const filter = {
    ...taskFilter,
    date: workDate,
    ...omitBlank({ rp: jobNumber, ddid: entryId, payid, inid: vehicleId }),
  };
  const [existingTasks, menu] = await Promise.all([
    remcostTable.get(filter, { fields: ['rcdesc', 'rcmenutype'] }),
    jobNumber ? codeTable.getJobMenu() : codeTable.getDailyMenu(),
  ]);
  const titles = new Set(existingTasks.map(({ rcdesc }) => rcdesc));
  // Also compare the codes, because the office may have renamed a task since this morning.
  const menuCodes = new Set(existingTasks.map(({ rcmenutype }) => rcmenutype));
  const missingEntries = menu.filter(({ ccode, cdesc: title }) => {
    if (!title || menuCodes.has(ccode) || titles.has(title)) return false;
    titles.add(title);
    return true;
  });
  await remcostTable.save(
    missingEntries.map((menuEntry) => ({
      rctype: taskFilter.type,
      rctable: taskFilter.table,
      rcdesc: menuEntry.cdesc,
      rcmenutype: menuEntry.ccode,
      rcmenutypecode: menuEntry.cdefault,
      rcdate: workDate,
      rcdateiso: dates.workDay(),
      rctodate: dayOfEntry,
      rpidnumber: jobNumber,
      ddid: entryId,
      rcno: userName,
      payid,
      inid: vehicleId,
    })),
    { bypass: true },
  );
}

/** Creates today's tasks that don't exist yet: those of the job menu for a job, otherwise those of the daily menu. */
export const addDailyTasks = (jobNumber = '', entryId = ''): Promise<void> =>
  enqueueTaskWork(() => addMissingTasks(jobNumber, entryId)).catch(remcostTable.err);

/** The code, date and title of the pending task. Screens read them from the blackboard under these keys. */
const pendingTaskKeys = ['MenuCode', 'MenuDate', 'MenuDesc'] as const;

/** The row id of the pending task. Its code isn't enough, because the menus of two jobs have the same tasks. */
let pendingTaskId: number | undefined;

function forgetPendingTask(): void {
  for (const key of pendingTaskKeys) bb.del(key);
  pendingTaskId = undefined;
}

function setPendingTask(menuCode: string, date: string, task: { tableID: number; rcdesc: string }): void {
  pendingTaskId = task.tableID;
  bb.set('MenuCode', menuCode);
  bb.set('MenuDate', date);
  bb.set('MenuDesc', task.rcdesc);
}

type OnFinished = () => unknown;

interface TaskChange {
  menuCode: string;
  /** Always "DD/MM/YY", even if the office uses another date format. */
  date: string;
  /** "S" for started, "Y" for finished. */
  status: string;
  /** Is called when the task is finished, which may be by a later change. */
  onFinished?: OnFinished;
  /** "Jobs" for a task of the current job and diary entry. */
  menu?: string;
  /** The task's row id, if it is known. */
  taskId?: number;
}

/**
 * Stores that a task was started or finished. A started task becomes the pending one, which is finished when the user
 * leaves its page. Returns the callback to call if the task is finished now.
 */
async function changeTaskStatus(taskChange: TaskChange): Promise<OnFinished | undefined> {
  const { menuCode, date, status, onFinished, menu, taskId } = taskChange;
  const isOfJob = menu === 'Jobs';
  const isFinished = status === 'Y';
  const [task] = await remcostTable.get(
    {
      ...taskFilter,
      tid: taskId,
      ...omitBlank({ payid: current.user.payid }),
      ...(isOfJob && omitBlank({ rp: current.removal.rnumber, ddid: current.diary.ddid })),
      conditions: [
        { name: 'rcmenutype', op: 'key', val: menuCode },
        { name: 'rcdate', op: 'key', val: date },
      ],
    },
    { fields: ['tableID', 'rcdesc'], limit: 1 },
  );
  if (!task) {
    // The opened page has no task. Without this, leaving the page would finish the task of an earlier page.
    if (!isFinished || bb.get('MenuCode') === menuCode) forgetPendingTask();
    return undefined;
  }
  if (!isFinished) setPendingTask(menuCode, date, task);
  if (onFinished) bb.set('MenuFunc', onFinished);
  await remcostTable.save({ tableID: task.tableID, rcstatus: status }, { bypass: true });
  if (!isFinished) return undefined;
  forgetPendingTask();
  return bb.getOnce('MenuFunc') || undefined;
}

/** Runs the work when earlier changes of tasks are through, and then the callback that it returns. Logs a failure. */
const runTaskChange = (work: () => Promise<OnFinished | undefined>): Promise<void> =>
  enqueueTaskWork(work)
    .then((onFinished) => void onFinished?.())
    .catch(remcostTable.err);

/**
 * Marks a task of the day as started ("S") or finished ("Y"). A started task is pending until the user leaves its page.
 * `menu` is "Jobs" for a task of the current job.
 */
export const updateTask = (
  menuCode: string,
  date: string,
  status = 'Y',
  onFinished?: OnFinished,
  menu?: string,
): Promise<void> => runTaskChange(() => changeTaskStatus({ menuCode, date, status, onFinished, menu }));

/** Marks the pending task as finished. With "Jobs", only a task of the current job and diary entry is. */
export const finishPendingTask = (menu?: string): Promise<void> =>
  runTaskChange(async () => {
    const [menuCode, date, title] = pendingTaskKeys.map((key) => bb.get(key));
    const isPending = menuCode && date && varcheck.isValid(title);
    return isPending ? changeTaskStatus({ menuCode, date, status: 'Y', menu, taskId: pendingTaskId }) : undefined;
  });

/** Leaves the pending task unfinished, because the user has left its page without completing it. */
export const clearPendingTask = (): Promise<void> => runTaskChange(async () => void forgetPendingTask());

// The app doesn't call this. It is available to others by name.
/**
 * Finishes the pending task, or leaves it unfinished if the last argument is `true`. Callers may register this function
 * for a page's hide event. The event is then the last argument, and the task is finished.
 */
export const confirmTask = (_unused?: unknown, menu?: string, shouldClear?: unknown): Promise<void> =>
  shouldClear === true ? clearPendingTask() : finishPendingTask(menu);
