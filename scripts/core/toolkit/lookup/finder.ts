import { toSearchText } from '#values/text/searchText';
import { findRowByLetter } from './alphabet';
import { type AnyLookupEntries, columnText, isHighlighted, searchColumns } from './entries';
import { rowTexts, translateColumn } from './wording';

/** Searches one list. A row is worded when a search first reaches it: a screenful of 20,000 codes costs a screenful. */
export function createRowFinder(entries: AnyLookupEntries, rows: readonly object[]) {
  const columns = searchColumns(entries);
  const texts: string[] = [];
  const wordsOf = (row: object) =>
    `${rowTexts(entries, row).line}\n${columns.map((column) => columnText(row, column)).join('\n')}`;
  const textAt = (place: number, row: object): string => {
    texts[place] ??= toSearchText(wordsOf(row));
    return texts[place];
  };

  return {
    /** The first rows that hold the text, whatever its case. */
    find(text: string, most: number): object[] {
      const wanted = toSearchText(text.trim());
      if (!wanted) return rows.slice(0, most);
      const found: object[] = [];
      for (let place = 0; place < rows.length && found.length < most; place++) {
        const row = rows[place] as object;
        if (textAt(place, row).includes(wanted)) found.push(row);
      }
      return found;
    },

    /** Rows that were put on top are not part of the alphabet. */
    findByLetter(letter: string): object | undefined {
      if (letter === '#') return rows[0];
      const named = rows.filter((row) => row !== entries.first && !isHighlighted(row));
      return findRowByLetter(letter, named, (row) => translateColumn(entries, row, 'cdesc'));
    },
  };
}
