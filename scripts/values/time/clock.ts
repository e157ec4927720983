/** In minutes. */
export const MINUTES_PER_DAY = 24 * 60;

/**
 * Both times are minutes since midnight. The end may be on the next day. With `day`, such as "2024-03-30", also
 * respects the hour that is missing or added when summer time begins or ends.
 */
export function minutesBetween(start: number, end: number, day = ''): number {
  const [year = 0, month = 0, date] = day.split('-').map(Number);
  if (!date) return end - start;
  const toTimestamp = (minute: number) => new Date(year, month - 1, date, 0, minute).getTime();
  return Math.round((toTimestamp(end) - toTimestamp(start)) / 60_000);
}

/** The time has the form "14:30". Returns undefined for a text that isn't a time. */
export function minutesSinceMidnight(time: string): number | undefined {
  const [, hour, minute] = /^([01]?\d|2[0-3]):([0-5]\d)(?::\d\d)?$/.exec(time) ?? [];
  return hour ? Number(hour) * 60 + Number(minute) : undefined;
}

/** The minutes since midnight may also belong to the day before or after. */
export function formatTimeOfDay(minutes: number): string {
  const minutesOfDay = ((minutes % MINUTES_PER_DAY) + MINUTES_PER_DAY) % MINUTES_PER_DAY;
  return [Math.floor(minutesOfDay / 60), minutesOfDay % 60].map((part) => String(part).padStart(2, '0')).join(':');
}

/**
 * "8:30 AM" becomes "08:30". Also accepts "830" and "8.30", because a keyboard for numbers has no colon. Returns any
 * other text unchanged.
 */
export function normalizeTime(text: string): string {
  const [, hour, minute = '00', amOrPm] =
    /^([01]?\d|2[0-3])(?:[:.,]?([0-5]\d)(?::\d\d)?)?(?: ?([ap])m)?$/.exec(text.trim().toLowerCase()) ?? [];
  if (!hour) return text;
  const isTwelveHourTime = amOrPm && Number(hour) <= 12;
  const hours = isTwelveHourTime ? (Number(hour) % 12) + (amOrPm === 'p' ? 12 : 0) : Number(hour);
  return formatTimeOfDay(hours * 60 + Number(minute));
}
