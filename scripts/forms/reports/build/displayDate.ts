import { dates } from '#session/formats/dates';
import type { ReportSettings } from './settings';

const chosen = (pattern: string | undefined): string | undefined =>
  pattern?.toLowerCase() === 'default' ? undefined : pattern;

/** An ISO date in the report's own pattern. What is no such date is shown as it is. */
export function displayDate({ date, time }: ReportSettings, value: string | undefined, withTime = false): string {
  if (!value || !/^\d{4}-\d\d-\d\d/.test(value)) return value ?? '';
  const day = chosen(date) || dates.displayFormat();
  const shown = dates.format(value, withTime ? `${day} ${chosen(time) || 'hh:mm a'}` : day);
  return !shown || shown.toLowerCase() === 'invalid date' ? value : shown;
}
