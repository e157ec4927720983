import type { Job } from '#database/rows';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';
import { varcheck } from '#values/varcheck';
import { dateRange, rangeSetters } from '../base/dateRange';
import { noCondition } from '../base/filter';
import { createRecordModule } from '../base/record';

/** Reads and saves jobs. `filter` maps the keys by which callers can search to columns. */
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
 * Returns a filter for the jobs of the current user that are surveyed in a range of dates. `start` is the name of a
 * range, such as "today" or "next week", or the first day. With the methods in `rangeSetters`, the caller can change
 * the range later.
 */
function wrapper(start?: DateInput, end?: DateInput) {
  const range = start ? dateRange(start, end) : undefined;
  const { ccode: userCode, inid: crewId } = current.user;
  const isSyncing = bb.get('Syncing');
  return {
    ...jobRecords.wrapper({ dateField: 'rsminspectioniso', rep: userCode }),
    ...range,
    // A synchronisation also includes the day before.
    ...(range && isSyncing && { start: getDayBefore(range.start) }),
    inid: varcheck.isNum(crewId) ? Math.trunc(Number(crewId)) : 0,
    ...rangeSetters,
  };
}

export type RemovalFilter = ReturnType<typeof jobRecords.wrapper>;

export const removalTable = { ...jobRecords, wrapper, getByRp: jobRecords.getByMid };

/** Reads the jobs to which these rows belong. The keys of the result are the job numbers. */
export async function readJobsByNumber(rows: readonly { rpidnumber: string }[]): Promise<Map<string, Job>> {
  const jobNumbers = [...new Set(rows.flatMap(({ rpidnumber }) => rpidnumber || []))];
  const jobs = await jobRecords.get([{ name: 'rnumber', op: 'in', val: jobNumbers }]);
  // If two jobs have the same number, return the first one.
  return new Map(jobs.toReversed().map((job) => [job.rnumber, job]));
}
