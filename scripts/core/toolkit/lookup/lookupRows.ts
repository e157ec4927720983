import { code } from '#records/codes/code';
import { getBufferList } from '#session/codes';
import { type AnyLookupEntries, columnText, isContainer, searchColumns, storedKind } from './entries';
import { translateColumn } from './wording';

const compare = (a: string | number, b: string | number): number => (a < b ? -1 : a > b ? 1 : 0);

function sortedBy(entries: AnyLookupEntries, rows: readonly object[], column: string): object[] {
  const keyOf = (row: object) =>
    column === 'csort' ? Number(columnText(row, column)) || 0 : translateColumn(entries, row, column).toLowerCase();
  return rows
    .map((row) => ({ row, key: keyOf(row) }))
    .sort((a, b) => compare(a.key, b.key))
    .map(({ row }) => row);
}

const isOrdered = ({ useAlpha, sort, kind = '' }: AnyLookupEntries): boolean =>
  !!(useAlpha || sort || kind.includes(','));

/** Codes in the order that the lookup asks for; without one, as they came. */
export function sortRows(entries: AnyLookupEntries, rows: readonly object[]): readonly object[] {
  if (entries.rows || !isOrdered(entries)) return rows;
  const { kind, sort = '' } = entries;
  return sortedBy(entries, kind === 'Packing' && sort ? sortedBy(entries, rows, 'cdesc') : rows, sort || 'cdesc');
}

/** Memory holds only some columns of each code, and an own template may show any. */
function needsTable(entries: AnyLookupEntries, sample?: object): boolean {
  const columns = [...searchColumns(entries), entries.sort, entries.result];
  return !!sample && (!!entries.template || columns.some((column) => column && !(column in sample)));
}

/** All codes of the lookup's kinds. */
export async function readLookupCodes(entries: AnyLookupEntries): Promise<readonly object[]> {
  const kind = storedKind(entries.kind);
  const known = ([] as object[]).concat(...kind.split(',').map((one) => getBufferList(one.trim())));
  const rows = needsTable(entries, known[0]) ? await code.getByType(kind) : known;
  return entries.kind === 'Container' ? rows.filter(isContainer) : rows;
}

/** What a lookup opens with. Codes that can't be read leave it empty: it can still be refreshed. */
export async function readLookupRows(entries: AnyLookupEntries): Promise<readonly object[]> {
  const { rows } = entries;
  if (rows) return rows[0] && 'cbranch' in rows[0] ? code.branchFilter<object>(rows) : rows;
  try {
    return sortRows(entries, code.branchFilter(await readLookupCodes(entries)));
  } catch (error) {
    code.err(error);
    return [];
  }
}

/** A listed code holds only some columns, and perhaps changed ones: the caller gets what is stored. */
export async function readFullRows(entries: AnyLookupEntries, rows: readonly object[]): Promise<object[]> {
  const idOf = (row: object) =>
    !entries.isAlternate && columnText(row, 'ctype') ? Number(columnText(row, 'tableID')) : 0;
  const ids = rows.map(idOf).filter((id) => id > 0);
  const stored = ids.length ? await code.getByTids(ids) : [];
  return rows.map((row) => {
    const found = stored.find((one) => one?.tableID === idOf(row));
    return found ? { ...row, ...found } : row;
  });
}
