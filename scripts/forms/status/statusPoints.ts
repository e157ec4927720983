import dayjs from 'dayjs';
import { detectPin } from '#core/maps/pins';
import type { MapPoint } from '#core/maps/points';
import { parsePosition } from '#core/maps/position';
import type { StoredEvent } from '#database/rows';
import { plainDates } from '#values/time/dates';

const dateAgo = (count: number, unit: 'day' | 'month' | 'year' = 'day'): string =>
  plainDates.toIso(dayjs().subtract(count, unit).toDate());

const periods = {
  Today: () => [dateAgo(0), dateAgo(0)],
  Yesterday: () => [dateAgo(1), dateAgo(1)],
  'Last Week': () => [dateAgo(7), dateAgo(0)],
  'Last Month': () => [dateAgo(1, 'month'), dateAgo(0)],
  All: () => [dateAgo(10, 'year'), dateAgo(0)],
} satisfies Record<string, () => [string, string]>;

export type Period = keyof typeof periods;

type LoggedEvent = Pick<StoredEvent, 'ebrief' | 'edateiso' | 'egeolocation' | 'elocation'>;

export function statusPoints(events: readonly LoggedEvent[], period: Period): MapPoint[] {
  const [firstDay, lastDay] = periods[period]();
  return events.flatMap(({ ebrief: name, edateiso: day, egeolocation: positionText, elocation: address }) => {
    const position = parsePosition(positionText);
    const isInPeriod = day >= firstDay && day <= lastDay;
    return position && isInPeriod ? { name, pin: detectPin(name), address, ...position } : [];
  });
}
