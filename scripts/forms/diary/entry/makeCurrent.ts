import type { Diary } from '#database/rows';
import { setCurrentDiary, setCurrentRemoval } from '#records/diary/currentJob';
import { current } from '#session/current';

/**
 * Makes an entry current together with its job, and answers whether it now is.
 * The job goes first: one that is not on the device would drop the entry again.
 */
export const makeCurrent = async ({ tableID, rpidnumber }: Pick<Diary, 'tableID' | 'rpidnumber'>): Promise<boolean> =>
  (await setCurrentRemoval(rpidnumber)) && (await setCurrentDiary(tableID)) && current.diary.tableID === tableID;
