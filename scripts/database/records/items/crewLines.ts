import type { ConditionList } from '#database/database';
import type { DiaryEntry, JobLine } from '#database/rows';
import { isValidKey } from '#values/varcheck';
import { diary } from '../diary/diary';
import { remcost } from './remcost';
import type { ItemFilter } from './remcostTable';

/*
 * Working hours belong to a diary entry. If the office moves the entry to another job, its hours belong to the new job.
 * If the office moves the entry to another day, hours that were entered before stay with their job, and don't count on
 * the new day.
 */

async function createJobCondition(jobNumber: string): Promise<ConditionList<'Remcost'>> {
  const entries = await diary.get({ rp: jobNumber }, { fields: ['ddid'] });
  const entryIds = entries.flatMap(({ ddid: entryId }) => (isValidKey(entryId) ? entryId : []));
  return [[[{ name: 'rpidnumber', op: 'key', val: jobNumber }], [{ name: 'ddid', op: 'in', val: entryIds }]]];
}

export const isOnAppointmentDay = (
  { rcdateiso: dayOfLine }: Pick<JobLine, 'rcdateiso'>,
  { dddateiso: dayOfEntry }: Pick<DiaryEntry, 'dddateiso'>,
): boolean => !dayOfLine || !dayOfEntry || dayOfLine === dayOfEntry;

/** The keys of the result are the entries' keys (`ddid`). */
export async function readAppointmentsOfLines(
  lines: readonly Pick<JobLine, 'ddid'>[],
): Promise<Map<string, DiaryEntry>> {
  const entryIds = [...new Set(lines.map(({ ddid: entryId }) => entryId))].filter(isValidKey);
  const entries = await diary.get([{ name: 'ddid', op: 'in', val: entryIds }]);
  return new Map(entries.map((entry) => [entry.ddid, entry]));
}

/** Returns the lines with their new job numbers, but doesn't save them. */
export async function moveLinesToAppointmentJob(lines: readonly JobLine[]): Promise<JobLine[]> {
  const entriesById = await readAppointmentsOfLines(lines);
  return lines.map((line) => {
    const entry = entriesById.get(line.ddid);
    return entry?.rpidnumber && isOnAppointmentDay(line, entry) ? { ...line, rpidnumber: entry.rpidnumber } : line;
  });
}

/**
 * The filter has to name the type, or other lines than working hours are returned, too. An empty job number (`rp`)
 * returns nothing.
 */
export async function readCrewLines({ rp, conditions = [], ...filter }: ItemFilter): Promise<JobLine[]> {
  if (rp !== undefined && !rp) return [];
  const jobNumber = String(rp ?? '');
  const allConditions = [...conditions, ...(jobNumber ? await createJobCondition(jobNumber) : [])];
  const lines = await moveLinesToAppointmentJob(await remcost.get({ ...filter, conditions: allConditions }));
  return lines.filter(({ rpidnumber: jobOfLine }) => !jobNumber || jobOfLine === jobNumber);
}
