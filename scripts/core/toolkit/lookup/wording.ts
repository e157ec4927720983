/*
 * Turns the columns of a row into the texts that the user sees, in the company's wording unless
 * `translate` is false. Sorting uses `translateColumn` too, so rows are ordered by the words on
 * display.
 */
import { getText, translate, translateOfficeText } from '#session/language/translation';
import { type AnyLookupOptions, columnText, visibleColumns } from './entries';

export function translateColumn(options: AnyLookupOptions, row: object, column?: string): string {
  const text = columnText(row, column);
  // Descriptions in rows that the caller supplied stay as they are.
  const isCodeDescription = column === 'cdesc' && !options.rows;
  return isCodeDescription && options.translate !== false ? translateOfficeText(text) : text;
}

/**
 * `getText` only has an effect when `translate` is false.
 */
function translateMainText(options: AnyLookupOptions, text: string): string {
  if (options.translate !== false) return translateOfficeText(text);
  return options.getText ? getText(text) : text;
}

export function rowTexts(options: AnyLookupOptions, row: object): { short: string; line: string; subline: string } {
  const { short, line, altline, subline } = visibleColumns(options);
  const mainText = columnText(row, line) || columnText(row, altline);
  const sublineText = columnText(row, subline);
  return {
    short: translateColumn(options, row, short),
    line: translateMainText(options, mainText),
    subline: options.translate !== false ? translate(sublineText) : sublineText,
  };
}
