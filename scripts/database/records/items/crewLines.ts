import type { ConditionList } from '#database/database';
import type { Diary, Remcost } from '#database/rows';
import { isValidKey } from '#values/varcheck';
import { diary } from '../diary/diary';
import { remcost } from './remcost';
import type { ItemFilter } from './remcostTable';

/** Returns the condition for the lines that name the job itself or one of its diary entries. */
async function createJobCondition(jobNumber: string): Promise<ConditionList<'Remcost'>> {
  const entries = await diary.get({ rp: jobNumber }, { fields: ['ddid'] });
  const entryIds = entries.flatMap(({ ddid }) => (isValidKey(ddid) ? ddid : []));
  return [[[{ name: 'rpidnumber', op: 'key', val: jobNumber }], [{ name: 'ddid', op: 'in', val: entryIds }]]];
}

/**
 * Whether a line was entered for the day on which its diary entry is now. If the office moves an entry to another day,
 * the hours that the crew has entered before still point to the entry, but they don't count for the new day.
 */
export const isOnAppointmentDay = (
  { rcdateiso: dayOfLine }: Pick<Remcost, 'rcdateiso'>,
  { dddateiso: dayOfEntry }: Pick<Diary, 'dddateiso'>,
): boolean => !dayOfLine || !dayOfEntry || dayOfLine === dayOfEntry;

/** Returns the diary entries to which these lines belong, by their ids. */
export async function readAppointmentsOfLines(lines: readonly Pick<Remcost, 'ddid'>[]): Promise<Map<string, Diary>> {
  const entryIds = [...new Set(lines.map(({ ddid }) => ddid))].filter(isValidKey);
  return new Map((await diary.get([{ name: 'ddid', op: 'in', val: entryIds }])).map((entry) => [entry.ddid, entry]));
}

/**
 * Returns the lines with the job number of their diary entry, because the office may have moved the entry to another
 * job. If it has also moved the entry to another day, the hours stay with the job for which they were worked.
 */
export async function moveLinesToAppointmentJob(lines: readonly Remcost[]): Promise<Remcost[]> {
  const entriesById = await readAppointmentsOfLines(lines);
  return lines.map((line) => {
    const entry = entriesById.get(line.ddid);
    return entry?.rpidnumber && isOnAppointmentDay(line, entry) ? { ...line, rpidnumber: entry.rpidnumber } : line;
  });
}

/**
 * Reads the working hours of people or vehicles, which are lines of the type "Labour" or "Vehicle". With a job number
 * (`rp`), only those of this job are returned, and none if the number is empty.
 */
export async function readCrewLines({ rp, conditions = [], ...filter }: ItemFilter): Promise<Remcost[]> {
  if (rp !== undefined && !rp) return [];
  const jobNumber = String(rp ?? '');
  const allConditions = [...conditions, ...(jobNumber ? await createJobCondition(jobNumber) : [])];
  const lines = await moveLinesToAppointmentJob(await remcost.get({ ...filter, conditions: allConditions }));
  return lines.filter(({ rpidnumber }) => !jobNumber || rpidnumber === jobNumber);
}
