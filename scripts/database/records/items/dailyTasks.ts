import { bb } from '#session/bb';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { createQueue } from '#values/queue';
import { varcheck } from '#values/varcheck';
import { omitBlank } from '../base/filter';
import { codeTable } from '../codes/codeTable';
import { jobLineTable } from './remcostTable';

/*
 * Each entry of the daily menu is a task, such as "Vehicle check", and so is each entry of a job's menu. When the user
 * opens the page of a task, it is started (status "S") and pending. When they leave the page, it is finished ("Y"), or
 * stays as it is if they haven't completed it. Tasks are never sent to the server.
 */

/** When the user goes from one page to the next, both pages change the pending task at almost the same time. */
const enqueueTaskWork = createQueue();

const taskFilter = { type: 'Menu', table: 'Daily Task' };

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
    { bypass: true },
  );
}

/** Adds the missing tasks of the job menu or, without a job number, of the daily menu. Never rejects. */
export const addDailyTasks = (jobNumber = '', entryId = ''): Promise<void> =>
  enqueueTaskWork(() => addMissingTasks(jobNumber, entryId)).catch(jobLineTable.err);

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
  status: string;
  /** Called when the task is finished, either by this change or by a later one. */
  returnFunc?: OnFinished;
  /** "Jobs" for a task of the current job and diary entry. */
  menu?: string;
  taskId?: number;
}

/** Returns the callback of a task that is finished now. */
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
  await jobLineTable.save({ tableID: task.tableID, rcstatus: status }, { bypass: true });
  if (!isFinished) return undefined;
  forgetPendingTask();
  return bb.getOnce('MenuFunc') || undefined;
}

const runTaskChange = (changeTask: () => Promise<OnFinished | undefined>): Promise<void> =>
  enqueueTaskWork(changeTask)
    .then((onFinished) => void onFinished?.())
    .catch(jobLineTable.err);

/** `TaskChange` explains the parameters. Never rejects. */
export const updateTask = (
  menuCode: string,
  date: string,
  status = 'Y',
  returnFunc?: OnFinished,
  menu?: string,
): Promise<void> => runTaskChange(() => changeTaskStatus({ menuCode, date, status, returnFunc, menu }));

/** With the menu "Jobs", only finishes a task of the current job and diary entry. Never rejects. */
export const finishPendingTask = (menu?: string): Promise<void> =>
  runTaskChange(async () => {
    const [menuCode, date, title] = pendingTaskKeys.map((key) => bb.get(key));
    const isPending = menuCode && date && varcheck.isValid(title);
    return isPending ? changeTaskStatus({ menuCode, date, status: 'Y', menu, taskId: pendingTaskId }) : undefined;
  });

/** The pending task stays unfinished. Never rejects. */
export const clearPendingTask = (): Promise<void> => runTaskChange(async () => void forgetPendingTask());

/**
 * Finishes the pending task, unless the last argument is `true`. For a listener, the last argument is an event.
 *
 * The app doesn't use this function yet. Keep it and its name.
 */
export const confirmTask = (_unused?: unknown, menu?: string, shouldClear?: unknown): Promise<void> =>
  shouldClear === true ? clearPendingTask() : finishPendingTask(menu);
