import { type DecimalMark, parseNumber, toLatinDigits } from '#values/numbers';
import { hours } from '#values/time/hours';
import { varcheck } from '#values/varcheck';
import { getSetting } from '../codes';

/** Returns the character between the whole number and its decimals, according to the office's setting. */
export const decimalMark = (): DecimalMark =>
  varcheck.match(getSetting('decimalseparator').value, 'COMMA') ? ',' : '.';

/** Replaces the digits and the decimal mark of Arabic keyboards with those that the app reads. */
export const normalizeTypedNumber = (typedText: string): string => toLatinDigits(typedText).replace('٫', decimalMark());

/**
 * Converts a number that the user has typed to the form in which it is stored, with a decimal point. Returns undefined
 * for a text that isn't a number.
 */
export const parseUserNumber = (typedText: string): string | undefined =>
  parseNumber(normalizeTypedNumber(typedText), decimalMark());

/**
 * Formats stored hours for the user, with minutes instead of decimals: 1.5 becomes "1.30". If the office has entered a
 * text in place of a number, it stays as it is.
 */
export function formatHours(storedHours: string): string {
  if (storedHours && !varcheck.isNum(storedHours)) return storedHours;
  const minutes = Math.round(Number(storedHours) * 60);
  return minutes ? hours.minutesToHours(minutes).replace('.', decimalMark()) : '0';
}
