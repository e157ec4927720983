import type { QueryCondition } from '#database/database';
import type { Diary } from '#database/rows';
import { isAssignedToUser } from '#records/diary/assigned';
import { type DiaryPair, diary } from '#records/diary/diary';
import { getSetting, isSettingOn } from '#session/codes';
import { type DiaryQuery, queryConditions } from './ranges';

const isSet = (flag: string) => flag.toUpperCase() === 'Y';

const isWork = ({ dddiary, ddisappt, ddistask }: Diary): boolean =>
  /[OAWF]/i.test(dddiary) || isSet(ddisappt) || (isSet(ddistask) && isSettingOn('DiarySearchShowTasks'));

function isWarehouseForAll(kind: string): boolean {
  const where = getSetting('DiaryShowUnassignedWarehouse').value;
  if (where === 'Warehouse') return kind === 'W';
  return where === 'All' || (where === 'Daily' && (kind === 'O' || !kind));
}

/** Whether the user's diary of this kind ("W" is the warehouse's) lists an entry. */
export function isInDiary(entry: Diary, kind: string): boolean {
  return isWork(entry) && (isAssignedToUser(entry) || (/w/i.test(entry.dddiary) && isWarehouseForAll(kind)));
}

/** A whole job is slow to read; these are what a row shows and what its tasks depend on. */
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

export async function readOwnEntries(wish: DiaryQuery, kind: string, withCompleted: boolean): Promise<DiaryPair[]> {
  const conditions: QueryCondition<'Diary'>[] = [...queryConditions(wish)];
  if (!withCompleted) conditions.push({ name: 'ddcompleted', op: 'neq', val: 'Y' });
  if (kind === 'W') conditions.push({ name: 'dddiary', op: 'co', val: 'W' });
  await diary.waitForStatusSaves();
  return diary.pairWithRemovals(
    (await diary.get(conditions)).filter((entry) => isInDiary(entry, kind)),
    jobColumns,
  );
}
