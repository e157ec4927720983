import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';

export type Week = 'week' | 'last week' | 'next week';

export const isWeek = (range: unknown): range is Week => typeof range === 'string' && range.endsWith('week');

const week = (which?: string): [Date, Date] => [dates.firstDayOfWeek(which), dates.lastDayOfWeek(which)];

const named = new Map<unknown, () => [Date, Date]>([
  ['today', () => [dates.inDays(0), dates.inDays(0)]],
  ['tomorrow', () => [dates.inDays(1), dates.inDays(1)]],
  ['last week', () => week('last')],
  ['week', () => week()],
  ['next week', () => week('next')],
]);

/**
 * A range in ISO dates: of "today", "tomorrow", "last week", "week" or "next week", or from one day to another.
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
