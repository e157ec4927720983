import { dates } from '#session/formats/dates';
import type { ReportSettings } from './settings';

const customPattern = (pattern: string | undefined): string | undefined =>
  pattern?.toLowerCase() === 'default' ? undefined : pattern;

/** Returns a text unchanged if it doesn't begin with an ISO date. */
export function displayDate(
  { date: reportDatePattern, time: reportTimePattern }: ReportSettings,
  value: string | undefined,
  withTime = false,
): string {
  const startsWithIsoDate = /^\d{4}-\d\d-\d\d/.test(value ?? '');
  if (!value || !startsWithIsoDate) return value ?? '';
  const datePattern = customPattern(reportDatePattern) || dates.displayFormat();
  const timePattern = customPattern(reportTimePattern) || 'hh:mm a';
  const formattedDate = dates.format(value, withTime ? `${datePattern} ${timePattern}` : datePattern);
  const isInvalid = !formattedDate || formattedDate.toLowerCase() === 'invalid date';
  return isInvalid ? value : formattedDate;
}
