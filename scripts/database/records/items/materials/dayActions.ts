import type { Diary } from '#database/rows';
import { dates } from '#session/formats/dates';
import { varcheck } from '#values/varcheck';
import { isAssigned } from '../../diary/assigned';
import { type DiaryPair, diary } from '../../diary/diary';

const isWork = ({ dddiary, ddisappt, ddistask }: Diary): boolean =>
  /[oa]/i.test(dddiary) || varcheck.match(ddisappt, 'y') || varcheck.match(ddistask, 'y');

/** What the user has to do on jobs today, each entry with its job. */
export async function dayActions(): Promise<DiaryPair[]> {
  const pairs = await diary.getRemovals([{ name: 'dddateiso', op: 'eq', val: dates.workDay() }]);
  return pairs.filter(({ diary: entry }) => entry.rpidnumber && isWork(entry) && isAssigned(entry));
}
