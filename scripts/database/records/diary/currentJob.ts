import type { Diary } from '#database/rows';
import { current, setDiary, setRemoval } from '#session/current';
import { dates } from '#session/formats/dates';
import { trackLatest } from '#values/trackLatest';
import { removal } from '../jobs/removal';
import { diary } from './diary';

const startRemoval = trackLatest();
const startDiary = trackLatest();

/**
 * Makes a job the current one; without a number, none is. Answers whether the job was read: one that can't be read
 * leaves the old one current, and one overtaken by a later call changes nothing.
 */
export async function setCurrentRemoval(number?: string, done?: () => unknown): Promise<boolean> {
  const isNewest = startRemoval();
  if (!number) {
    setRemoval();
    return true;
  }
  try {
    const [job] = await removal.getByRp(number);
    if (!isNewest()) return false;
    setRemoval(job);
    await done?.();
    return true;
  } catch (error) {
    removal.err(error);
    return false;
  }
}

/** The same for a diary entry, by its row id; without one, nothing changes. */
export async function setCurrentDiary(tableID?: string | number, done?: () => unknown): Promise<boolean> {
  if (!tableID) return true;
  const isNewest = startDiary();
  try {
    const entries = await diary.getByTid(tableID);
    if (!isNewest()) return false;
    setDiary(entries);
    await done?.();
    return true;
  } catch (error) {
    diary.err(error);
    return false;
  }
}

/**
 * Makes an entry current together with its job, and answers whether it now is.
 * The job goes first: one that is not on the device would drop the entry again.
 */
export const setCurrentEntryAndJob = async ({
  tableID,
  rpidnumber,
}: Pick<Diary, 'tableID' | 'rpidnumber'>): Promise<boolean> =>
  (await setCurrentRemoval(rpidnumber)) && (await setCurrentDiary(tableID)) && current.diary.tableID === tableID;

/** What is done from now on is no part of an earlier day's entry. */
export function clearOldCurrentEntry(): void {
  const { dddateiso } = current.diary;
  if (dddateiso && dddateiso < dates.workDay()) setDiary();
}

/** Reads the current job again after a write to it. Whoever has moved on to another job meanwhile is left alone. */
export async function reloadCurrentRemoval(): Promise<void> {
  const [job] = await removal.getByTid(current.removal.tableID);
  if (job && job.tableID === current.removal.tableID) current.removal = job;
}
