import { code } from '#records/codes/code';
import { getBufferList } from '#session/codes';
import { type AnyLookupOptions, columnText, isContainer, searchColumns, storedKind } from './entries';
import { translateColumn } from './wording';

const compare = (a: string | number, b: string | number): number => {
  if (a < b) return -1;
  return a > b ? 1 : 0;
};

/** Returns the rows sorted by a column: `csort` by its number, any other by its translated text. */
function sortByColumn(options: AnyLookupOptions, rows: readonly object[], column: string): object[] {
  const keyOf = (row: object) =>
    column === 'csort' ? Number(columnText(row, column)) || 0 : translateColumn(options, row, column).toLowerCase();
  return rows
    .map((row) => ({ row, key: keyOf(row) }))
    .sort((a, b) => compare(a.key, b.key))
    .map(({ row }) => row);
}

/**
 * Whether the rows of a lookup have to be sorted, for example for the alphabet beside the list (`useAlpha`). A list
 * with several kinds of reference data, such as "Access,Building", is also sorted. Otherwise, all rows of one kind
 * would come before those of the next.
 */
const needsSorting = ({ useAlpha, sort, kind = '' }: AnyLookupOptions): boolean =>
  !!(useAlpha || sort || kind.includes(','));

/**
 * Sorts the reference data of a lookup as its options say. Without such an option, the rows stay in the order of the
 * server. Rows that the caller has passed in (`options.rows`) are never sorted.
 */
export function sortRows(options: AnyLookupOptions, rows: readonly object[]): readonly object[] {
  if (options.rows || !needsSorting(options)) return rows;
  const { kind, sort = '' } = options;
  // Packing materials with the same sort number are in alphabetical order.
  const sortsByNameFirst = kind === 'Packing' && !!sort;
  const rowsToSort = sortsByNameFirst ? sortByColumn(options, rows, 'cdesc') : rows;
  return sortByColumn(options, rowsToSort, sort || 'cdesc');
}

/**
 * Whether the rows of a lookup have to be read from the database, because the reference data in memory only has some of
 * the columns. `codeInMemory` is any row in memory. If the caller has a template for the rows, it may need any column.
 */
function needsDatabase(options: AnyLookupOptions, codeInMemory?: object): boolean {
  if (!codeInMemory) return false;
  const columns = [...searchColumns(options), options.sort, options.result];
  return !!options.template || columns.some((column) => column && !(column in codeInMemory));
}

/** Returns the reference data for a lookup, such as all vehicles, without sorting. */
export async function readLookupCodes(options: AnyLookupOptions): Promise<readonly object[]> {
  const kinds = storedKind(options.kind);
  const codesInMemory = ([] as object[]).concat(...kinds.split(',').map((kind) => getBufferList(kind.trim())));
  const codes = needsDatabase(options, codesInMemory[0]) ? await code.getByType(kinds) : codesInMemory;
  return options.kind === 'Container' ? codes.filter(isContainer) : codes;
}

/**
 * Returns the rows that a lookup lists when it opens: those of the caller (`rows`), or otherwise reference data. Leaves
 * out rows that are only meant for another branch (`branchFilter`). If the rows can't be read, the list is empty, and
 * the user can refresh it.
 */
export async function readLookupRows(options: AnyLookupOptions): Promise<readonly object[]> {
  const { rows: rowsOfCaller } = options;
  if (rowsOfCaller) {
    const [firstRow] = rowsOfCaller;
    const hasBranches = firstRow && 'cbranch' in firstRow;
    return hasBranches ? code.branchFilter<object>(rowsOfCaller) : rowsOfCaller;
  }
  try {
    return sortRows(options, code.branchFilter(await readLookupCodes(options)));
  } catch (error) {
    code.err(error);
    return [];
  }
}

/**
 * Returns the rows that the user has chosen, with all columns. The listed reference data may only have some columns, or
 * changed texts, so these rows are read again from the database. Other rows stay as they are.
 */
export async function readFullRows(options: AnyLookupOptions, chosenRows: readonly object[]): Promise<object[]> {
  // Only reference data has a type (`ctype`). Rows of other tables aren't read again, nor are rows with `isAlternate`,
  // which the caller wants as they were listed.
  const storedIdOf = (row: object) => {
    const isReferenceData = !options.isAlternate && columnText(row, 'ctype') !== '';
    return isReferenceData ? Number(columnText(row, 'tableID')) : 0;
  };
  const ids = chosenRows.map(storedIdOf).filter((id) => id > 0);
  const storedRows = ids.length ? await code.getByTids(ids) : [];
  return chosenRows.map((row) => {
    const storedRow = storedRows.find((candidate) => candidate?.tableID === storedIdOf(row));
    return storedRow ? { ...row, ...storedRow } : row;
  });
}
