import { toSearchText } from '#values/text/searchText';
import { findRowByLetter } from './alphabet';
import { type AnyLookupOptions, columnText, isHighlighted, searchColumns } from './entries';
import { rowTexts, translateColumn } from './wording';

/**
 * The list may have 20,000 rows. So the searchable text of a row is only created when a search reaches this row.
 * Usually, the first rows are enough to fill the screen.
 */
export function createRowFinder(options: AnyLookupOptions, rows: readonly object[]) {
  const columns = searchColumns(options);
  const searchTexts: string[] = [];
  const createSearchText = (row: object) => {
    const columnTexts = columns.map((column) => columnText(row, column));
    return toSearchText(`${rowTexts(options, row).line}\n${columnTexts.join('\n')}`);
  };
  const getSearchText = (index: number, row: object): string => {
    searchTexts[index] ??= createSearchText(row);
    return searchTexts[index];
  };

  return {
    find(text: string, maximum: number): object[] {
      const searchText = toSearchText(text.trim());
      if (!searchText) return rows.slice(0, maximum);
      const foundRows: object[] = [];
      for (let index = 0; index < rows.length && foundRows.length < maximum; index++) {
        const row = rows[index] as object;
        if (getSearchText(index, row).includes(searchText)) foundRows.push(row);
      }
      return foundRows;
    },

    /** Ignores the rows that were put at the top of the list, because they aren't in alphabetical order. */
    findByLetter(letter: string): object | undefined {
      if (letter === '#') return rows[0];
      const sortedRows = rows.filter((row) => row !== options.first && !isHighlighted(row));
      return findRowByLetter(letter, sortedRows, (row) => translateColumn(options, row, 'cdesc'));
    },
  };
}
