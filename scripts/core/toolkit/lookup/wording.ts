import { getText, translate, translateOfficeText } from '#session/language/translation';
import { type AnyLookupEntries, columnText, visibleColumns } from './entries';

/** A column as the lookup hands it on: a code's description is in the user's words. The row itself is never changed. */
export function translateColumn(entries: AnyLookupEntries, row: object, column?: string): string {
  const text = columnText(row, column);
  return column === 'cdesc' && entries.translate !== false && !entries.rows ? translateOfficeText(text) : text;
}

/** What a row shows. */
export function rowTexts(entries: AnyLookupEntries, row: object): { short: string; line: string; subline: string } {
  const { short, line, altline, subline } = visibleColumns(entries);
  const main = columnText(row, line) || columnText(row, altline);
  const small = columnText(row, subline);
  const isTranslated = entries.translate !== false;
  return {
    short: translateColumn(entries, row, short),
    line: isTranslated ? translateOfficeText(main) : entries.getText ? getText(main) : main,
    subline: isTranslated ? translate(small) : small,
  };
}
