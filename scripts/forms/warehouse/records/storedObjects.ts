import { database, type SaveRow } from '#database/database';
import type { Code } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { groupBy } from '#values/lists';
import { lineColumnByWarehouseColumn } from './objectColumns';

type ReceivedCode = SaveRow<'Code'>;

const keyOf = ({ ctype, ccode }: ReceivedCode): string => `${ctype}/${String(ccode).toUpperCase()}`;

/**
 * Returns the row that updates a stored code to the received one, in a list. The list is empty if nothing has changed.
 */
function findChanges(storedCode: Code, { tableID: _, ...receivedCode }: ReceivedCode): ReceivedCode[] {
  const changedValues = Object.entries(receivedCode).filter(
    ([column, value]) => column in storedCode && storedCode[column as keyof Code] !== value,
  );
  return storedCode.ccode === receivedCode.ccode && changedValues.length
    ? [{ ...Object.fromEntries(changedValues), tableID: storedCode.tableID }]
    : [];
}

/**
 * Updates the copies of received codes on this device. Returns the updated copies in the order in which the codes were
 * received, without duplicates.
 */
export async function updateStoredCopies(receivedCodes: readonly ReceivedCode[] = []): Promise<Code[]> {
  const val = receivedCodes.flatMap(({ ccode }) => (ccode ? String(ccode).toUpperCase() : []));
  if (!val.length) return [];
  const storedRows = await code.get([{ name: 'upper(ccode)', op: 'in', val }], 'tableID');
  const copiesByKey = groupBy(storedRows, keyOf);
  const copies = receivedCodes.flatMap((receivedCode) =>
    (copiesByKey.get(keyOf(receivedCode)) ?? []).map((copy) => ({ copy, changes: findChanges(copy, receivedCode) })),
  );
  const changedRows = copies.flatMap(({ changes }) => changes);
  if (changedRows.length) await code.save(changedRows, { bypass: true });
  const updatedCopies = new Map(
    copies.map(({ copy, changes }) => [copy.tableID, Object.assign({}, copy, ...changes) as Code]),
  );
  return [...updatedCopies.values()];
}

export const LOCATION_COLUMNS = ['clocation', 'clocdate', 'clocdateISO', 'cloctime'];
export const PACKING_COLUMNS = ['cpackapply', 'cpacktype'];

/** Returns the columns with pending changes in the lines of all jobs, by the row id of the line. */
async function readPendingColumns(): Promise<Map<number, string[]>> {
  const query = `SELECT CAST(sid AS INTEGER) AS id, group_concat(sdata) AS list FROM Sync
    WHERE stable = 'Remcost' AND sstatus = 'M' GROUP BY sid`;
  const rows = await database.qp<{ id: number; list: string }>({ query });
  return new Map(rows.map(({ id, list }) => [id, list.split(',')]));
}

/**
 * Stores what the office has changed after a request of the warehouse, for example the new location of some objects.
 * The office has also changed these `columns` in the lines of the jobs, but hasn't sent the lines. Therefore they are
 * changed here, too, except for values that the user has edited and that aren't sent yet.
 */
export async function storeChangedColumns(
  receivedCodes: readonly ReceivedCode[] = [],
  columns: readonly string[],
): Promise<void> {
  await updateStoredCopies(receivedCodes);
  const objects = new Map(receivedCodes.flatMap((row) => (row.ctype === 'Object' ? [[String(row.ccode), row]] : [])));
  const lines = await remcost.get([
    { name: 'rctype', op: 'eq', val: 'Object' },
    { name: 'inid', op: 'in', val: [...objects.keys()] },
  ]);
  const pendingColumns = await readPendingColumns();
  const changedLines = lines.flatMap((line) => {
    const objectValues = Object.entries(objects.get(line.inid) ?? {});
    const lineValues = objectValues.flatMap(([column, value]) => {
      const lineColumn = columns.includes(column) && lineColumnByWarehouseColumn.get(column);
      return lineColumn && !pendingColumns.get(line.tableID)?.includes(lineColumn) ? [[lineColumn, value]] : [];
    });
    return lineValues.length ? { tableID: line.tableID, ...Object.fromEntries(lineValues) } : [];
  });
  await remcost.save(changedLines, { bypass: true });
}

/** Reads objects of the warehouse by their row ids. Objects that no longer exist are left out. */
export const readObjects = async (ids: readonly number[]): Promise<Code[]> =>
  (await code.getByTids(ids)).filter((row) => row !== undefined);
