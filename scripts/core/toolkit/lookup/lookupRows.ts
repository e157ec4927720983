import { code } from '#records/codes/code';
import { getBufferList } from '#session/codes';
import { type AnyLookupOptions, columnText, isContainer, searchColumns, storedKind } from './entries';
import { translateColumn } from './wording';

const compare = (a: string | number, b: string | number): number => {
  if (a < b) return -1;
  return a > b ? 1 : 0;
};

function sortByColumn(options: AnyLookupOptions, rows: readonly object[], column: string): object[] {
  const keyOf = (row: object) =>
    column === 'csort' ? Number(columnText(row, column)) || 0 : translateColumn(options, row, column).toLowerCase();
  return rows
    .map((row) => ({ row, key: keyOf(row) }))
    .sort((a, b) => compare(a.key, b.key))
    .map(({ row }) => row);
}

/**
 * Several kinds of reference data are sorted together. Otherwise, all rows of one kind would come before the next kind.
 */
const needsSorting = ({ useAlpha, sort, kind = '' }: AnyLookupOptions): boolean =>
  !!(useAlpha || sort || kind.includes(','));

/** By default, the rows stay in the order of the server. */
export function sortRows(options: AnyLookupOptions, rows: readonly object[]): readonly object[] {
  if (options.rows || !needsSorting(options)) return rows;
  const { kind, sort = '' } = options;
  // Packing materials with the same sort number are in alphabetical order.
  const sortsByNameFirst = kind === 'Packing' && !!sort;
  const rowsToSort = sortsByNameFirst ? sortByColumn(options, rows, 'cdesc') : rows;
  return sortByColumn(options, rowsToSort, sort || 'cdesc');
}

/** The reference data in memory only has some of the columns. A template may need any column. */
function needsDatabase(options: AnyLookupOptions, codeInMemory?: object): boolean {
  if (!codeInMemory) return false;
  const columns = [...searchColumns(options), options.sort, options.result];
  return !!options.template || columns.some((column) => column && !(column in codeInMemory));
}

export async function readLookupCodes(options: AnyLookupOptions): Promise<readonly object[]> {
  const kinds = storedKind(options.kind);
  const codesInMemory = ([] as object[]).concat(...kinds.split(',').map((kind) => getBufferList(kind.trim())));
  const codes = needsDatabase(options, codesInMemory[0]) ? await code.getByType(kinds) : codesInMemory;
  return options.kind === 'Container' ? codes.filter(isContainer) : codes;
}

/** If the rows can't be read, the list is empty, and the user can refresh it. */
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

/** The listed reference data may only have some columns, or changed texts, so it is read again. */
export async function readFullRows(options: AnyLookupOptions, chosenRows: readonly object[]): Promise<object[]> {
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
