import type { Diary } from '#database/rows';
import { current, setDiary, setRemoval } from '#session/current';
import { dates } from '#session/formats/dates';
import { trackLatestCall } from '#values/trackLatest';
import { removal } from '../jobs/removal';
import { diary } from './diary';

const startSettingJob = trackLatestCall();
const startSettingEntry = trackLatestCall();

/**
 * Makes a job the current one. Without a number, no job is current afterwards. Returns false if the job can't be read,
 * which leaves the old one current, or if a later call has selected another job meanwhile.
 */
export async function setCurrentRemoval(jobNumber?: string, onDone?: () => unknown): Promise<boolean> {
  const isLatestCall = startSettingJob();
  if (!jobNumber) {
    setRemoval();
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

/** Does the same for a diary entry, by its row id. Without an id, nothing changes. */
export async function setCurrentDiary(entryId?: string | number, onDone?: () => unknown): Promise<boolean> {
  if (!entryId) return true;
  const isLatestCall = startSettingEntry();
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
 * Makes a diary entry and its job current. Returns whether the entry is current now. The job is set first, because
 * changing the job would clear the entry.
 */
export const setCurrentEntryAndJob = async ({
  tableID,
  rpidnumber,
}: Pick<Diary, 'tableID' | 'rpidnumber'>): Promise<boolean> =>
  (await setCurrentRemoval(rpidnumber)) && (await setCurrentDiary(tableID)) && current.diary.tableID === tableID;

/** Clears the current diary entry if it is of an earlier day, because what the user does now doesn't belong to it. */
export function clearOldCurrentEntry(): void {
  const { dddateiso: date } = current.diary;
  if (date && date < dates.workDay()) setDiary();
}

/**
 * Reads the current job again, after it was changed in the database. Does nothing if the user has selected another job
 * meanwhile.
 */
export async function reloadCurrentRemoval(): Promise<void> {
  const [job] = await removal.getByTid(current.removal.tableID);
  if (job && job.tableID === current.removal.tableID) current.removal = job;
}
