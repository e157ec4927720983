import type { QueryCondition } from '#database/database';
import type { Diary } from '#database/rows';
import { type DiaryPair, diary } from '#records/diary/diary';
import { getSetting, lists } from '#session/codes';
import { current } from '#session/current';
import { conditionsOf, type Wish } from './ranges';

/** Whether a list of codes, names or ids holds this one as a whole: "AB" is not "ABC", and nobody is in every list. */
export const names = (list: string, one: string): boolean =>
  !!one.trim() && lists(list.toUpperCase().replaceAll(';', ','), one.toUpperCase());

const isYes = (flag: string) => flag.toUpperCase() === 'Y';

const isWork = ({ dddiary, ddisappt, ddistask }: Diary): boolean =>
  /[OAWF]/i.test(dddiary) || isYes(ddisappt) || (isYes(ddistask) && getSetting('DiarySearchShowTasks').value === 'Yes');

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

export async function ownEntries(wish: Wish, kind: string, withCompleted: boolean): Promise<DiaryPair[]> {
  const conditions: QueryCondition<'Diary'>[] = [...conditionsOf(wish)];
  if (!withCompleted) conditions.push({ name: 'ddcompleted', op: 'neq', val: 'Y' });
  if (kind === 'W') conditions.push({ name: 'dddiary', op: 'co', val: 'W' });
  return (await diary.getRemovals(conditions)).filter((pair) => isListed(pair.diary, kind));
}
