import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { formatTimeOfDay, minutesSinceMidnight } from '#values/time/clock';
import { varcheck } from '#values/varcheck';
import type { DynamicModalField } from './field';

export type Direction = 1 | -1;

const currentMinutes = (): number => minutesSinceMidnight(dates.toShortTime()) ?? 0;

/** Converts a duration in hours and minutes to minutes: "1.30" is an hour and a half, so this returns 90. */
const minutesOf = (duration: string): number =>
  Number(dates.hoursToMinutes(varcheck.getValidParseFloatValue(duration)));

/**
 * Returns the time for a field of a timesheet after a tap on its plus or minus button. Timesheets only begin and end at
 * certain times: with an interval of 15 minutes, the next time after 10:07 is 10:15. An empty field starts from now.
 */
function stepTime(text: string, direction: Direction): string {
  const setting = Number.parseInt(getSetting('TimesheetInterval').value, 10);
  const interval = setting > 0 ? setting : 15;
  const time = minutesSinceMidnight(text) ?? currentMinutes();
  const minutesSinceLastStep = (time % 60) % interval;
  return formatTimeOfDay(
    direction > 0 ? time + interval - minutesSinceLastStep : time - (minutesSinceLastStep || interval),
  );
}

/**
 * Adds a step to a time of day, or subtracts it. A new field contains 00:00, although nobody has entered midnight. So
 * the first step leads from there to the current hour. `isSet` says that somebody has entered the time.
 */
function stepMinutes(text: string, step: number, direction: Direction, isSet: boolean): string {
  const time = minutesSinceMidnight(text);
  const isMidnightEntered = isSet && time === 0;
  if (time || isMidnightEntered) return formatTimeOfDay(time + direction * step);
  const currentHour = currentMinutes() - (currentMinutes() % 60);
  return formatTimeOfDay(currentHour - (direction > 0 ? 0 : step));
}

/** Adds a difference to the number in a field, but doesn't go below zero unless this is allowed. */
function stepNumber(text: string, difference: number, allowNegative = false): string {
  // Rounding avoids results such as 0.30000000000000004.
  const number = Number((Number.parseFloat(text || '0') + difference).toFixed(10)) || 0;
  return String(difference < 0 && !allowNegative ? Math.max(0, number) : number);
}

/**
 * Returns the new text of a form's field after a tap on its plus (1) or minus button (-1). `isSet` says whether
 * somebody has entered the old text.
 */
export function stepValue(field: DynamicModalField, text: string, direction: Direction, isSet = false): string {
  const step = field.step || '1';
  if (field.type === 'time' || field.type === 'timeText') return stepTime(text, direction);
  if (field.type === 'minute') return stepMinutes(text, minutesOf(step), direction, isSet);
  if (field.type === 'hour') return dates.minutesToHours(Math.max(0, minutesOf(text) + direction * minutesOf(step)));
  return stepNumber(text, direction * Number(step), field.allowNegative);
}
