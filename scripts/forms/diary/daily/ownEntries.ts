import type { QueryCondition } from '#database/database';
import type { DiaryEntry } from '#database/rows';
import { isAssignedToUser } from '#records/diary/assigned';
import { type DiaryPair, diary } from '#records/diary/diary';
import { getSetting, isSettingOn } from '#session/codes';
import { type DiaryQuery, queryConditions } from './ranges';

/** Operations, appointments, warehouse and fine art. */
const DIARIES_WITH_WORK = /[OAWF]/i;

/** An entry that isn't work only records something, such as a payment. */
function isWork({ dddiary: diaries, ddisappt: appointmentFlag, ddistask: taskFlag }: DiaryEntry): boolean {
  const isSet = (flag: string) => flag.toUpperCase() === 'Y';
  const isListedTask = isSet(taskFlag) && isSettingOn('DiarySearchShowTasks');
  return DIARIES_WITH_WORK.test(diaries) || isSet(appointmentFlag) || isListedTask;
}

function isWarehouseShownToAll(diaryLetter: string): boolean {
  const setting = getSetting('DiaryShowUnassignedWarehouse').value;
  if (setting === 'Warehouse') return diaryLetter === 'W';
  return setting === 'All' || (setting === 'Daily' && (diaryLetter === 'O' || !diaryLetter));
}

export function isInDiary(entry: DiaryEntry, diaryLetter: string): boolean {
  const isWarehouseWork = /w/i.test(entry.dddiary);
  const isVisible = isAssignedToUser(entry) || (isWarehouseWork && isWarehouseShownToAll(diaryLetter));
  return isWork(entry) && isVisible;
}

/**
 * The columns that a row shows, and those that decide about its tasks. Reading all columns of a job would be slow. The
 * columns "rf…" are about the origin, "rt…" about the destination.
 */
const jobColumns = [
  'rnumber',
  'rtitle',
  'rfirst',
  'rlast',
  'rtype',
  'rbrch',
  'rstatus',
  'rsynctoken',
  'rfadd1',
  'rfadd2',
  'rfsub',
  'rfpost',
  'rtadd1',
  'rtadd2',
  'rtsub',
  'rtpost',
  'rmeters',
  'rlbs',
  'rkgs',
] as const;

export async function readOwnDiaryEntries(
  query: DiaryQuery,
  diaryLetter: string,
  withCompleted: boolean,
): Promise<DiaryPair[]> {
  const conditions: QueryCondition<'Diary'>[] = [...queryConditions(query)];
  if (!withCompleted) conditions.push({ name: 'ddcompleted', op: 'neq', val: 'Y' });
  if (diaryLetter === 'W') conditions.push({ name: 'dddiary', op: 'co', val: 'W' });
  await diary.waitForPendingStatusChanges();
  const entries = await diary.get(conditions);
  const entriesInDiary = entries.filter((entry) => isInDiary(entry, diaryLetter));
  return diary.pairWithRemovals(entriesInDiary, jobColumns);
}
