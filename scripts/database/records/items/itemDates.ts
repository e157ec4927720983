import { isParameterOn } from '#session/codes';
import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';

/** Returns the date format of the column `rcdate`, which the office chooses. */
const getItemDateFormat = (): string => (isParameterOn('MonthFirst') ? 'MM/DD/YY' : 'DD/MM/YY');

/** Formats a date, by default today's, as it is stored in a line's `rcdate`. */
export const formatItemDate = (date?: DateInput): string => dates.format(date, getItemDateFormat());

interface LineDates {
  rcdate?: string;
  rcdateiso?: string;
}

/** Returns both columns with a line's date, given at least one of them. If they differ, the ISO date counts. */
export function completeDates({ rcdate, rcdateiso }: LineDates): LineDates {
  if (rcdateiso) return { rcdateiso, rcdate: formatItemDate(rcdateiso) };
  return rcdate ? { rcdate, rcdateiso: dates.toIso(rcdate, getItemDateFormat()) } : {};
}
