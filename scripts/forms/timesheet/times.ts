import type { Remcost } from '#database/rows';
import {
  formatTimeOfDay,
  MINUTES_PER_DAY,
  minutesBetween,
  minutesSinceMidnight,
  normalizeTime,
} from '#values/time/clock';
import { workedHours } from '#values/time/hours';

/** What an editor shows: times of day as "HH:mm", durations in minutes. */
export interface Times {
  start: string;
  finish: string;
  breaks: number;
  actual: number;
  /** Whether the work goes on into the next day; nobody has said so yet where it is left out. */
  overnight?: boolean;
  /** On which it began. */
  day?: string;
}

export type TimeField = 'start' | 'finish' | 'breaks' | 'actual';

const ofDay = (time: string): number => minutesSinceMidnight(normalizeTime(time)) ?? 0;

export const isFinishBeforeStart = ({ start, finish }: Pick<Times, 'start' | 'finish'>): boolean =>
  !!finish && ofDay(finish) < ofDay(start);

/** "00:00" is what an unknown finish was stored as: only hours beside it make it a night's work. */
export const isNightShift = (times: Times): boolean =>
  isFinishBeforeStart(times) && (times.finish !== '00:00' || times.actual > 0);

/** From the start to the finish; nothing while there is no finish. */
function spanOf(times: Times, changed: TimeField): number | undefined {
  const { start, finish, breaks, actual, overnight } = times;
  const isDuration = changed === 'breaks' || changed === 'actual';
  // Who has his break at noon has not said when the work ends.
  if (changed === 'breaks' && !actual && (!finish || finish === start)) return undefined;
  if (isFinishBeforeStart(times) && overnight === false) return 0;
  if (isDuration && (!finish || finish === start || !(breaks + actual))) return breaks + actual;
  if (!finish) return undefined;
  return minutesBetween(
    ofDay(start),
    ofDay(finish) + (overnight && isFinishBeforeStart(times) ? MINUTES_PER_DAY : 0),
    times.day,
  );
}

/**
 * Keeps the four in step after one has changed: the break follows the actual time, the actual time all others.
 * What would go below nothing moves the finish instead. Without a start nothing follows: nobody began at midnight for
 * want of an entry.
 */
export function recalculateTimes(times: Times, changed: TimeField): Times {
  const span = times.start ? spanOf(times, changed) : undefined;
  if (span === undefined) return times;
  const [kept, follows] = changed === 'actual' ? (['actual', 'breaks'] as const) : (['breaks', 'actual'] as const);
  const rest = span - times[kept];
  // A midnight that was only filled in is no finish yet.
  if (rest < 0 && changed === 'start' && times.finish === '00:00') return { ...times, actual: 0 };
  const [from, lasting] = [ofDay(times.start), Math.max(span, times[kept])];
  const end = from + 2 * lasting - minutesBetween(from, from + lasting, times.day);
  return {
    ...times,
    [follows]: Math.max(0, rest),
    finish: formatTimeOfDay(end),
    overnight: end >= MINUTES_PER_DAY || times.overnight,
  };
}

/** The worked time of a line as "HH:mm". */
export function calcHours(line: Pick<Remcost, 'rcstart' | 'rcfinish' | 'rcbreaks'> & Partial<Remcost>): string {
  const worked = workedHours(line.rcstart, line.rcfinish, line.rcbreaks, line.rcdateiso);
  return worked === undefined ? '' : formatTimeOfDay(Math.round(worked * 60));
}
