export type DecimalMark = '.' | ',';

/** Arabic and Persian keyboards type digits of their own. */
export const toLatinDigits = (text: string): string =>
  text.replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 15));

const GROUPED = /^-?[1-9]\d{0,2}[.,]\d{3}$/;
const WHOLE = /^-?(?:\d*|[1-9]\d{0,2}([.,])\d{3}(?:\1\d{3})*)$/;

/** Of two different marks the last one parts the decimals; a mark that stands alone goes by the device's own notation. */
function decimalsAt(text: string, mark: DecimalMark): number {
  const marks: string[] = text.match(/[.,]/g) ?? [];
  const last = marks.at(-1);
  const partsDecimals =
    marks.length === 1 ? last === mark || !GROUPED.test(text) : marks.indexOf(last ?? '') === marks.length - 1;
  return last && partsDecimals ? text.lastIndexOf(last) : text.length;
}

/** A number as people write it, with a point and no other mark: "1,234.50" and "1.234,50" are 1234.50. Nothing for what is none. */
export function parseNumber(typed: string, mark: DecimalMark): string | undefined {
  const text = typed.trim();
  const at = decimalsAt(text, mark);
  const [whole, decimals] = [text.slice(0, at), text.slice(at + 1)];
  if (!/\d/.test(text) || !WHOLE.test(whole) || /\D/.test(decimals)) return undefined;
  const digits = whole.replace(/[.,]/g, '');
  return (/\d/.test(digits) ? digits : `${digits}0`) + (decimals && `.${decimals}`);
}
