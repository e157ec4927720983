import { isParameterOn } from '#session/codes';
import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';

/** Returns the format in which items store their date (`rcdate`). The company can choose it. */
const getItemDateFormat = (): string => (isParameterOn('MonthFirst') ? 'MM/DD/YY' : 'DD/MM/YY');

/** Formats a date as items store it in `rcdate`. The default is today. */
export const formatItemDate = (date?: DateInput): string => dates.format(date, getItemDateFormat());

interface LineDates {
  rcdate?: string;
  rcdateiso?: string;
}

/** Returns both columns with the date of an item, given at least one of them. If they differ, the ISO date counts. */
export function completeDates({ rcdate, rcdateiso }: LineDates): LineDates {
  if (rcdateiso) return { rcdateiso, rcdate: formatItemDate(rcdateiso) };
  return rcdate ? { rcdate, rcdateiso: dates.toIso(rcdate, getItemDateFormat()) } : {};
}
