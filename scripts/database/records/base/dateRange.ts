import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';

export type WeekName = 'week' | 'last week' | 'next week';

export type DateRangeName = 'today' | 'tomorrow' | WeekName;

export const isWeekName = (range: unknown): range is WeekName => typeof range === 'string' && range.endsWith('week');

/**
 * Returns the first and the last day of a week, which starts on Sunday. `dayOffset` is -7 for last week and 7 for next
 * week.
 */
function getWeek(dayOffset = 0): [string, string] {
  const offsetOfSunday = dayOffset - new Date(`${dates.workDay()}T00:00`).getDay();
  return [dates.workDay(offsetOfSunday), dates.workDay(offsetOfSunday + 6)];
}

const namedRanges = new Map<unknown, () => [string, string]>([
  ['today', () => [dates.workDay(), dates.workDay()]],
  ['tomorrow', () => [dates.workDay(1), dates.workDay(1)]],
  ['last week', () => getWeek(-7)],
  ['week', getWeek],
  ['next week', () => getWeek(7)],
]);

/**
 * Returns the first and the last day of a range, in ISO format. `start` is either the name of a range, such as "today"
 * or "next week", or the first day. Without an `end`, the range is a single day.
 */
export function dateRange(start: DateInput, end?: DateInput): { start: string; end: string } {
  const [firstDay, lastDay] = namedRanges.get(start)?.() ?? [start, end || start];
  return { start: dates.toIso(firstDay), end: dates.toIso(lastDay) };
}

/** Methods for a filter of a table. With them, callers can set the filter's range of days in any format of date. */
export const rangeSetters = {
  setStart(this: { start?: unknown }, date: DateInput): void {
    this.start = date ? dates.toIso(date) : undefined;
  },
  setEnd(this: { end?: unknown }, date: DateInput): void {
    this.end = date ? dates.toIso(date) : undefined;
  },
};
