import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { formatTimeOfDay, minutesSinceMidnight } from '#values/time/clock';
import { varcheck } from '#values/varcheck';
import type { DynamicModalField } from './field';

export type Direction = 1 | -1;

const now = (): number => minutesSinceMidnight(dates.toShortTime()) ?? 0;

const duration = (hoursAndMinutes: string): number =>
  Number(dates.hoursToMinutes(varcheck.getValidParseFloatValue(hoursAndMinutes)));

/** To the next time at which the company's timesheets may begin or end. */
function stepTime(text: string, direction: Direction): string {
  const setting = Number.parseInt(getSetting('TimesheetInterval').value, 10);
  const interval = setting > 0 ? setting : 15;
  const time = minutesSinceMidnight(text) ?? now();
  const beyond = (time % 60) % interval;
  return formatTimeOfDay(direction > 0 ? time + interval - beyond : time - (beyond || interval));
}

/** A midnight that nobody has set is no time yet: it starts from this hour. */
function stepMinutes(text: string, step: number, direction: Direction, isSet: boolean): string {
  const time = minutesSinceMidnight(text);
  if (time || (isSet && time === 0)) return formatTimeOfDay(time + direction * step);
  return formatTimeOfDay(now() - (now() % 60) - (direction > 0 ? 0 : step));
}

function stepNumber(text: string, by: number, allowNegative = false): string {
  const moved = Number((Number.parseFloat(text || '0') + by).toFixed(10)) || 0;
  return String(by < 0 && !allowNegative ? Math.max(0, moved) : moved);
}

/** What a field holds after a tap on its plus or minus. */
export function stepValue(field: DynamicModalField, text: string, direction: Direction, isSet = false): string {
  const step = field.step || '1';
  if (field.type === 'time' || field.type === 'timeText') return stepTime(text, direction);
  if (field.type === 'minute') return stepMinutes(text, duration(step), direction, isSet);
  if (field.type === 'hour') return dates.minutesToHours(Math.max(0, duration(text) + direction * duration(step)));
  return stepNumber(text, direction * Number(step), field.allowNegative);
}
