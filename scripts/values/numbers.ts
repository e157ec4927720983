export type DecimalMark = '.' | ',';

/** Replaces the digits of Arabic and Persian keyboards with "0" to "9". */
export const toLatinDigits = (text: string): string =>
  text.replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 15));

/** Matches a number such as "1,234", in which the mark may separate thousands or decimals. */
const AMBIGUOUS_NUMBER = /^-?[1-9]\d{0,2}[.,]\d{3}$/;
/** Matches a whole number such as "1234" or "1,234,567". It may also be empty, as before the mark in ".5". */
const WHOLE_NUMBER = /^-?(?:\d*|[1-9]\d{0,2}([.,])\d{3}(?:\1\d{3})*)$/;

/**
 * Returns the index of the mark before the decimals, or the length of the text if there are none. In "1,234.50" this is
 * the last mark, because it differs from the others. A single mark usually is a decimal mark. Only in a number such as
 * "1,234" this depends on the user's own mark.
 */
function findDecimalMark(text: string, userMark: DecimalMark): number {
  const marks: string[] = text.match(/[.,]/g) ?? [];
  const lastMark = marks.at(-1);
  const isDecimalMark =
    marks.length === 1
      ? lastMark === userMark || !AMBIGUOUS_NUMBER.test(text)
      : marks.indexOf(lastMark ?? '') === marks.length - 1;
  return lastMark && isDecimalMark ? text.lastIndexOf(lastMark) : text.length;
}

/**
 * Converts a typed number to the form in which it is stored, with a decimal point and no other mark. "1,234.50" and
 * "1.234,50" both become "1234.50". Returns undefined for a text that isn't a number.
 */
export function parseNumber(typedText: string, userMark: DecimalMark): string | undefined {
  const text = typedText.trim();
  const markIndex = findDecimalMark(text, userMark);
  const wholeNumber = text.slice(0, markIndex);
  const decimals = text.slice(markIndex + 1);
  if (!/\d/.test(text) || !WHOLE_NUMBER.test(wholeNumber) || /\D/.test(decimals)) return undefined;
  const digits = wholeNumber.replace(/[.,]/g, '');
  return (/\d/.test(digits) ? digits : `${digits}0`) + (decimals && `.${decimals}`);
}
