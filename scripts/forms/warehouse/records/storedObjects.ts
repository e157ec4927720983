import { database, type SaveRow } from '#database/database';
import type { ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { groupBy } from '#values/lists';
import { lineColumnByWarehouseColumn } from './objectColumns';

type ReceivedCode = SaveRow<'Code'>;

const keyOf = ({ ctype, ccode }: ReceivedCode): string => `${ctype}/${String(ccode).toUpperCase()}`;

/**
 * Compares a stored row of the reference data with the received one. Returns a list with the row that updates the
 * stored one. The list is empty if nothing has changed.
 */
function createUpdatesIfChanged(
  storedCode: ReferenceData,
  { tableID: _, ...receivedCode }: ReceivedCode,
): ReceivedCode[] {
  const changedValues = Object.entries(receivedCode).filter(
    ([column, value]) => column in storedCode && storedCode[column as keyof ReferenceData] !== value,
  );
  // A copy whose code differs in upper and lower case isn't updated.
  const hasSameCode = storedCode.ccode === receivedCode.ccode;
  return hasSameCode && changedValues.length
    ? [{ ...Object.fromEntries(changedValues), tableID: storedCode.tableID }]
    : [];
}

/**
 * Updates the local copies of warehouse objects and locations that the server has just sent. Returns the updated copies
 * in the order in which they were received, without duplicates.
 */
export async function updateStoredCopies(receivedCodes: readonly ReceivedCode[] = []): Promise<ReferenceData[]> {
  const upperCaseCodes = receivedCodes.flatMap(({ ccode }) => (ccode ? String(ccode).toUpperCase() : []));
  if (!upperCaseCodes.length) return [];
  const storedRows = await code.get([{ name: 'upper(ccode)', op: 'in', val: upperCaseCodes }], 'tableID');
  const copiesByKey = groupBy(storedRows, keyOf);
  const copies = receivedCodes.flatMap((receivedCode) => {
    const copiesOfCode = copiesByKey.get(keyOf(receivedCode)) ?? [];
    return copiesOfCode.map((copy) => ({ copy, changes: createUpdatesIfChanged(copy, receivedCode) }));
  });
  const changedRows = copies.flatMap(({ changes }) => changes);
  // Don't log the changes, because the server has them already.
  if (changedRows.length) await code.save(changedRows, { bypass: true });
  const updatedCopies = new Map(
    copies.map(({ copy, changes }) => [copy.tableID, Object.assign({}, copy, ...changes) as ReferenceData]),
  );
  return [...updatedCopies.values()];
}

export const LOCATION_COLUMNS = ['clocation', 'clocdate', 'clocdateISO', 'cloctime'];
export const PACKING_COLUMNS = ['cpackapply', 'cpacktype'];

/**
 * Returns the columns of job items that have pending changes, by the row ID of the item. An entry of the change log
 * (`Sync`) has the row ID in `sid`, and the changed columns in `sdata`.
 */
async function readPendingColumns(): Promise<Map<number, string[]>> {
  const query = `SELECT CAST(sid AS INTEGER) AS id, group_concat(sdata) AS list FROM Sync
    WHERE stable = 'Remcost' AND sstatus = 'M' GROUP BY sid`;
  const rows = await database.qp<{ id: number; list: string }>({ query });
  return new Map(rows.map(({ id, list }) => [id, list.split(',')]));
}

/**
 * Stores what the server has changed in the warehouse, for example the new location of some works of art. The server
 * has changed the same `columns` in the items of jobs, but hasn't sent these items. Therefore the items are updated
 * here, except for values that the user has edited and that aren't sent yet.
 */
export async function storeChangesInWarehouseAndJobs(
  receivedCodes: readonly ReceivedCode[] = [],
  columns: readonly string[],
): Promise<void> {
  await updateStoredCopies(receivedCodes);
  const objectsByCode = new Map(
    receivedCodes.flatMap((row) => (row.ctype === 'Object' ? [[String(row.ccode), row]] : [])),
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
  // Don't log the changes, because the server has them already.
  await remcost.save(changedItems, { bypass: true });
}

/** Returns objects of the warehouse by their row IDs. Objects that no longer exist are left out. */
export const readObjects = async (ids: readonly number[]): Promise<ReferenceData[]> =>
  (await code.getByTids(ids)).filter((row) => row !== undefined);
