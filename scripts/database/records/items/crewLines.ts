import type { ConditionList } from '#database/database';
import type { Remcost } from '#database/rows';
import { diary } from '../diary/diary';
import { remcost } from './remcost';
import type { ItemFilter } from './remcostTable';

const isEntry = (ddid: string): boolean => !!ddid && ddid !== '0';

async function ofJob(rp: string): Promise<ConditionList<'Remcost'>> {
  const entries = await diary.get({ rp }, { fields: ['ddid'] });
  const val = entries.flatMap(({ ddid }) => (isEntry(ddid) ? ddid : []));
  return [[[{ name: 'rpidnumber', op: 'key', val: rp }], [{ name: 'ddid', op: 'in', val }]]];
}

/** Hours hang on an entry of the diary: where the office has moved it to another job, they are that job's. */
export async function onTheirJobs(lines: readonly Remcost[]): Promise<Remcost[]> {
  const val = [...new Set(lines.map(({ ddid }) => ddid))].filter(isEntry);
  const entries = await diary.get([{ name: 'ddid', op: 'in', val }], { fields: ['ddid', 'rpidnumber'] });
  const jobs = new Map(entries.map(({ ddid, rpidnumber }) => [ddid, rpidnumber]));
  return lines.map((line) => ({ ...line, rpidnumber: jobs.get(line.ddid) || line.rpidnumber }));
}

/** The hours of people and vehicles; with `rp`, of one job. */
export async function readCrewLines({ rp, conditions = [], ...filter }: ItemFilter): Promise<Remcost[]> {
  if (rp !== undefined && !rp) return [];
  const job = String(rp ?? '');
  const wanted = [...conditions, ...(job ? await ofJob(job) : [])];
  const lines = await onTheirJobs(await remcost.get({ ...filter, conditions: wanted }));
  return lines.filter(({ rpidnumber }) => !job || rpidnumber === job);
}
