import type { QueryCondition } from '#database/database';
import type { Diary } from '#database/rows';
import { type DiaryPair, diary } from '#records/diary/diary';
import { getSetting, isYes, lists } from '#session/codes';
import { current } from '#session/current';
import { conditionsOf, type Wish } from './ranges';

/** Whether a list of codes, names or ids holds this one as a whole: "AB" is not "ABC", and nobody is in every list. */
export const names = (list: string, one: string): boolean =>
  !!one.trim() && lists(list.toUpperCase().replaceAll(';', ','), one.toUpperCase());

const isSet = (flag: string) => flag.toUpperCase() === 'Y';

const isWork = ({ dddiary, ddisappt, ddistask }: Diary): boolean =>
  /[OAWF]/i.test(dddiary) || isSet(ddisappt) || (isSet(ddistask) && isYes('DiarySearchShowTasks'));

function isWarehouseForAll(kind: string): boolean {
  const where = getSetting('DiaryShowUnassignedWarehouse').value;
  if (where === 'Warehouse') return kind === 'W';
  return where === 'All' || (where === 'Daily' && (kind === 'O' || !kind));
}

/** Whether the user's diary of this kind ("W" is the warehouse's) lists an entry. */
export function isListed(entry: Diary, kind: string): boolean {
  const { ccode, cdiaryname } = current.user;
  const { ddassigned, ddlabact, dddiary } = entry;
  const isHis = names(ddassigned, ccode) || names(ddlabact, ccode) || names(ddlabact, cdiaryname);
  return isWork(entry) && (isHis || (/w/i.test(dddiary) && isWarehouseForAll(kind)));
}

/** A whole job is slow to read; these are what a row shows and what its tasks depend on. */
const jobColumns = [
  ...(['rnumber', 'rtitle', 'rfirst', 'rlast', 'rtype', 'rbrch', 'rstatus', 'rsynctoken'] as const),
  ...(['rfadd1', 'rfadd2', 'rfsub', 'rfpost', 'rtadd1', 'rtadd2', 'rtsub', 'rtpost'] as const),
  ...(['rmeters', 'rlbs', 'rkgs'] as const),
];

export async function ownEntries(wish: Wish, kind: string, withCompleted: boolean): Promise<DiaryPair[]> {
  const conditions: QueryCondition<'Diary'>[] = [...conditionsOf(wish)];
  if (!withCompleted) conditions.push({ name: 'ddcompleted', op: 'neq', val: 'Y' });
  if (kind === 'W') conditions.push({ name: 'dddiary', op: 'co', val: 'W' });
  return diary.withRemovals(
    (await diary.get(conditions)).filter((entry) => isListed(entry, kind)),
    jobColumns,
  );
}
