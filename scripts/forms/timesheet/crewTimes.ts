import type { Diary, Remcost } from '#database/rows';
import { shownHours } from '#session/formats/figures';
import { translate } from '#session/language/translation';
import { clock, clockTime, DAY, minutesOf } from '#values/time/clock';

type Line = Pick<Remcost, 'rcstart' | 'rcfinish' | 'rcbreaks' | 'rcact'>;
type JobTimes = Pick<Diary, 'ddtime' | 'ddbreak' | 'ddfinish' | 'ddhoursact'>;

const startOf = ({ rcstart }: Line): number | undefined => minutesOf(clockTime(rcstart));

/** In minutes of the day on which the work began. */
function endOf(line: Line): number | undefined {
  const [start = 0, finish] = [startOf(line), minutesOf(clockTime(line.rcfinish))];
  return finish !== undefined && finish < start ? finish + DAY : finish;
}

const hoursOf = ({ rcact }: Line): number => Number(rcact) || 0;

/** What lies between an early and a late shift is nobody's work. */
function pauses(crew: readonly Line[]): number {
  const shifts = crew.map((line) => [startOf(line) ?? 0, endOf(line) ?? Number.POSITIVE_INFINITY] as const);
  let [paused, reached] = [0, Math.min(...shifts.map(([start]) => start))];
  for (const [start, end] of shifts.toSorted(([a], [b]) => a - b)) {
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
  const counted = crew.filter((line) => startOf(line) !== undefined && (!edited.rcfinish || line.rcfinish));
  const [longest] = counted.toSorted((a, b) => hoursOf(b) - hoursOf(a));
  if (!longest) return undefined;
  const start = Math.min(...counted.flatMap((line) => startOf(line) ?? []));
  const ends = counted.flatMap((line) => endOf(line) ?? []);
  const breaks = (Number(longest.rcbreaks) || 0) + pauses(counted) / 60;
  const actual = ends.length ? Math.max(0, (Math.max(...ends) - start) / 60 - breaks) : hoursOf(longest);
  return {
    ddtime: clock(start),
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
      isDuration ? shownHours(row[column]) : clockTime(row[column]),
    );
    return before === after ? [] : `${translate(labels[column])}: ${before || '–'} → ${after || '–'}`;
  });
}
