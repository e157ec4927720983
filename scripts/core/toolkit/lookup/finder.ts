import { sought } from '#values/text/sought';
import { rowAt } from './alphabet';
import { cell, type Entries, isHighlighted, searchColumns } from './entries';
import { described, textsOf } from './wording';

/** Searches one list. A row is worded when a search first reaches it: a screenful of 20,000 codes costs a screenful. */
export function finder(entries: Entries, rows: readonly object[]) {
  const columns = searchColumns(entries);
  const texts: string[] = [];
  const wordsOf = (row: object) =>
    `${textsOf(entries, row).line}\n${columns.map((column) => cell(row, column)).join('\n')}`;
  const textAt = (place: number, row: object): string => {
    texts[place] ??= sought(wordsOf(row));
    return texts[place];
  };

  return {
    /** The first rows that hold the text, whatever its case. */
    find(text: string, most: number): object[] {
      const wanted = sought(text.trim());
      if (!wanted) return rows.slice(0, most);
      const found: object[] = [];
      for (let place = 0; place < rows.length && found.length < most; place++) {
        const row = rows[place] as object;
        if (textAt(place, row).includes(wanted)) found.push(row);
      }
      return found;
    },

    /** Rows that were put on top are not part of the alphabet. */
    rowAt(letter: string): object | undefined {
      if (letter === '#') return rows[0];
      const named = rows.filter((row) => row !== entries.first && !isHighlighted(row));
      return rowAt(letter, named, (row) => described(entries, row, 'cdesc'));
    },
  };
}
