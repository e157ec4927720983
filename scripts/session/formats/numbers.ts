import { type DecimalMark, parseNumber, toLatinDigits } from '#values/numbers';
import { hours } from '#values/time/hours';
import { varcheck } from '#values/varcheck';
import { getSetting } from '../codes';

export const decimalMark = (): DecimalMark =>
  varcheck.match(getSetting('decimalseparator').value, 'COMMA') ? ',' : '.';

/** Replaces the digits and the decimal mark of Arabic keyboards with those that the app reads. */
export const normalizeTypedNumber = (typedText: string): string => toLatinDigits(typedText).replace('٫', decimalMark());

/** Returns the number with a decimal point, as it is stored, or undefined if the text isn't a number. */
export const parseUserNumber = (typedText: string): string | undefined =>
  parseNumber(normalizeTypedNumber(typedText), decimalMark());

/** "1.5" becomes "1.30", with minutes. If the office has entered a text in place of a number, the text stays. */
export function formatHours(storedHours: string): string {
  if (storedHours && !varcheck.isNum(storedHours)) return storedHours;
  const minutes = Math.round(Number(storedHours) * 60);
  return minutes ? hours.minutesToHours(minutes).replace('.', decimalMark()) : '0';
}
