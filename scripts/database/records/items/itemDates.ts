import { parameter } from '#session/codes';
import { dates } from '#session/formats/dates';
import type { DateInput } from '#values/time/dates';
import { varcheck } from '#values/varcheck';

export const isParameter = (name: string, value: string): boolean => varcheck.match(parameter(name), value);

/** The form in which job items keep their days. */
const itemDateForm = (): string => (isParameter('MonthFirst', 'Y') ? 'MM/DD/YY' : 'DD/MM/YY');

export const itemDate = (date?: DateInput): string => dates.format(date, itemDateForm());

interface Dated {
  rcdate?: string;
  rcdateiso?: string;
}

/** Brings a line's day into both its forms; the ISO date wins. */
export function bothDates({ rcdate, rcdateiso }: Dated): Dated {
  if (rcdateiso) return { rcdateiso, rcdate: itemDate(rcdateiso) };
  return rcdate ? { rcdate, rcdateiso: dates.toIso(rcdate, itemDateForm()) } : {};
}
