import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';

export type WeekName = 'week' | 'last week' | 'next week';

export type DateRangeName = 'today' | 'tomorrow' | WeekName;

export const isWeekName = (range: unknown): range is WeekName => typeof range === 'string' && range.endsWith('week');

function week(shift = 0): [string, string] {
  const sunday = shift - new Date(`${dates.workDay()}T00:00`).getDay();
  return [dates.workDay(sunday), dates.workDay(sunday + 6)];
}

const named = new Map<unknown, () => [string, string]>([
  ['today', () => [dates.workDay(), dates.workDay()]],
  ['tomorrow', () => [dates.workDay(1), dates.workDay(1)]],
  ['last week', () => week(-7)],
  ['week', week],
  ['next week', () => week(7)],
]);

/**
 * A range in ISO dates: of the day of work as "today", "tomorrow", "last week", "week" or "next week", or from one day to another.
 */
export function dateRange(start: DateInput, end?: DateInput): { start: string; end: string } {
  const [first, last] = named.get(start)?.() ?? [start, end || start];
  return { start: dates.toIso(first), end: dates.toIso(last) };
}

/** Lets callers set the bounds of a filter in any form of date. */
export const rangeSetters = {
  setStart(this: { start?: unknown }, date: DateInput): void {
    this.start = date ? dates.toIso(date) : undefined;
  },
  setEnd(this: { end?: unknown }, date: DateInput): void {
    this.end = date ? dates.toIso(date) : undefined;
  },
};
