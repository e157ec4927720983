import type { ConditionList } from '#database/database';
import type { Diary, Remcost } from '#database/rows';
import { isValidKey } from '#values/varcheck';
import { diary } from '../diary/diary';
import { remcost } from './remcost';
import type { ItemFilter } from './remcostTable';

async function ofJob(rp: string): Promise<ConditionList<'Remcost'>> {
  const entries = await diary.get({ rp }, { fields: ['ddid'] });
  const val = entries.flatMap(({ ddid }) => (isValidKey(ddid) ? ddid : []));
  return [[[{ name: 'rpidnumber', op: 'key', val: rp }], [{ name: 'ddid', op: 'in', val }]]];
}

/** An entry that was moved keeps the lines of the day on which somebody has worked on it before. */
export const isOnDayOfEntry = (
  { rcdateiso }: Pick<Remcost, 'rcdateiso'>,
  { dddateiso }: Pick<Diary, 'dddateiso'>,
): boolean => !rcdateiso || !dddateiso || rcdateiso === dddateiso;

/** The entries of the diary on which these lines are booked, by their keys. */
export async function readEntriesOfLines(lines: readonly Pick<Remcost, 'ddid'>[]): Promise<Map<string, Diary>> {
  const val = [...new Set(lines.map(({ ddid }) => ddid))].filter(isValidKey);
  return new Map((await diary.get([{ name: 'ddid', op: 'in', val }])).map((entry) => [entry.ddid, entry]));
}

/**
 * Hours hang on an entry of the diary: where the office has moved it to another job, they are that job's. On another day it is
 * another visit there: then they stay with the customer for whom they were worked.
 */
export async function moveLinesToJobOfEntry(lines: readonly Remcost[]): Promise<Remcost[]> {
  const entries = await readEntriesOfLines(lines);
  return lines.map((line) => {
    const entry = entries.get(line.ddid);
    return entry?.rpidnumber && isOnDayOfEntry(line, entry) ? { ...line, rpidnumber: entry.rpidnumber } : line;
  });
}

/** The hours of people and vehicles; with `rp`, of one job. */
export async function readCrewLines({ rp, conditions = [], ...filter }: ItemFilter): Promise<Remcost[]> {
  if (rp !== undefined && !rp) return [];
  const job = String(rp ?? '');
  const wanted = [...conditions, ...(job ? await ofJob(job) : [])];
  const lines = await moveLinesToJobOfEntry(await remcost.get({ ...filter, conditions: wanted }));
  return lines.filter(({ rpidnumber }) => !job || rpidnumber === job);
}
