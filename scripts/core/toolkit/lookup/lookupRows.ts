import { code } from '#records/codes/code';
import { getBufferList } from '#session/codes';
import { type AnyLookupEntries, columnText, isContainer, searchColumns, storedKind } from './entries';
import { translateColumn } from './wording';

const compare = (a: string | number, b: string | number): number => {
  if (a < b) return -1;
  return a > b ? 1 : 0;
};

/** Returns the rows sorted by a column: `csort` by its number, any other by its translated text. */
function sortByColumn(entries: AnyLookupEntries, rows: readonly object[], column: string): object[] {
  const keyOf = (row: object) =>
    column === 'csort' ? Number(columnText(row, column)) || 0 : translateColumn(entries, row, column).toLowerCase();
  return rows
    .map((row) => ({ row, key: keyOf(row) }))
    .sort((a, b) => compare(a.key, b.key))
    .map(({ row }) => row);
}

const isSorted = ({ useAlpha, sort, kind = '' }: AnyLookupEntries): boolean =>
  !!(useAlpha || sort || kind.includes(','));

/** Sorts the codes of a lookup as its options say. Without such an option, codes stay in the office's order. */
export function sortRows(entries: AnyLookupEntries, rows: readonly object[]): readonly object[] {
  if (entries.rows || !isSorted(entries)) return rows;
  const { kind, sort = '' } = entries;
  // Packing materials with the same sort number are in alphabetical order.
  const sortsByNameFirst = kind === 'Packing' && !!sort;
  const rowsToSort = sortsByNameFirst ? sortByColumn(entries, rows, 'cdesc') : rows;
  return sortByColumn(entries, rowsToSort, sort || 'cdesc');
}

/**
 * Whether the codes have to be read from the database, because those in memory only have some of the columns.
 * `codeInMemory` is any of these. A template of the caller may show any column.
 */
function needsDatabase(entries: AnyLookupEntries, codeInMemory?: object): boolean {
  if (!codeInMemory) return false;
  const columns = [...searchColumns(entries), entries.sort, entries.result];
  return !!entries.template || columns.some((column) => column && !(column in codeInMemory));
}

/** Returns all codes of the lookup's kinds, without sorting. */
export async function readLookupCodes(entries: AnyLookupEntries): Promise<readonly object[]> {
  const kinds = storedKind(entries.kind);
  const codesInMemory = ([] as object[]).concat(...kinds.split(',').map((kind) => getBufferList(kind.trim())));
  const codes = needsDatabase(entries, codesInMemory[0]) ? await code.getByType(kinds) : codesInMemory;
  return entries.kind === 'Container' ? codes.filter(isContainer) : codes;
}

/**
 * Returns the rows with which a lookup opens. If they can't be read, the list is empty, and the user can refresh it.
 */
export async function readLookupRows(entries: AnyLookupEntries): Promise<readonly object[]> {
  const { rows } = entries;
  if (rows) {
    const hasBranches = rows[0] && 'cbranch' in rows[0];
    return hasBranches ? code.branchFilter<object>(rows) : rows;
  }
  try {
    return sortRows(entries, code.branchFilter(await readLookupCodes(entries)));
  } catch (error) {
    code.err(error);
    return [];
  }
}

/** Returns the chosen codes as they are stored. Those in the list may only have some columns, or changed texts. */
export async function readFullRows(entries: AnyLookupEntries, rows: readonly object[]): Promise<object[]> {
  const storedIdOf = (row: object) => {
    const isCode = !entries.isAlternate && columnText(row, 'ctype');
    return isCode ? Number(columnText(row, 'tableID')) : 0;
  };
  const ids = rows.map(storedIdOf).filter((id) => id > 0);
  const storedCodes = ids.length ? await code.getByTids(ids) : [];
  return rows.map((row) => {
    const storedCode = storedCodes.find((stored) => stored?.tableID === storedIdOf(row));
    return storedCode ? { ...row, ...storedCode } : row;
  });
}
