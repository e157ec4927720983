import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';

export type WeekName = 'week' | 'last week' | 'next week';

export type DateRangeName = 'today' | 'tomorrow' | WeekName;

export const isWeekName = (range: unknown): range is WeekName => typeof range === 'string' && range.endsWith('week');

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

/** Returns ISO dates. `start` is the first day or the name of a range. Without an `end`, the range is a single day. */
export function dateRange(start: DateInput, end?: DateInput): { start: string; end: string } {
  const [firstDay, lastDay] = namedRanges.get(start)?.() ?? [start, end || start];
  return { start: dates.toIso(firstDay), end: dates.toIso(lastDay) };
}

/** Methods of a filter. The app doesn't use these functions yet. Keep them and their names. */
export const rangeSetters = {
  setStart(this: { start?: unknown }, date: DateInput): void {
    this.start = date ? dates.toIso(date) : undefined;
  },
  setEnd(this: { end?: unknown }, date: DateInput): void {
    this.end = date ? dates.toIso(date) : undefined;
  },
};
