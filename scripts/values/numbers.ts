export type DecimalMark = '.' | ',';

/** Replaces the digits of Arabic and Persian keyboards with "0" to "9". */
export const toLatinDigits = (text: string): string =>
  text.replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 15));

/** Matches a number such as "1,234", in which the mark may separate thousands or decimals. */
const AMBIGUOUS_NUMBER = /^-?[1-9]\d{0,2}[.,]\d{3}$/;
/** Matches a whole number such as "1234" or "1,234,567". It may also be empty, as before the mark in ".5". */
const WHOLE_NUMBER = /^-?(?:\d*|[1-9]\d{0,2}([.,])\d{3}(?:\1\d{3})*)$/;

/**
 * Returns the index of the decimal mark in a typed number, or the length of the text if there is none. In "1,234.50"
 * the last mark separates the decimals, because it differs from the others. A single mark is ambiguous in numbers such
 * as "1,234". Then the decimal mark of the user's settings (`userDecimalMark`) decides.
 */
function findDecimalMark(text: string, userDecimalMark: DecimalMark): number {
  const marks: string[] = text.match(/[.,]/g) ?? [];
  const lastMark = marks.at(-1);
  if (!lastMark) return text.length;
  const isSingleMark = marks.length === 1;
  const differsFromOthers = marks.indexOf(lastMark) === marks.length - 1;
  const isDecimalMark = isSingleMark ? lastMark === userDecimalMark || !AMBIGUOUS_NUMBER.test(text) : differsFromOthers;
  return isDecimalMark ? text.lastIndexOf(lastMark) : text.length;
}

/** "1,234.50" and "1.234,50" both become "1234.50". Returns undefined if the text isn't a number. */
export function parseNumber(typedText: string, userDecimalMark: DecimalMark): string | undefined {
  const text = typedText.trim();
  const markIndex = findDecimalMark(text, userDecimalMark);
  const wholeNumber = text.slice(0, markIndex);
  const decimals = text.slice(markIndex + 1);
  if (!/\d/.test(text) || !WHOLE_NUMBER.test(wholeNumber) || /\D/.test(decimals)) return undefined;
  const digits = wholeNumber.replace(/[.,]/g, '');
  // ".5" becomes "0.5", and "-.5" becomes "-0.5".
  const wholeDigits = /\d/.test(digits) ? digits : `${digits}0`;
  return wholeDigits + (decimals && `.${decimals}`);
}

/** The server may have written 2 as "2.00". "2.50" stays as it is. */
export const removeZeroDecimals = (number: string): string => number.replace(/\.0+$/, '');
