import { dates } from '#session/formats/dates';
import type { ReportSettings } from './settings';

/** Returns the date or time pattern that the office has set for the report, unless it is missing or "default". */
const customPattern = (pattern: string | undefined): string | undefined =>
  pattern?.toLowerCase() === 'default' ? undefined : pattern;

/** Formats an ISO date such as "2026-12-27" with the date pattern of a report. Returns any other text unchanged. */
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
