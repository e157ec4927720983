import { dates } from '#session/formats/dates';
import type { ReportSettings } from './settings';

/** Returns the date or time pattern that the office has set for the report, unless it is missing or says "default". */
const customPattern = (pattern: string | undefined): string | undefined =>
  pattern?.toLowerCase() === 'default' ? undefined : pattern;

/** Formats an ISO date by the report's own pattern. Any other text is returned unchanged. */
export function displayDate({ date, time }: ReportSettings, value: string | undefined, withTime = false): string {
  if (!value || !/^\d{4}-\d\d-\d\d/.test(value)) return value ?? '';
  const datePattern = customPattern(date) || dates.displayFormat();
  const pattern = withTime ? `${datePattern} ${customPattern(time) || 'hh:mm a'}` : datePattern;
  const formattedDate = dates.format(value, pattern);
  return !formattedDate || formattedDate.toLowerCase() === 'invalid date' ? value : formattedDate;
}
