import type { ConditionList } from '#database/database';
import type { DiaryEntry, JobLine } from '#database/rows';
import { isValidKey } from '#values/varcheck';
import { diary } from '../diary/diary';
import { remcost } from './remcost';
import type { ItemFilter } from './remcostTable';

/** Returns the condition for the working hours that belong to a job or to one of its diary entries. */
async function createJobCondition(jobNumber: string): Promise<ConditionList<'Remcost'>> {
  const entries = await diary.get({ rp: jobNumber }, { fields: ['ddid'] });
  const entryIds = entries.flatMap(({ ddid: entryId }) => (isValidKey(entryId) ? entryId : []));
  return [[[{ name: 'rpidnumber', op: 'key', val: jobNumber }], [{ name: 'ddid', op: 'in', val: entryIds }]]];
}

/**
 * Whether working hours were entered for the day on which their diary entry is now. If the office moves the entry to
 * another day, hours that the crew has entered before still refer to the entry, but they don't count for the new day.
 */
export const isOnAppointmentDay = (
  { rcdateiso: dayOfLine }: Pick<JobLine, 'rcdateiso'>,
  { dddateiso: dayOfEntry }: Pick<DiaryEntry, 'dddateiso'>,
): boolean => !dayOfLine || !dayOfEntry || dayOfLine === dayOfEntry;

/** Returns the diary entries to which working hours belong. The keys of the result are the entries' keys (`ddid`). */
export async function readAppointmentsOfLines(
  lines: readonly Pick<JobLine, 'ddid'>[],
): Promise<Map<string, DiaryEntry>> {
  const entryIds = [...new Set(lines.map(({ ddid: entryId }) => entryId))].filter(isValidKey);
  const entries = await diary.get([{ name: 'ddid', op: 'in', val: entryIds }]);
  return new Map(entries.map((entry) => [entry.ddid, entry]));
}

/**
 * Returns working hours with the job number that their diary entry has now, because the office may have moved the entry
 * to another job. If the entry was also moved to another day, the hours stay with the previous job.
 */
export async function moveLinesToAppointmentJob(lines: readonly JobLine[]): Promise<JobLine[]> {
  const entriesById = await readAppointmentsOfLines(lines);
  return lines.map((line) => {
    const entry = entriesById.get(line.ddid);
    return entry?.rpidnumber && isOnAppointmentDay(line, entry) ? { ...line, rpidnumber: entry.rpidnumber } : line;
  });
}

/**
 * Reads the working hours of people or vehicles, which are lines of the type "Labour" or "Vehicle". If the filter has a
 * job number (`rp`), only the hours for this job are returned. An empty job number returns nothing.
 */
export async function readCrewLines({ rp, conditions = [], ...filter }: ItemFilter): Promise<JobLine[]> {
  if (rp !== undefined && !rp) return [];
  const jobNumber = String(rp ?? '');
  const allConditions = [...conditions, ...(jobNumber ? await createJobCondition(jobNumber) : [])];
  const lines = await moveLinesToAppointmentJob(await remcost.get({ ...filter, conditions: allConditions }));
  return lines.filter(({ rpidnumber: jobOfLine }) => !jobNumber || jobOfLine === jobNumber);
}
