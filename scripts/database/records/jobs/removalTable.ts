import type { Removal } from '#database/rows';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';
import { varcheck } from '#values/varcheck';
import { dateRange, rangeSetters } from '../base/dateRange';
import { noCondition } from '../base/filter';
import { createRecordModule } from '../base/record';

const frame = createRecordModule('Removal', {
  label: 'Job',
  key: 'rnumber',
  filter: { rp: 'rnumber', status: 'rstatus', rep: noCondition, inid: noCondition },
  synonyms: [['rp', 'rnumber']],
});

function dayBefore(date: string): string {
  const day = new Date(`${date}T12:00`);
  day.setDate(day.getDate() - 1);
  return dates.toIso(day);
}

/** Asks for jobs by survey date: of a named range ("today", "next week" …), or from one day to another. */
function wrapper(start?: DateInput, end?: DateInput) {
  const range = start ? dateRange(start, end) : undefined;
  const { ccode, inid } = current.user;
  return {
    ...frame.wrapper({ dateField: 'rsminspectioniso', rep: ccode }),
    ...range,
    // A sync run settles the day before as well.
    ...(range && bb.get('Syncing') && { start: dayBefore(range.start) }),
    inid: varcheck.isNum(inid) ? Math.trunc(Number(inid)) : 0,
    ...rangeSetters,
  };
}

export type RemovalFilter = ReturnType<typeof frame.wrapper>;

export const removalTable = { ...frame, wrapper, getByRp: frame.getByMid };

/** The jobs that these rows name, by number; of several, the first. */
export async function readJobsByNumber(rows: readonly { rpidnumber: string }[]): Promise<Map<string, Removal>> {
  const val = [...new Set(rows.flatMap(({ rpidnumber }) => rpidnumber || []))];
  const jobs = await frame.get([{ name: 'rnumber', op: 'in', val }]);
  return new Map(jobs.toReversed().map((job) => [job.rnumber, job]));
}
