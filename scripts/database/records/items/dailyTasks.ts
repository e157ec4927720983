import { bb } from '#session/bb';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { createQueue } from '#values/queue';
import { varcheck } from '#values/varcheck';
import { omitBlank } from '../base/filter';
import { codeTable } from '../codes/codeTable';
import { jobLineTable } from './remcostTable';

/*
 * The tasks of a working day, such as "Vehicle check". The entries of the daily menu are tasks, and so are those of the
 * menu of a job. The app marks a task as started when the user opens its page, and as finished when they leave the
 * page.
 */

/**
 * Only one change of tasks runs at a time. When the user goes from one page to the next, both pages change the pending
 * task at almost the same time.
 */
const enqueueTaskWork = createQueue();

/** Finds the tasks among the lines of jobs and working days. */
const taskFilter = { type: 'Menu', table: 'Daily Task' };

/**
 * Creates the user's tasks for today, such as "Vehicle check", unless they exist already. With a job number, there is a
 * task for each entry of the job menu, otherwise for each entry of the daily menu.
 */
async function addMissingTasks(jobNumber: string, entryId: string): Promise<void> {
  const { cdesc: userName, payid } = current.user;
  const { inid: vehicleId } = current.vehicle;
  if (!userName) return;
  // The diary entry may be on another day, because crews also pack ahead.
  const dayOfEntry = jobNumber || entryId ? current.diary.dddateiso : '';
  const workDate = dates.toDefault(dates.workDay());
  const filter = {
    ...taskFilter,
    date: workDate,
    ...omitBlank({ rp: jobNumber, ddid: entryId, payid, inid: vehicleId }),
  };
  const [existingTasks, menu] = await Promise.all([
    jobLineTable.get(filter, { fields: ['rcdesc', 'rcmenutype'] }),
    jobNumber ? codeTable.getJobMenu() : codeTable.getDailyMenu(),
  ]);
  const titles = new Set(existingTasks.map(({ rcdesc: title }) => title));
  // Also compare the codes, because the office may have renamed a task since this morning.
  const menuCodes = new Set(existingTasks.map(({ rcmenutype: menuCode }) => menuCode));
  const missingEntries = menu.filter(({ ccode: menuCode, cdesc: title }) => {
    if (!title || menuCodes.has(menuCode) || titles.has(title)) return false;
    titles.add(title);
    return true;
  });
  await jobLineTable.save(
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
    { bypass: true }, // tasks are never sent to the server
  );
}

/**
 * Creates the user's tasks for today, such as "Vehicle check", unless they exist already. With a job number, these are
 * the tasks of the job menu, otherwise those of the daily menu. Errors are logged.
 */
export const addDailyTasks = (jobNumber = '', entryId = ''): Promise<void> =>
  enqueueTaskWork(() => addMissingTasks(jobNumber, entryId)).catch(jobLineTable.err);

/**
 * The pending task is the one whose page the user has opened. It is finished when they leave the page. Its code, date
 * and title are stored under these keys in `bb`, which has the values that all pages share.
 */
const pendingTaskKeys = ['MenuCode', 'MenuDate', 'MenuDesc'] as const;

/** The row ID of the pending task. Its code doesn't identify it, because the menus of two jobs have the same tasks. */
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
  /** Always "DD/MM/YY", even if the company uses another date format. */
  date: string;
  /** "S" for started, "Y" for finished. */
  status: string;
  /** Called when the task is finished, either by this change or by a later one. */
  returnFunc?: OnFinished;
  /** "Jobs" for a task of the current job and diary entry. */
  menu?: string;
  /** The row ID of the task, if it is known. */
  taskId?: number;
}

/**
 * Marks a task of the day, such as "Vehicle check", as started or finished. A started task is pending until the user
 * leaves its page. If the task is finished now, returns the callback that was given when the task was started or
 * finished.
 */
async function changeTaskStatus(taskChange: TaskChange): Promise<OnFinished | undefined> {
  const { menuCode, date, status, returnFunc, menu, taskId } = taskChange;
  const isTaskOfJob = menu === 'Jobs';
  const isFinished = status === 'Y';
  const [task] = await jobLineTable.get(
    {
      ...taskFilter,
      tid: taskId,
      ...omitBlank({ payid: current.user.payid }),
      ...(isTaskOfJob && omitBlank({ rp: current.removal.rnumber, ddid: current.diary.ddid })),
      conditions: [
        { name: 'rcmenutype', op: 'key', val: menuCode },
        { name: 'rcdate', op: 'key', val: date },
      ],
    },
    { fields: ['tableID', 'rcdesc'], limit: 1 },
  );
  if (!task) {
    // The opened page has no task. Clear the pending task, or leaving this page would finish the task of another page.
    if (!isFinished || bb.get('MenuCode') === menuCode) forgetPendingTask();
    return undefined;
  }
  if (!isFinished) setPendingTask(menuCode, date, task);
  if (returnFunc) bb.set('MenuFunc', returnFunc);
  await jobLineTable.save({ tableID: task.tableID, rcstatus: status }, { bypass: true }); // tasks are never sent
  if (!isFinished) return undefined;
  forgetPendingTask();
  return bb.getOnce('MenuFunc') || undefined;
}

/**
 * Runs a change of the day's tasks after all earlier changes are saved. `changeTask` returns the callback to call if it
 * has finished a task. Errors are logged.
 */
const runTaskChange = (changeTask: () => Promise<OnFinished | undefined>): Promise<void> =>
  enqueueTaskWork(changeTask)
    .then((onFinished) => void onFinished?.())
    .catch(jobLineTable.err);

/**
 * Marks a task of the day, such as "Vehicle check", as started (`status` "S") or finished ("Y"). A started task is
 * pending until the user leaves its page. `menu` is "Jobs" for a task of the current job. `returnFunc` is called when
 * the task is finished.
 */
export const updateTask = (
  menuCode: string,
  date: string,
  status = 'Y',
  returnFunc?: OnFinished,
  menu?: string,
): Promise<void> => runTaskChange(() => changeTaskStatus({ menuCode, date, status, returnFunc, menu }));

/**
 * Marks the task whose page the user has opened (the pending task) as finished. Its code, date and title are in `bb`,
 * which has the values that all pages share. If `menu` is "Jobs", the task must belong to the current job and diary
 * entry.
 */
export const finishPendingTask = (menu?: string): Promise<void> =>
  runTaskChange(async () => {
    const [menuCode, date, title] = pendingTaskKeys.map((key) => bb.get(key));
    const isPending = menuCode && date && varcheck.isValid(title);
    return isPending ? changeTaskStatus({ menuCode, date, status: 'Y', menu, taskId: pendingTaskId }) : undefined;
  });

/** Leaves the pending task unfinished. Called when the user leaves its page without completing the task. */
export const clearPendingTask = (): Promise<void> => runTaskChange(async () => void forgetPendingTask());

// The app doesn't use this function yet. Keep it and its name.
/**
 * Finishes the pending task. If the last argument is `true`, the task stays unfinished. This function can be a listener
 * for the event that a page is hidden. The last argument is then the event, and the task is finished.
 */
export const confirmTask = (_unused?: unknown, menu?: string, shouldClear?: unknown): Promise<void> =>
  shouldClear === true ? clearPendingTask() : finishPendingTask(menu);
