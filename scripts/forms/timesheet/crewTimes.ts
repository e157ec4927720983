import type { Diary, Remcost } from '#database/rows';
import { shownHours } from '#session/formats/figures';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { clock, clockTime, DAY, minutesBetween, minutesOf } from '#values/time/clock';

type Line = Pick<Remcost, 'rcstart' | 'rcfinish' | 'rcbreaks' | 'rcact'> & Partial<Remcost>;
type JobTimes = Pick<Diary, 'ddtime' | 'ddbreak' | 'ddfinish' | 'ddhoursact'>;

interface Shift {
  line: Line;
  /** In minutes of the day on which the work began. */
  start: number;
  /** Nothing while nobody has entered it. */
  end?: number;
}

/** So long somebody is taken to work whose finish nobody has entered yet. */
const USUAL = DAY / 3;

/** Who joins a night's work after midnight does so on its second day. */
function shiftsOf(crew: readonly Line[]): Shift[] {
  const shifts = crew.flatMap((line): Shift[] => {
    const [start, finish] = [line.rcstart, line.rcfinish].map((time) => minutesOf(clockTime(time)));
    if (start === undefined) return [];
    return [{ line, start, end: finish !== undefined && finish < start ? finish + DAY : finish }];
  });
  const reachOf = ({ start, end = start + USUAL }: Shift) => end;
  let reached = Math.max(...shifts.map(reachOf));
  return shifts
    .toSorted((a, b) => a.start - b.start)
    .map((shift) => {
      const { line, start, end } = shift;
      if (start + DAY > reached) return shift;
      const later = { line, start: start + DAY, end: end === undefined ? end : end + DAY };
      reached = Math.max(reached, reachOf(later));
      return later;
    })
    .toSorted((a, b) => a.start - b.start);
}

const hoursOf = ({ rcact }: Line): number => Number(rcact) || 0;

/** What lies between an early and a late shift is nobody's work. */
function pauses(shifts: readonly Shift[]): number {
  let [paused, reached] = [0, shifts[0]?.start ?? 0];
  for (const { start, end = Number.POSITIVE_INFINITY } of shifts) {
    paused += Math.max(0, start - reached);
    reached = Math.max(reached, end);
  }
  return paused;
}

/**
 * What an action's times become when one of its crew has been edited: from the first start to the last finish, for who
 * leaves early doesn't end the work of the others. Beside worked time, a start that was only planned doesn't count.
 */
export function crewTimes(edited: Line, crew: readonly Line[]): JobTimes | undefined {
  const shifts = shiftsOf(crew.filter((line) => !edited.rcfinish || line.rcfinish));
  const [first] = shifts;
  if (!first) return undefined;
  const longest = shifts.map(({ line }) => line).reduce((one, other) => (hoursOf(other) > hoursOf(one) ? other : one));
  const ends = shifts.flatMap(({ end }) => end ?? []);
  const breaks = (Number(longest.rcbreaks) || 0) + pauses(shifts) / 60;
  const lasting = minutesBetween(first.start, Math.max(...ends), edited.rcdateiso);
  const actual = ends.length ? Math.max(0, lasting / 60 - breaks) : hoursOf(longest);
  return {
    ddtime: clock(first.start),
    ddbreak: String(breaks),
    ddfinish: ends.length ? clock(Math.max(...ends)) : '',
    ddhoursact: String(actual),
  };
}

const labels = { ddtime: 'Start', ddbreak: 'Break', ddfinish: 'Finish', ddhoursact: 'Actual' } as const;

/** Each time that would change, with its old and its new value; nothing where they agree. */
export function changedTimes(action: JobTimes, times: JobTimes): string[] {
  return (Object.keys(labels) as (keyof JobTimes)[]).flatMap((column) => {
    const isDuration = column === 'ddbreak' || column === 'ddhoursact';
    const [before, after] = [action, times].map((row) =>
      isDuration ? shownHours(row[column]) : measures.clock(clockTime(row[column])),
    );
    return before === after ? [] : `${translate(labels[column])}: ${before || '–'} → ${after || '–'}`;
  });
}
