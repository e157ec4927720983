import type { DiaryEntry } from '#database/rows';
import { current, setDiary, setRemoval } from '#session/current';
import { dates } from '#session/formats/dates';
import { trackLatestCall } from '#values/trackLatest';
import { removal } from '../jobs/removal';
import { diary } from './diary';

const trackJobSelection = trackLatestCall();
const trackEntrySelection = trackLatestCall();

/**
 * Selects the job that all pages show as the current job. Without a job number, clears the current job.
 *
 * Returns false if the job can't be read, or if another job was selected meanwhile. The current job then isn't changed
 * by this call. `onDone` is called after the job has become current.
 */
export async function setCurrentRemoval(jobNumber?: string, onDone?: () => unknown): Promise<boolean> {
  const isLatestCall = trackJobSelection();
  if (!jobNumber) {
    setRemoval(); // clears the current job
    return true;
  }
  try {
    const [job] = await removal.getByRp(jobNumber);
    if (!isLatestCall()) return false;
    setRemoval(job);
    await onDone?.();
    return true;
  } catch (error) {
    removal.err(error);
    return false;
  }
}

/**
 * Selects the diary entry, such as an appointment, that all pages show as the current one. `entryId` is its row ID.
 * Without an ID, nothing changes.
 *
 * Returns false if the entry can't be read, or if another one was selected meanwhile. `onDone` is called after the
 * entry has become current.
 */
export async function setCurrentDiary(entryId?: string | number, onDone?: () => unknown): Promise<boolean> {
  if (!entryId) return true;
  const isLatestCall = trackEntrySelection();
  try {
    const entries = await diary.getByTid(entryId);
    if (!isLatestCall()) return false;
    setDiary(entries);
    await onDone?.();
    return true;
  } catch (error) {
    diary.err(error);
    return false;
  }
}

/**
 * Selects a diary entry and its job as the current ones. Returns whether this was successful. The job is selected
 * first, because selecting a job clears the current diary entry.
 */
export async function setCurrentEntryAndJob({
  tableID: entryId,
  rpidnumber: jobNumber,
}: Pick<DiaryEntry, 'tableID' | 'rpidnumber'>): Promise<boolean> {
  const isJobSelected = await setCurrentRemoval(jobNumber);
  return isJobSelected && (await setCurrentDiary(entryId)) && current.diary.tableID === entryId;
}

/** Clears the current diary entry if its day is over, because the work that the user does now doesn't belong to it. */
export function clearOldCurrentEntry(): void {
  const { dddateiso: date } = current.diary;
  if (date && date < dates.workDay()) setDiary();
}

/** Reads the current job again after a change in the database, unless the user selects another job meanwhile. */
export async function reloadCurrentJob(): Promise<void> {
  const [job] = await removal.getByTid(current.removal.tableID);
  if (job && job.tableID === current.removal.tableID) current.removal = job;
}
