import dayjs from 'dayjs';
import { detectPin } from '#core/maps/pins';
import type { MapPoint } from '#core/maps/points';
import { parsePosition } from '#core/maps/position';
import type { Event } from '#database/rows';
import { plainDates } from '#values/time/dates';

const ago = (count: number, unit: 'day' | 'month' | 'year' = 'day'): string =>
  plainDates.toIso(dayjs().subtract(count, unit).toDate());

const periods = {
  Today: () => [ago(0), ago(0)],
  Yesterday: () => [ago(1), ago(1)],
  'Last Week': () => [ago(7), ago(0)],
  'Last Month': () => [ago(1, 'month'), ago(0)],
  All: () => [ago(10, 'year'), ago(0)],
} satisfies Record<string, () => [string, string]>;

export type Period = keyof typeof periods;

type Logged = Pick<Event, 'ebrief' | 'edateiso' | 'egeolocation' | 'elocation'>;

/** Where the events of a period happened, as far as they know it. */
export function statusPoints(events: readonly Logged[], period: Period): MapPoint[] {
  const [first, last] = periods[period]();
  return events.flatMap(({ ebrief, edateiso, egeolocation, elocation }) => {
    const position = parsePosition(egeolocation);
    if (!position || edateiso < first || edateiso > last) return [];
    return { name: ebrief, pin: detectPin(ebrief), address: elocation, ...position };
  });
}
