import dayjs from 'dayjs';
import { detectPin } from '#core/maps/pins';
import type { MapPoint } from '#core/maps/points';
import { parsePosition } from '#core/maps/position';
import type { Event } from '#database/rows';
import { plainDates } from '#values/time/dates';

/** Returns the ISO date of the day so long ago. */
const dateAgo = (count: number, unit: 'day' | 'month' | 'year' = 'day'): string =>
  plainDates.toIso(dayjs().subtract(count, unit).toDate());

/** The first and the last day of each period. */
const periods = {
  Today: () => [dateAgo(0), dateAgo(0)],
  Yesterday: () => [dateAgo(1), dateAgo(1)],
  'Last Week': () => [dateAgo(7), dateAgo(0)],
  'Last Month': () => [dateAgo(1, 'month'), dateAgo(0)],
  All: () => [dateAgo(10, 'year'), dateAgo(0)],
} satisfies Record<string, () => [string, string]>;

export type Period = keyof typeof periods;

type LoggedEvent = Pick<Event, 'ebrief' | 'edateiso' | 'egeolocation' | 'elocation'>;

/** Returns the places of the events in a period. Events with an unknown position are left out. */
export function statusPoints(events: readonly LoggedEvent[], period: Period): MapPoint[] {
  const [firstDay, lastDay] = periods[period]();
  return events.flatMap(({ ebrief, edateiso, egeolocation, elocation }) => {
    const position = parsePosition(egeolocation);
    if (!position || edateiso < firstDay || edateiso > lastDay) return [];
    return { name: ebrief, pin: detectPin(ebrief), address: elocation, ...position };
  });
}
