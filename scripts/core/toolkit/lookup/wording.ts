import { getText, translate, translateOfficeText } from '#session/language/translation';
import { type AnyLookupEntries, columnText, visibleColumns } from './entries';

/**
 * Returns the text in a column of a lookup's row. Translates the description of reference data into the user's language
 * and into the company's own words.
 */
export function translateColumn(entries: AnyLookupEntries, row: object, column?: string): string {
  const text = columnText(row, column);
  const isCodeDescription = column === 'cdesc' && !entries.rows;
  return isCodeDescription && entries.translate !== false ? translateOfficeText(text) : text;
}

/** Translates the main text of a row, unless the lookup shows texts as the office has written them. */
function translateMainText(entries: AnyLookupEntries, text: string): string {
  if (entries.translate !== false) return translateOfficeText(text);
  return entries.getText ? getText(text) : text;
}

/** Returns the texts that a row of the lookup shows: a short text, the main text, and a text below it. */
export function rowTexts(entries: AnyLookupEntries, row: object): { short: string; line: string; subline: string } {
  const { short, line, altline, subline } = visibleColumns(entries);
  const mainText = columnText(row, line) || columnText(row, altline);
  const sublineText = columnText(row, subline);
  return {
    short: translateColumn(entries, row, short),
    line: translateMainText(entries, mainText),
    subline: entries.translate !== false ? translate(sublineText) : sublineText,
  };
}
