import { getText, inWords, translate } from '#session/language/translation';
import { cell, type Entries, shownColumns } from './entries';

/** A column as the lookup hands it on: a code's description is in the user's words. The row itself is never changed. */
export function described(entries: Entries, row: object, column?: string): string {
  const text = cell(row, column);
  return column === 'cdesc' && entries.translate !== false && !entries.rows ? inWords(text) : text;
}

/** What a row shows. */
export function textsOf(entries: Entries, row: object): { short: string; line: string; subline: string } {
  const { short, line, altline, subline } = shownColumns(entries);
  const main = cell(row, line) || cell(row, altline);
  const small = cell(row, subline);
  const isTranslated = entries.translate !== false;
  return {
    short: described(entries, row, short),
    line: isTranslated ? inWords(main) : entries.getText ? getText(main) : main,
    subline: isTranslated ? translate(small) : small,
  };
}
