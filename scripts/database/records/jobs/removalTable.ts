import type { Job } from '#database/rows';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';
import { varcheck } from '#values/varcheck';
import { dateRange, rangeSetters } from '../base/dateRange';
import { noCondition } from '../base/filter';
import { createRecordModule } from '../base/record';

const jobRecords = createRecordModule('Removal', {
  label: 'Job',
  key: 'rnumber',
  filter: { rp: 'rnumber', status: 'rstatus', rep: noCondition, inid: noCondition },
  synonyms: [['rp', 'rnumber']],
});

function getDayBefore(date: string): string {
  // At noon, so that a change to or from summer time doesn't lead to another day.
  const day = new Date(`${date}T12:00`);
  day.setDate(day.getDate() - 1);
  return dates.toIso(day);
}

/**
 * With this filter, `get` finds all jobs that are surveyed on these days, and `getByUser` finds the user's jobs with an
 * appointment. `start` is the first day or the name of a range, such as "next week".
 */
function wrapper(start?: DateInput, end?: DateInput) {
  const range = start ? dateRange(start, end) : undefined;
  const { ccode: userCode, inid: crewId } = current.user;
  const isSyncing = bb.get('Syncing');
  return {
    ...jobRecords.wrapper({ dateField: 'rsminspectioniso', rep: userCode }),
    ...range,
    ...(range && isSyncing && { start: getDayBefore(range.start) }),
    inid: varcheck.isNum(crewId) ? Math.trunc(Number(crewId)) : 0,
    ...rangeSetters,
  };
}

export type RemovalFilter = ReturnType<typeof jobRecords.wrapper>;

export const removalTable = { ...jobRecords, wrapper, getByRp: jobRecords.getByMid };

export async function readJobsByNumber(rows: readonly { rpidnumber: string }[]): Promise<Map<string, Job>> {
  const jobNumbers = [...new Set(rows.flatMap(({ rpidnumber }) => rpidnumber || []))];
  const jobs = await jobRecords.get([{ name: 'rnumber', op: 'in', val: jobNumbers }]);
  // If two jobs have the same number, return the first one.
  return new Map(jobs.toReversed().map((job) => [job.rnumber, job]));
}
