import type { JobLine } from '#database/rows';
import {
  formatTimeOfDay,
  MINUTES_PER_DAY,
  minutesBetween,
  minutesSinceMidnight,
  normalizeTime,
} from '#values/time/clock';
import { workedHours } from '#values/time/hours';

/** Start and finish are times of day, such as "08:30". Break and worked time are in minutes. */
export interface Times {
  start: string;
  finish: string;
  breaks: number;
  /** Without the break. */
  actual: number;
  /** Undefined if the user has not been asked. */
  overnight?: boolean;
  /** The day on which the work has begun, as "2024-03-31". */
  day?: string;
}

export type TimeField = 'start' | 'finish' | 'breaks' | 'actual';

const minutesOf = (time: string): number => minutesSinceMidnight(normalizeTime(time)) ?? 0;

/** If this is true, the work has either continued overnight, or one of the times is wrong. */
export const isFinishBeforeStart = ({ start, finish }: Pick<Times, 'start' | 'finish'>): boolean =>
  !!finish && minutesOf(finish) < minutesOf(start);

/** A finish at "00:00" only counts if there is worked time, because "00:00" was also stored for an unknown finish. */
export const isNightShift = (times: Times): boolean =>
  isFinishBeforeStart(times) && (times.finish !== '00:00' || times.actual > 0);

/** The minutes from the start to the finish, with the break. Undefined if nobody has entered when the work ended. */
function calculateSpan(times: Times, changedField: TimeField): number | undefined {
  const { start, finish, breaks: breakMinutes, actual: workedMinutes, overnight } = times;
  const hasFinish = !!finish && finish !== start;
  const isDurationChanged = changedField === 'breaks' || changedField === 'actual';
  // Somebody who enters their break at noon has not finished yet.
  if (changedField === 'breaks' && !workedMinutes && !hasFinish) return undefined;
  // The user has answered that the work didn't continue overnight, so the finish can't be right.
  if (isFinishBeforeStart(times) && overnight === false) return 0;
  // Without a finish, the entered durations decide when the work ended.
  if (isDurationChanged && (!hasFinish || !(breakMinutes + workedMinutes))) return breakMinutes + workedMinutes;
  if (!finish) return undefined;
  const isNextDay = overnight && isFinishBeforeStart(times);
  return minutesBetween(minutesOf(start), minutesOf(finish) + (isNextDay ? MINUTES_PER_DAY : 0), times.day);
}

/**
 * For example, 08:00 to 17:00 with a break of 30 minutes gives 510 minutes of work. If the user changes the worked
 * time, the break is recalculated, otherwise the worked time. If the result would be less than 0 minutes, the finish
 * moves instead.
 *
 * Without a start, nothing is recalculated, because an empty start doesn't mean midnight. But if the start or the finish
 * is deleted, the worked time that followed from it is deleted, too.
 */
export function recalculateTimes(times: Times, changedField: TimeField): Times {
  const isTimeDeleted = (changedField === 'start' || changedField === 'finish') && !times[changedField];
  if (isTimeDeleted && (times.start || times.finish)) return { ...times, actual: 0 };
  const span = times.start ? calculateSpan(times, changedField) : undefined;
  if (span === undefined) return times;
  const [fixedField, calculatedField] =
    changedField === 'actual' ? (['actual', 'breaks'] as const) : (['breaks', 'actual'] as const);
  const remainingMinutes = span - times[fixedField];
  // A finish at midnight may only stand for an unknown finish, so it doesn't move.
  if (remainingMinutes < 0 && changedField === 'start' && times.finish === '00:00') return { ...times, actual: 0 };
  const start = minutesOf(times.start);
  const newSpan = Math.max(span, times[fixedField]);
  // In the night when the clocks change, add the hour that is lost or gained, so that the finish is right on the clock.
  const passedMinutes = minutesBetween(start, start + newSpan, times.day);
  const finish = start + newSpan + (newSpan - passedMinutes);
  return {
    ...times,
    [calculatedField]: Math.max(0, remainingMinutes),
    finish: formatTimeOfDay(finish),
    overnight: finish >= MINUTES_PER_DAY || times.overnight,
  };
}

/** Returns "HH:mm", or an empty text if the start or the finish is missing. */
export function calcHours(line: Pick<JobLine, 'rcstart' | 'rcfinish' | 'rcbreaks'> & Partial<JobLine>): string {
  const worked = workedHours(line.rcstart, line.rcfinish, line.rcbreaks, line.rcdateiso);
  return worked === undefined ? '' : formatTimeOfDay(Math.round(worked * 60));
}
