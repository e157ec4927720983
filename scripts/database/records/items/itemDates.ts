import { isParameterOn } from '#session/codes';
import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';

const getItemDateFormat = (): string => (isParameterOn('MonthFirst') ? 'MM/DD/YY' : 'DD/MM/YY');

/** Returns a date as `rcdate` stores it. The default is today. */
export const formatItemDate = (date?: DateInput): string => dates.format(date, getItemDateFormat());

interface LineDates {
  rcdate?: string;
  rcdateiso?: string;
}

/** Calculates the missing date. If the two dates differ, the ISO date counts. */
export function completeDates({ rcdate, rcdateiso }: LineDates): LineDates {
  if (rcdateiso) return { rcdateiso, rcdate: formatItemDate(rcdateiso) };
  return rcdate ? { rcdate, rcdateiso: dates.toIso(rcdate, getItemDateFormat()) } : {};
}
