import type { Removal } from '#database/rows';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';
import { varcheck } from '#values/varcheck';
import { dateRange, rangeSetters } from '../base/dateRange';
import { noCondition } from '../base/filter';
import { createRecordModule } from '../base/record';

/** Reads and saves jobs. `filter` has the keys by which they can be found, and their columns. */
const baseModule = createRecordModule('Removal', {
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
 * Returns a filter for the user's jobs by the date of their survey. The range has a name, such as "today" or "next
 * week", or goes from `start` to `end`.
 */
function wrapper(start?: DateInput, end?: DateInput) {
  const range = start ? dateRange(start, end) : undefined;
  const { ccode, inid } = current.user;
  return {
    ...baseModule.wrapper({ dateField: 'rsminspectioniso', rep: ccode }),
    ...range,
    // A synchronisation also includes the day before.
    ...(range && bb.get('Syncing') && { start: getDayBefore(range.start) }),
    inid: varcheck.isNum(inid) ? Math.trunc(Number(inid)) : 0,
    ...rangeSetters,
  };
}

export type RemovalFilter = ReturnType<typeof baseModule.wrapper>;

export const removalTable = { ...baseModule, wrapper, getByRp: baseModule.getByMid };

/** Reads the jobs to which these rows belong, by their numbers. If a number is stored twice, the first job counts. */
export async function readJobsByNumber(rows: readonly { rpidnumber: string }[]): Promise<Map<string, Removal>> {
  const jobNumbers = [...new Set(rows.flatMap(({ rpidnumber }) => rpidnumber || []))];
  const jobs = await baseModule.get([{ name: 'rnumber', op: 'in', val: jobNumbers }]);
  return new Map(jobs.toReversed().map((job) => [job.rnumber, job]));
}
