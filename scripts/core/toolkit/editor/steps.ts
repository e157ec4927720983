/*
 * Calculates the text that a form field gets when its value is stepped up or down. `stepValue`
 * picks the calculation by field type, and the direction sets the sign of the step or the side to
 * which a time is rounded. Times are converted to minutes since midnight and back, and the current
 * time stands in where the text has none.
 */
import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { formatTimeOfDay, minutesSinceMidnight } from '#values/time/clock';
import { varcheck } from '#values/varcheck';
import type { DynamicModalField } from './field';

export type Direction = 1 | -1;

const currentMinutes = (): number => minutesSinceMidnight(dates.toShortTime()) ?? 0;

/** "1.30" becomes 90. */
const minutesOf = (duration: string): number =>
  Number(dates.hoursToMinutes(varcheck.getValidParseFloatValue(duration)));

/**
 * Timesheets only begin and end at certain times: with an interval of 15 minutes, the next time after 10:07 is 10:15.
 */
function stepTime(text: string, direction: Direction): string {
  const setting = Number.parseInt(getSetting('TimesheetInterval').value, 10);
  // A setting that isn't a number gives NaN, which fails this comparison as zero does, so 15
  // applies.
  const interval = setting > 0 ? setting : 15;
  const time = minutesSinceMidnight(text) ?? currentMinutes();
  const minutesSinceLastStep = (time % 60) % interval;
  // A time that is already on a step moves by a whole interval: with 15 minutes, both 10:07 and
  // 10:15 go down to 10:00.
  return formatTimeOfDay(
    direction > 0 ? time + interval - minutesSinceLastStep : time - (minutesSinceLastStep || interval),
  );
}

/** A new field contains 00:00, although nobody has entered midnight. So the first step leads to the current hour. */
function stepMinutes(text: string, step: number, direction: Direction, isSet: boolean): string {
  const time = minutesSinceMidnight(text);
  const isMidnightEntered = isSet && time === 0;
  if (time || isMidnightEntered) return formatTimeOfDay(time + direction * step);
  // At 14:20 with a step of 30 minutes, up gives 14:00 and down gives 13:30.
  const currentHour = currentMinutes() - (currentMinutes() % 60);
  return formatTimeOfDay(currentHour - (direction > 0 ? 0 : step));
}

function stepNumber(text: string, difference: number, allowNegative = false): string {
  // Rounding avoids results such as 0.30000000000000004.
  const number = Number((Number.parseFloat(text || '0') + difference).toFixed(10)) || 0;
  // Only a step down stops at 0. Stepping -5 up by 1 gives -4.
  return String(difference < 0 && !allowNegative ? Math.max(0, number) : number);
}

export function stepValue(field: DynamicModalField, text: string, direction: Direction, isSet = false): string {
  // For `minute` and `hour` the step is a duration, so "1.30" means 90 minutes. `stepTime` ignores
  // it and uses the setting.
  const step = field.step || '1';
  if (field.type === 'time' || field.type === 'timeText') return stepTime(text, direction);
  if (field.type === 'minute') return stepMinutes(text, minutesOf(step), direction, isSet);
  if (field.type === 'hour') return dates.minutesToHours(Math.max(0, minutesOf(text) + direction * minutesOf(step)));
  return stepNumber(text, direction * Number(step), field.allowNegative);
}
