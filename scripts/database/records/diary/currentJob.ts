import type { DiaryEntry } from '#database/rows';
import { hasListItem } from '#session/codes';
import { current, setDiary, setRemoval } from '#session/current';
import { dates } from '#session/formats/dates';
import { trackLatestCall } from '#values/trackLatest';
import { removal } from '../jobs/removal';
import { diary } from './diary';

const trackJobSelection = trackLatestCall();
const trackEntrySelection = trackLatestCall();

/**
 * Without a number, or if the job isn't on the device, there is no current job afterwards. Returns false if an error
 * occurs, or if another job was selected meanwhile.
 */
export async function setCurrentRemoval(jobNumber?: string, onDone?: () => unknown): Promise<boolean> {
  const isLatestCall = trackJobSelection();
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

/**
 * `entryId` is the row ID. Without one, nothing changes. Returns false if an error occurs, or if another entry was
 * selected meanwhile.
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

/** The job is selected first, because this clears the diary entry of another job. */
export async function setCurrentEntryAndJob({
  tableID: entryId,
  rpidnumber: jobNumber,
}: Pick<DiaryEntry, 'tableID' | 'rpidnumber'>): Promise<boolean> {
  const isJobSelected = await setCurrentRemoval(jobNumber);
  return isJobSelected && (await setCurrentDiary(entryId)) && current.diary.tableID === entryId;
}

/** What the user does now doesn't belong to an entry of a previous day. */
export function clearOldCurrentEntry(): void {
  const { dddateiso: date } = current.diary;
  if (date && date < dates.workDay()) setDiary();
}

/** Nobody works at these diary entries. They only record what was paid, written or stored. */
export const TYPES_WITHOUT_WORK = 'Payment,Email,SMS,File';

export const isWithoutWork = ({ ddtype: type }: Pick<DiaryEntry, 'ddtype'>): boolean =>
  hasListItem(TYPES_WITHOUT_WORK, type);

/** The user has only looked at such an entry, so what they do now doesn't belong to it. */
export function clearEntryWithoutWork(): void {
  if (isWithoutWork(current.diary)) setDiary();
}

export async function reloadCurrentJob(): Promise<void> {
  const [job] = await removal.getByTid(current.removal.tableID);
  if (job && job.tableID === current.removal.tableID) current.removal = job;
}
