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
  /** Is empty if the entry has no job, or if its job is not on the device. */
  removal: Partial<Removal>;
}

/**
 * Returns diary entries with their jobs. If only some `fields` of the jobs are read, `rnumber` has to be one of them.
 */
async function pairWithRemovals(entries: Diary[], fields?: readonly Column<'Removal'>[]): Promise<DiaryPair[]> {
  const jobNumbers = entries.flatMap(({ rpidnumber }) => rpidnumber || []);
  const jobs = await removal.get([{ name: 'rnumber', op: 'in', val: jobNumbers }], { fields });
  const jobsByNumber = new Map(jobs.map((job) => [job.rnumber, job]));
  return entries.map((entry) => ({ diary: entry, removal: jobsByNumber.get(entry.rpidnumber) ?? {} }));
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
  /** If true, the entry is not sent to the office. */
  bypass?: boolean;
}

/** Adds a diary entry for something that was done, such as a payment or a phone call. */
const add = (entry: NewDiaryEntry) =>
  diaryTable.save(
    {
      ddtype: entry.type,
      dddesc: entry.desc,
      dddebrief: entry.debrief,
      dddate: entry.date,
      dddateiso: entry.dateIso,
      ddtime: entry.time,
      ddcompleted: entry.completed,
      ddcompletedby: entry.completedby,
      ddassigned: entry.assigned,
      rpidnumber: entry.rpidnumber,
    },
    { bypass: entry.bypass },
  );

/** The row id of the entry on which the user is working. When they leave its page, it is completed without an id. */
let activeEntryId: FilterValue;
/**
 * The day of this entry when the work began. If the office moves the entry, the work of the new day is still to be
 * done.
 */
let activeEntryDate = '';

// The next user has other entries with the same row ids.
events.on('sessionReset', () => {
  activeEntryId = undefined;
});

const enqueueStatusSave = createQueue();

/** Stores that the user has started ("S") or completed ("Y") a diary entry. A completed entry stays completed. */
async function saveStatus(entryId: FilterValue, status: 'S' | 'Y'): Promise<void> {
  const [entry] = await diaryTable.getByTid(entryId);
  if (!entry) return;
  if (status === 'S') activeEntryDate = entry.dddateiso;
  await diaryTable.save({
    tableID: entry.tableID,
    ...(entry.ddtype === 'Daily Task' && { ddtime: dates.toShortTime() }),
    ...(entry.ddcompleted !== 'Y' && { ddcompleted: status }),
    ddcompletedby: current.user.ccode,
    // If a colleague has completed the entry meanwhile, their name stays.
    ...(status === 'S' && { _defaultedColumns: ['ddcompletedby'] }),
  });
  if (status === 'Y' && activeEntryId === entryId) activeEntryId = undefined;
}

/** Starts ("S") or completes ("Y") a diary entry. With null instead of an id, this is the entry of the last call. */
function complete(entryId: FilterValue, status: 'S' | 'Y'): Promise<void> {
  if (entryId !== null) activeEntryId = entryId;
  const savedEntryId = activeEntryId;
  return enqueueStatusSave(() => saveStatus(savedEntryId, status));
}

/**
 * Completes an edited diary entry before it is saved: its type and diaries follow from the action that the user has
 * chosen. In the mode "keyaction", the action is found by `ddkeyaction`, otherwise by its description.
 */
function preSave<R extends SaveRow<'Diary'>>(row: R, mode?: string): R {
  const isByKeyAction = mode === 'keyaction';
  const chosenAction = isByKeyAction ? row.ddkeyaction : row.dddesc;
  const action = chosenAction
    ? getBufferList('Action').findLast(({ ckeyaction, cdesc }) => (isByKeyAction ? ckeyaction : cdesc) === chosenAction)
    : undefined;
  if (action) {
    const { ccode, cdesc, cdiary, cistask, cisappt, ckeyaction } = action;
    const otherColumns = isByKeyAction
      ? { dddesc: cdesc, ddistask: cistask, ddisappt: cisappt }
      : { ddkeyaction: ckeyaction };
    Object.assign(row, { ddtype: ccode, dddiary: cdiary }, otherColumns);
  }
  // An action lists its diaries as "O, W", an entry as "OW".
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
  /**
   * Resolves when all statuses are saved. A list waits for this, because the page that was left may still complete its
   * entry.
   */
  waitForStatusSaves: (): Promise<void> => enqueueStatusSave(async () => {}),
  isInProgress: ({ tableID, dddateiso }: Diary): boolean =>
    Number(activeEntryId) === tableID && dddateiso === activeEntryDate,
  preSave,
  // The app doesn't call these. They are available to others by name.
  getByMidGetRemovals: (ddid: FilterValue) => getRemovals([{ name: 'ddid', op: 'key', val: ddid }]),
  getByRpGetRemovals: (jobNumber: FilterValue) => getRemovals([{ name: 'rpidnumber', op: 'key', val: jobNumber }]),
};
