import { getText, translate, translateOfficeText } from '#session/language/translation';
import { type AnyLookupOptions, columnText, visibleColumns } from './entries';

/**
 * Returns the text in a column of a lookup's row. Translates the description of reference data into the user's language
 * and into the company's own words.
 */
export function translateColumn(options: AnyLookupOptions, row: object, column?: string): string {
  const text = columnText(row, column);
  const isCodeDescription = column === 'cdesc' && !options.rows;
  return isCodeDescription && options.translate !== false ? translateOfficeText(text) : text;
}

/** Translates the main text of a row, unless the lookup shows texts as the office has written them. */
function translateMainText(options: AnyLookupOptions, text: string): string {
  if (options.translate !== false) return translateOfficeText(text);
  return options.getText ? getText(text) : text;
}

/** Returns the texts that a row of the lookup shows: a short text, the main text, and a text below it. */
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
