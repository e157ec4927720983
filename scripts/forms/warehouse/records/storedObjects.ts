import { database, type SaveRow } from '#database/database';
import type { ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { groupBy } from '#values/lists';
import { lineColumnByWarehouseColumn } from './objectColumns';

type ReceivedRow = SaveRow<'Code'>;

const keyOf = ({ ctype, ccode }: ReceivedRow): string => `${ctype}/${String(ccode).toUpperCase()}`;

function createUpdatesIfChanged(storedRow: ReferenceData, { tableID: _, ...receivedRow }: ReceivedRow): ReceivedRow[] {
  const changedValues = Object.entries(receivedRow).filter(
    ([column, value]) => column in storedRow && storedRow[column as keyof ReferenceData] !== value,
  );
  // The stored row was found regardless of case. "abc" and "ABC" are different rows, so "abc" isn't updated by "ABC".
  const hasSameCode = storedRow.ccode === receivedRow.ccode;
  return hasSameCode && changedValues.length
    ? [{ ...Object.fromEntries(changedValues), tableID: storedRow.tableID }]
    : [];
}

/**
 * Only updates rows that are already on this device. Returns them in the order in which they were received, without
 * duplicates.
 */
export async function updateStoredCopies(receivedRows: readonly ReceivedRow[] = []): Promise<ReferenceData[]> {
  const upperCaseCodes = receivedRows.flatMap(({ ccode }) => (ccode ? String(ccode).toUpperCase() : []));
  if (!upperCaseCodes.length) return [];
  const storedRows = await code.get([{ name: 'upper(ccode)', op: 'in', val: upperCaseCodes }], 'tableID');
  const copiesByKey = groupBy(storedRows, keyOf);
  const copies = receivedRows.flatMap((receivedRow) => {
    const copiesOfCode = copiesByKey.get(keyOf(receivedRow)) ?? [];
    return copiesOfCode.map((copy) => ({ copy, changes: createUpdatesIfChanged(copy, receivedRow) }));
  });
  const changedRows = copies.flatMap(({ changes }) => changes);
  // `bypass`: don't log the changes, because the server has them already.
  if (changedRows.length) await code.save(changedRows, { bypass: true });
  const updatedCopies = new Map(
    copies.map(({ copy, changes }) => [copy.tableID, Object.assign({}, copy, ...changes) as ReferenceData]),
  );
  return [...updatedCopies.values()];
}

export const LOCATION_COLUMNS = ['clocation', 'clocdate', 'clocdateISO', 'cloctime'];
export const PACKING_COLUMNS = ['cpackapply', 'cpacktype'];

/** Returns the unsent columns of each item, by its row ID. In the change log, `sdata` has the changed columns. */
async function readPendingColumns(): Promise<Map<number, string[]>> {
  const query = `SELECT CAST(sid AS INTEGER) AS id, group_concat(sdata) AS list FROM Sync
    WHERE stable = 'Remcost' AND sstatus = 'M' GROUP BY sid`;
  const rows = await database.qp<{ id: number; list: string }>({ query });
  return new Map(rows.map(({ id, list }) => [id, list.split(',')]));
}

/**
 * The server has changed the same `columns` in the items of jobs, but hasn't sent these items. Therefore they are
 * updated here, except for values that the user has edited and that aren't sent yet.
 */
export async function storeChangesInWarehouseAndJobs(
  receivedObjects: readonly ReceivedRow[] = [],
  columns: readonly string[],
): Promise<void> {
  await updateStoredCopies(receivedObjects);
  const objectsByCode = new Map(
    receivedObjects.flatMap((row) => (row.ctype === 'Object' ? [[String(row.ccode), row]] : [])),
  );
  const itemsOfJobs = await remcost.get([
    { name: 'rctype', op: 'eq', val: 'Object' },
    { name: 'inid', op: 'in', val: [...objectsByCode.keys()] },
  ]);
  const pendingColumnsById = await readPendingColumns();
  const changedItems = itemsOfJobs.flatMap(({ tableID, inid: objectCode }) => {
    const pendingColumns = pendingColumnsById.get(tableID) ?? [];
    const changedValues = Object.entries(objectsByCode.get(objectCode) ?? {}).flatMap(([column, value]) => {
      const itemColumn = columns.includes(column) && lineColumnByWarehouseColumn.get(column);
      return itemColumn && !pendingColumns.includes(itemColumn) ? [[itemColumn, value]] : [];
    });
    return changedValues.length ? { tableID, ...Object.fromEntries(changedValues) } : [];
  });
  await remcost.save(changedItems, { bypass: true });
}

/** Leaves out objects that no longer exist. */
export const readObjects = async (ids: readonly number[]): Promise<ReferenceData[]> =>
  (await code.getByTids(ids)).filter((row) => row !== undefined);
