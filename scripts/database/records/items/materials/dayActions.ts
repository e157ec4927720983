import type { Diary } from '#database/rows';
import { dates } from '#session/formats/dates';
import { varcheck } from '#values/varcheck';
import { isAssigned } from '../../diary/assigned';
import { type DiaryPair, diary } from '../../diary/diary';

const isWork = ({ dddiary, ddisappt, ddistask }: Diary): boolean =>
  /[oa]/i.test(dddiary) || varcheck.match(ddisappt, 'y') || varcheck.match(ddistask, 'y');

/** What the user has to do on jobs today, each entry with its job. */
export async function dayActions(): Promise<DiaryPair[]> {
  const pairs = await diary.getRemovals([{ name: 'dddateiso', op: 'eq', val: dates.toIso() }]);
  return pairs.filter(({ diary: entry }) => entry.rpidnumber && isWork(entry) && isAssigned(entry));
}

type Row = Pick<Diary, 'rpidnumber'>;
type JobMap = ReadonlyMap<string, 'Y'>;

/** Of the rows, those of the user's jobs today, or just these jobs; every row where a single job is shown. */
export function processDayResults(rows: readonly Row[], jobsOnly: true, isJob: 'false'): Promise<JobMap>;
export async function processDayResults<R extends Row>(
  rows: readonly R[],
  jobsOnly: false,
  isJob: string,
): Promise<readonly R[]>;
export async function processDayResults(rows: readonly Row[], jobsOnly: boolean, isJob: string): Promise<unknown> {
  if (isJob !== 'false') return rows;
  const jobs = new Map((await dayActions()).map(({ diary: { rpidnumber } }) => [rpidnumber, 'Y']));
  return jobsOnly ? jobs : rows.filter(({ rpidnumber }) => jobs.has(rpidnumber));
}
