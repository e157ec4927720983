import { isParameterOn } from '#session/codes';
import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';

/** The form in which job items keep their days. */
const itemDateForm = (): string => (isParameterOn('MonthFirst') ? 'MM/DD/YY' : 'DD/MM/YY');

export const formatItemDate = (date?: DateInput): string => dates.format(date, itemDateForm());

interface Dated {
  rcdate?: string;
  rcdateiso?: string;
}

/** Brings a line's day into both its forms; the ISO date wins. */
export function completeDates({ rcdate, rcdateiso }: Dated): Dated {
  if (rcdateiso) return { rcdateiso, rcdate: formatItemDate(rcdateiso) };
  return rcdate ? { rcdate, rcdateiso: dates.toIso(rcdate, itemDateForm()) } : {};
}
