import type { QueryCondition } from '#database/database';
import type { Diary } from '#database/rows';
import { isAssignedToUser } from '#records/diary/assigned';
import { type DiaryPair, diary } from '#records/diary/diary';
import { getSetting, isSettingOn } from '#session/codes';
import { type DiaryQuery, queryConditions } from './ranges';

/* `dddiary` says in which diaries an entry is: O (operations), A (appointments), W (warehouse) or F (fine art). */

const isSet = (flag: string) => flag.toUpperCase() === 'Y';

/** Whether the crew works at an entry. Others only record something, such as a payment. */
const isWork = ({ dddiary, ddisappt: isAppointment, ddistask: isTask }: Diary): boolean =>
  /[OAWF]/i.test(dddiary) || isSet(isAppointment) || (isSet(isTask) && isSettingOn('DiarySearchShowTasks'));

/** Whether the diary of this kind shows the work in the warehouse to everybody, even if it is not assigned to them. */
function isWarehouseShownToAll(kind: string): boolean {
  const setting = getSetting('DiaryShowUnassignedWarehouse').value;
  if (setting === 'Warehouse') return kind === 'W';
  return setting === 'All' || (setting === 'Daily' && (kind === 'O' || !kind));
}

/** Whether an entry is in the user's diary of this kind, such as "W" for the warehouse. */
export function isInDiary(entry: Diary, kind: string): boolean {
  return isWork(entry) && (isAssignedToUser(entry) || (/w/i.test(entry.dddiary) && isWarehouseShownToAll(kind)));
}

/** The columns of a job that a row shows, and those on which its tasks depend. Reading a whole job would be slow. */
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

/** Reads the user's diary entries that match a query, with their jobs. */
export async function readOwnDiaryEntries(
  query: DiaryQuery,
  kind: string,
  withCompleted: boolean,
): Promise<DiaryPair[]> {
  const conditions: QueryCondition<'Diary'>[] = [...queryConditions(query)];
  if (!withCompleted) conditions.push({ name: 'ddcompleted', op: 'neq', val: 'Y' });
  if (kind === 'W') conditions.push({ name: 'dddiary', op: 'co', val: 'W' });
  await diary.waitForStatusSaves();
  return diary.pairWithRemovals(
    (await diary.get(conditions)).filter((entry) => isInDiary(entry, kind)),
    jobColumns,
  );
}
