import type { Column, ConditionList, SaveRow } from '#database/database';
import type { Diary, Removal } from '#database/rows';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import { createQueue } from '#values/queue';
import type { FilterValue } from '../base/filter';
import { removal } from '../jobs/removal';
import { type DiaryFilter, diaryTable } from './diaryTable';

export interface DiaryPair {
  diary: Diary;
  /** Without columns when the entry has no job, or its job is not on the device. */
  removal: Partial<Removal>;
}

/** The entries with their jobs, in the order of the entries. `fields` have to name `rnumber`. */
async function pairWithRemovals(entries: Diary[], fields?: readonly Column<'Removal'>[]): Promise<DiaryPair[]> {
  const val = entries.flatMap(({ rpidnumber }) => rpidnumber || []);
  const jobs = await removal.get([{ name: 'rnumber', op: 'in', val }], { fields });
  const byNumber = new Map(jobs.map((job) => [job.rnumber, job]));
  return entries.map((diary) => ({ diary, removal: byNumber.get(diary.rpidnumber) ?? {} }));
}

const getRemovals = async (filter?: DiaryFilter | ConditionList<'Diary'>): Promise<DiaryPair[]> =>
  pairWithRemovals(await diaryTable.get(filter));

export interface NewDiaryEntry {
  type?: string;
  desc?: string;
  debrief?: string;
  /** "DD/MM/YYYY" */
  date?: string;
  dateIso?: string;
  time?: string;
  completed?: string;
  completedby?: string;
  assigned?: string;
  rpidnumber?: string;
  /** The office is not told. */
  bypass?: boolean;
}

/** Records something done. */
const add = (action: NewDiaryEntry) =>
  diaryTable.save(
    {
      ddtype: action.type,
      dddesc: action.desc,
      dddebrief: action.debrief,
      dddate: action.date,
      dddateiso: action.dateIso,
      ddtime: action.time,
      ddcompleted: action.completed,
      ddcompletedby: action.completedby,
      ddassigned: action.assigned,
      rpidnumber: action.rpidnumber,
    },
    { bypass: action.bypass },
  );

/** The entry at work: who leaves its page completes it without naming it. */
let remembered: FilterValue;
/** On which day it stood when the work began: should the office move it, that day's work is not done. */
let dayOfWork = '';

// The next user's entries have row ids of their own.
events.on('sessionReset', () => {
  remembered = undefined;
});

const inTurn = createQueue();

async function setStatus(id: FilterValue, status: 'S' | 'Y'): Promise<void> {
  const [entry] = await diaryTable.getByTid(id);
  if (!entry) return;
  if (status === 'S') dayOfWork = entry.dddateiso;
  await diaryTable.save({
    tableID: entry.tableID,
    ...(entry.ddtype === 'Daily Task' && { ddtime: dates.toShortTime() }),
    ...(entry.ddcompleted !== 'Y' && { ddcompleted: status }),
    ddcompletedby: current.user.ccode,
    // It names who has finished, if anybody has.
    ...(status === 'S' && { _defaultedColumns: ['ddcompletedby'] }),
  });
  if (status === 'Y' && remembered === id) remembered = undefined;
}

/** Starts ("S") or completes ("Y") an entry; with null, the one named last. What is completed stays so. */
function complete(id: FilterValue, status: 'S' | 'Y'): Promise<void> {
  if (id !== null) remembered = id;
  const mine = remembered;
  return inTurn(() => setStatus(mine, status));
}

/** Fills an entry's kind in, from the action chosen by its key action or by its description. */
function preSave<R extends SaveRow<'Diary'>>(row: R, mode?: string): R {
  const byKey = mode === 'keyaction';
  const chosen = byKey ? row.ddkeyaction : row.dddesc;
  const action = chosen
    ? getBufferList('Action').findLast(({ ckeyaction, cdesc }) => (byKey ? ckeyaction : cdesc) === chosen)
    : undefined;
  if (action) {
    const { ccode, cdesc, cdiary, cistask, cisappt, ckeyaction } = action;
    Object.assign(row, { ddtype: ccode, dddiary: cdiary });
    Object.assign(row, byKey ? { dddesc: cdesc, ddistask: cistask, ddisappt: cisappt } : { ddkeyaction: ckeyaction });
  }
  if (row.dddiary) row.dddiary = String(row.dddiary).replace(/[, ]/g, '');
  return row;
}

/** The diary: appointments, tasks, the steps of a job, and what was done. */
export const diary = {
  ...diaryTable,
  getRemovals,
  pairWithRemovals,
  add,
  complete,
  /** A page completes its entry as it is left: the list that follows it waits for that. */
  waitForStatusSaves: (): Promise<void> => inTurn(async () => {}),
  isInProgress: ({ tableID, dddateiso }: Diary): boolean => Number(remembered) === tableID && dddateiso === dayOfWork,
  preSave,
  // Offered by name; the app itself has no caller.
  getByMidGetRemovals: (ddid: FilterValue) => getRemovals([{ name: 'ddid', op: 'key', val: ddid }]),
  getByRpGetRemovals: (number: FilterValue) => getRemovals([{ name: 'rpidnumber', op: 'key', val: number }]),
};
