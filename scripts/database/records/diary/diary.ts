import type { Column, ConditionList, SaveRow } from '#database/database';
import type { DiaryEntry, Job } from '#database/rows';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import type { ReferenceRow } from '#session/rows';
import { createQueue } from '#values/queue';
import type { FilterValue } from '../base/filter';
import { removal } from '../jobs/removal';
import { type DiaryFilter, diaryTable } from './diaryTable';

export interface DiaryPair {
  diary: DiaryEntry;
  /** Is empty if the entry has no job, or if its job is not on the device. */
  removal: Partial<Job>;
}

/** `fields` are the columns that are read of the jobs. `rnumber` has to be one of them. */
async function pairWithRemovals(entries: DiaryEntry[], fields?: readonly Column<'Removal'>[]): Promise<DiaryPair[]> {
  const jobNumbers = entries.flatMap(({ rpidnumber: jobNumber }) => jobNumber || []);
  const jobs = await removal.get([{ name: 'rnumber', op: 'in', val: jobNumbers }], { fields });
  const jobsByNumber = new Map(jobs.map((job) => [job.rnumber, job]));
  return entries.map((entry) => ({ diary: entry, removal: jobsByNumber.get(entry.rpidnumber) ?? {} }));
}

const getRemovals = async (filter?: DiaryFilter | ConditionList<'Diary'>): Promise<DiaryPair[]> =>
  pairWithRemovals(await diaryTable.get(filter));

/** A diary entry that records something the user has done, such as taking a payment. */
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
  /** If true, the entry is not sent to the server. */
  bypass?: boolean;
}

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

/** The row ID of the diary entry on which the user is working. */
let activeEntryId: FilterValue;
/**
 * The day of this entry when the user started it. If the office moves the entry to another day, the work of the new day
 * hasn't started yet.
 */
let activeEntryDate = '';

// The next user may have another diary entry with the same row ID.
events.on('sessionReset', () => {
  activeEntryId = undefined;
});

const enqueueStatusSave = createQueue();

/** Starting a completed entry again doesn't reopen it. */
async function saveStatus(entryId: FilterValue, newStatus: 'S' | 'Y'): Promise<void> {
  const [entry] = await diaryTable.getByTid(entryId);
  if (!entry) return;
  const { tableID, ddtype: type, ddcompleted: storedStatus, dddateiso: day } = entry;
  const isStart = newStatus === 'S';
  if (isStart) activeEntryDate = day;
  await diaryTable.save({
    tableID,
    ...(type === 'Daily Task' && { ddtime: dates.toShortTime() }),
    ...(storedStatus !== 'Y' && { ddcompleted: newStatus }),
    ddcompletedby: current.user.ccode,
    // The name is only a fallback: if a colleague completes the entry at the same time, the colleague's name is kept.
    ...(isStart && { _fallbackColumns: ['ddcompletedby'] }),
  });
  if (!isStart && activeEntryId === entryId) activeEntryId = undefined;
}

/**
 * Marks an entry as started ("S") or completed ("Y"). `entryId` is its row ID, or null for the entry on which the user
 * is working.
 */
function complete(entryId: FilterValue, status: 'S' | 'Y'): Promise<void> {
  if (entryId !== null) activeEntryId = entryId;
  const savedEntryId = activeEntryId;
  return enqueueStatusSave(() => saveStatus(savedEntryId, status));
}

/**
 * An entry takes its type and its diaries from the action that the user has chosen, such as "Pack and uplift" of the
 * kind "Uplift". The action is found by its description or, with the mode "keyaction", by its kind. Changes `row`.
 */
function preSave<R extends SaveRow<'Diary'>>(row: R, mode?: string): R {
  const isFoundByKind = mode === 'keyaction';
  const chosenAction = isFoundByKind ? row.ddkeyaction : row.dddesc;
  const isChosen = ({ ckeyaction: kind, cdesc: description }: ReferenceRow) =>
    (isFoundByKind ? kind : description) === chosenAction;
  const action = chosenAction ? getBufferList('Action').findLast(isChosen) : undefined;
  if (action) {
    const { ccode: type, cdesc: description, ckeyaction: kind, cdiary: diaries } = action;
    const otherColumns = isFoundByKind
      ? { dddesc: description, ddistask: action.cistask, ddisappt: action.cisappt }
      : { ddkeyaction: kind };
    Object.assign(row, { ddtype: type, dddiary: diaries }, otherColumns);
  }
  // An action lists its diaries as "O, W", an entry as "OW".
  if (row.dddiary) row.dddiary = String(row.dddiary).replace(/[, ]/g, '');
  return row;
}

export const diary = {
  ...diaryTable,
  getRemovals,
  pairWithRemovals,
  add,
  complete,
  /** Lists wait for this before they read entries, because the page that the user has left may still complete one. */
  waitForPendingStatusChanges: (): Promise<void> => enqueueStatusSave(async () => {}),
  isInProgress: ({ tableID, dddateiso: day }: DiaryEntry): boolean =>
    Number(activeEntryId) === tableID && day === activeEntryDate,
  preSave,
  // The app doesn't use these functions yet. Keep them and their names.
  getByMidGetRemovals: (ddid: FilterValue) => getRemovals([{ name: 'ddid', op: 'key', val: ddid }]),
  getByRpGetRemovals: (jobNumber: FilterValue) => getRemovals([{ name: 'rpidnumber', op: 'key', val: jobNumber }]),
};
