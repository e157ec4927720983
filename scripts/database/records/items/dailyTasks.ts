import { bb } from '#session/bb';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { createQueue } from '#values/queue';
import { varcheck } from '#values/varcheck';
import { omitBlank } from '../base/filter';
import { codeTable } from '../codes/codeTable';
import { remcostTable } from './remcostTable';

/** A page that is left and the next task that is opened speak of the same pending task, one right after the other. */
const inTurn = createQueue();

const isTask = { type: 'Menu', table: 'Daily Task' };

async function addMissing(job: string, ddid: string): Promise<void> {
  const { cdesc, payid } = current.user;
  const { inid } = current.vehicle;
  if (!cdesc) return;
  // Crews pack ahead: the day on which the entry stands isn't always today.
  const rctodate = job || ddid ? current.diary.dddateiso : '';
  const rcdate = dates.toDefault(dates.workDay());
  const filter = { ...isTask, date: rcdate, ...omitBlank({ rp: job, ddid, payid, inid }) };
  const [existing, menu] = await Promise.all([
    remcostTable.get(filter, { fields: ['rcdesc', 'rcmenutype'] }),
    job ? codeTable.getJobMenu() : codeTable.getDailyMenu(),
  ]);
  const titles = new Set(existing.map(({ rcdesc }) => rcdesc));
  // A task that was renamed since this morning is the same task.
  const known = new Set(existing.map(({ rcmenutype }) => rcmenutype));
  const missing = menu.filter(
    ({ ccode, cdesc }) => cdesc && !known.has(ccode) && !titles.has(cdesc) && titles.add(cdesc),
  );
  await remcostTable.save(
    missing.map((code) => ({
      rctype: isTask.type,
      rctable: isTask.table,
      rcdesc: code.cdesc,
      rcmenutype: code.ccode,
      rcmenutypecode: code.cdefault,
      rcdate,
      rcdateiso: dates.workDay(),
      rctodate,
      rpidnumber: job,
      ddid,
      rcno: cdesc,
      payid,
      inid,
    })),
    { bypass: true },
  );
}

/** Creates the task rows that today still lacks: of the day's menu, or with a job of the job menu. */
export const addDailyTasks = (job = '', ddid = ''): Promise<void> =>
  inTurn(() => addMissing(job, ddid)).catch(remcostTable.err);

/** The task whose page is open, as the screens find it on the blackboard. */
const pendingKeys = ['MenuCode', 'MenuDate', 'MenuDesc'] as const;

/** The menus of two jobs have the same tasks: only its row tells which one is pending. */
let pendingRow: number | undefined;

function forget(): void {
  for (const key of pendingKeys) bb.del(key);
  pendingRow = undefined;
}

function remember(code: string, date: string, task: { tableID: number; rcdesc: string }): void {
  pendingRow = task.tableID;
  bb.set('MenuCode', code);
  bb.set('MenuDate', date);
  bb.set('MenuDesc', task.rcdesc);
}

type Done = () => unknown;

interface Change {
  code: string;
  /** "DD/MM/YY", whatever the office's form of dates. */
  date: string;
  status: string;
  returnFunc?: Done;
  type?: string;
  /** The task's row, where it is known. */
  tid?: number;
}

/** Answers what is to be done once the task is finished. */
async function change({ code, date, status, returnFunc, type, tid }: Change): Promise<Done | undefined> {
  const isOfJob = type === 'Jobs';
  const [task] = await remcostTable.get(
    {
      ...isTask,
      tid,
      ...omitBlank({ payid: current.user.payid }),
      ...(isOfJob && omitBlank({ rp: current.removal.rnumber, ddid: current.diary.ddid })),
      conditions: [
        { name: 'rcmenutype', op: 'key', val: code },
        { name: 'rcdate', op: 'key', val: date },
      ],
    },
    { fields: ['tableID', 'rcdesc'], limit: 1 },
  );
  if (!task) {
    // The page that opens now would finish the task before when it is left.
    if (status !== 'Y' || bb.get('MenuCode') === code) forget();
    return undefined;
  }
  if (status !== 'Y') remember(code, date, task);
  if (returnFunc) bb.set('MenuFunc', returnFunc);
  await remcostTable.save({ tableID: task.tableID, rcstatus: status }, { bypass: true });
  if (status !== 'Y') return undefined;
  forget();
  return bb.getOnce('MenuFunc') || undefined;
}

const settle = (work: () => Promise<Done | undefined>): Promise<void> =>
  inTurn(work)
    .then((done) => void done?.())
    .catch(remcostTable.err);

/** Sets a task of the day to started ("S") or finished ("Y"); one that is started is pending until its page is left. */
export const updateTask = (code: string, date: string, status = 'Y', returnFunc?: Done, type?: string): Promise<void> =>
  settle(() => change({ code, date, status, returnFunc, type }));

/** Finishes the pending task; with the type "Jobs", one of the current job and diary entry. */
export const finishPendingTask = (type?: string): Promise<void> =>
  settle(async () => {
    const [code, date, title] = pendingKeys.map((key) => bb.get(key));
    const isPending = code && date && varcheck.isValid(title);
    return isPending ? change({ code, date, status: 'Y', type, tid: pendingRow }) : undefined;
  });

/** Leaves the pending task as it is: its page has not done it. */
export const clearPendingTask = (): Promise<void> => settle(async () => void forget());

// Offered by name; the app itself has no caller.
/** Others bind it to the hiding of a page, whose event comes last: only `true` forgets the task. */
export const confirmTask = (_skip?: unknown, type?: string, clear?: unknown): Promise<void> =>
  clear === true ? clearPendingTask() : finishPendingTask(type);
