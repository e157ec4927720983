/** In minutes. */
export const MINUTES_PER_DAY = 24 * 60;

/**
 * How long it is from one minute of a day to another, which may lie beyond midnight: on some nights, the clocks change in
 * between. Without the day, all are as long.
 */
export function minutesBetween(start: number, end: number, day = ''): number {
  const [year = 0, month = 0, date] = day.split('-').map(Number);
  if (!date) return end - start;
  const at = (minute: number) => new Date(year, month - 1, date, 0, minute).getTime();
  return Math.round((at(end) - at(start)) / 60_000);
}

/** The minutes since midnight of "HH:mm"; nothing for a text that is no time of day. */
export function minutesSinceMidnight(time: string): number | undefined {
  const [, hour, minute] = /^([01]?\d|2[0-3]):([0-5]\d)(?::\d\d)?$/.exec(time) ?? [];
  return hour ? Number(hour) * 60 + Number(minute) : undefined;
}

/** "HH:mm", round the clock in both directions. */
export function formatTimeOfDay(minutes: number): string {
  const ofDay = ((minutes % MINUTES_PER_DAY) + MINUTES_PER_DAY) % MINUTES_PER_DAY;
  return [Math.floor(ofDay / 60), ofDay % 60].map((part) => String(part).padStart(2, '0')).join(':');
}

/** A time as people write it, as "HH:mm": "830", "8.30" (a keyboard for numbers has no colon), "8:30 PM". Other texts stay. */
export function normalizeTime(text: string): string {
  const [, hour, minute = '00', half] =
    /^([01]?\d|2[0-3])(?:[:.,]?([0-5]\d)(?::\d\d)?)?(?: ?([ap])m)?$/.exec(text.trim().toLowerCase()) ?? [];
  if (!hour) return text;
  const hours = half && Number(hour) <= 12 ? (Number(hour) % 12) + (half === 'p' ? 12 : 0) : Number(hour);
  return formatTimeOfDay(hours * 60 + Number(minute));
}
