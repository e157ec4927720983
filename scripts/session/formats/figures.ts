import { type DecimalMark, parseNumber, toLatinDigits } from '#values/numbers';
import { hours } from '#values/time/hours';
import { varcheck } from '#values/varcheck';
import { getSetting } from '../codes';

export const decimalMark = (): DecimalMark =>
  varcheck.match(getSetting('decimalseparator').value, 'COMMA') ? ',' : '.';

/** What any keyboard for numbers types, in our digits and with the user's own mark. */
export const normalizeTypedNumber = (typed: string): string => toLatinDigits(typed).replace('٫', decimalMark());

/** An amount or a measure as the user has typed it, with a point; nothing for what is no number. */
export const parseUserNumber = (typed: string): string | undefined =>
  parseNumber(normalizeTypedNumber(typed), decimalMark());

/** Stored decimal hours as everybody reads them: 1.5 is "1.30". What the office has written in words stays. */
export function formatHours(stored: string): string {
  if (stored && !varcheck.isNum(stored)) return stored;
  const minutes = Math.round(Number(stored) * 60);
  return minutes ? hours.minutesToHours(minutes).replace('.', decimalMark()) : '0';
}
