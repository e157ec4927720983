import { database, type TableName } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { removeTemporaryIds } from '#database/reading/temporaryDiaryIds';
import { type Change, changedRowKeyOf, statusLetters } from '#database/writing/loggedChange';
import { timestampForMerge } from '#database/writing/save';
import { batchesOf } from '#values/lists';
import { recordSentValues } from '../merging/pendingEdits';
import { isBlankOrTemporary } from '../receiving/keys';
import { type SyncRun, throwIfCancelled } from '../run/run';
import { addWorker } from '../wire/addWorker';
import { addItemKey, type FileRow } from './itemPhoto';
import { deleteEditsOfNeverSentRows } from './newRows';

/** All pending changes of a row, combined into one. */
export type RowChange = Pick<Change, 'table' | 'rowId' | 'status' | 'columns' | 'rowSnapshot'>;

function combineChanges(earlier: RowChange | undefined, change: RowChange): RowChange {
  if (change.status !== 'changed' || !earlier) return change;
  // A new row is sent as a whole, including everything that was changed in it since.
  if (earlier.status === 'added') return earlier;
  const isWholeRow = !change.columns.length || !earlier.columns.length;
  return { ...change, columns: isWholeRow ? [] : [...earlier.columns, ...change.columns] };
}

export function combineChangesByRow(changes: readonly Change[]): RowChange[] {
  const changesByRow = new Map<string, RowChange>();
  const oldestFirst = changes.toSorted((a, b) => a.changeId - b.changeId);
  for (const change of oldestFirst) {
    const rowKey = changedRowKeyOf(change);
    changesByRow.set(rowKey, combineChanges(changesByRow.get(rowKey), change));
  }
  return [...changesByRow.values()];
}

type Row = Record<string, unknown>;

/**
 * `keyColumns` may have several columns, such as "cidid,ciinv". `rcinvent` doesn't count, because this device sets it.
 */
export const hasServerKey = (row: Row, keyColumns: string): boolean =>
  keyColumns.split(',').some((column) => column !== 'rcinvent' && !isBlankOrTemporary(row[column]));

/** A row without a server key is sent with all columns, because the server may not have the row. */
function createRowToSend(row: Row, { table, status, columns: changedColumns }: RowChange): Row {
  const { pk: keyColumns, status: statusColumn, partial, ignore: alwaysSentColumns } = syncTables[table]!;
  row[statusColumn] = statusLetters[status];
  const canSendChangedColumns = partial && changedColumns.length && hasServerKey(row, keyColumns);
  if (!canSendChangedColumns) return row;
  const sentColumns = new Set([...changedColumns, ...alwaysSentColumns]);
  return Object.fromEntries(Object.entries(row).filter(([column]) => sentColumns.has(column)));
}

/**
 * Only this device needs the fingerprint of a document (`fimark`) and the calculated price of one piece (`rceach`). A
 * file without its content was never downloaded to this device. The column is left out, so that the server keeps the
 * content.
 */
export function withoutLocalColumns<R extends Row>({ fimark, rceach, ...row }: R): Omit<R, 'fimark' | 'rceach'> {
  const { fidata: fileContent, ...rowWithoutContent } = row;
  return removeTemporaryIds(fileContent === '' ? (rowWithoutContent as typeof row) : row);
}

const createDeletedRow = ({ table, rowId, status, rowSnapshot: keys }: RowChange): Row => ({
  tableID: rowId,
  ...keys,
  [syncTables[table]!.status]: statusLetters[status],
});

/** The server has the items of the inventory in a table of their own. */
export function groupByServerTable(table: string, rows: Row[]): Record<string, Row[]> {
  if (table !== 'Remcost') return { [table]: rows };
  const isInventoryItem = ({ rcinvent }: Row) => rcinvent === 'Y';
  return { Remcost: rows.filter((row) => !isInventoryItem(row)), Inventory: rows.filter(isInventoryItem) };
}

/** The app can react to the user between two batches, and needs little memory. */
const BATCH_SIZE = 500;
const FILE_BATCH_SIZE = 1;

/**
 * The timestamp of a row tells other phones which of their changes this device knew. So it must not be later than the
 * updates that this device has downloaded. The timestamp is later if the row was edited after the download, or if the
 * clock of this device is fast.
 *
 * A merged row keeps its timestamp, which is 2 seconds later than the download (`timestampForMerge`). This timestamp
 * shows other phones that this device has merged the server's version, and has not just overwritten it.
 */
const replaceFutureTimestamps = <R extends object>(run: SyncRun, rows: readonly R[]): R[] =>
  rows.map((row) => {
    const { lastupdated: timestamp = '' } = row as { lastupdated?: string };
    const isTooLate = run.updatesReceivedAt && timestamp > timestampForMerge();
    return isTooLate ? { ...row, lastupdated: run.updatesReceivedAt } : row;
  });

async function readStoredRows(run: SyncRun, table: string, rowIds: readonly string[]) {
  const conditions = [{ name: 'tableID', op: 'in', val: rowIds }] as const;
  const rows = await database.q({ table: table as TableName, conditions, db: run.db });
  return replaceFutureTimestamps(run, rows);
}

async function readRowsToSend(run: SyncRun, table: string, changes: readonly RowChange[]): Promise<Row[]> {
  const deletions = changes.filter(({ status }) => status === 'deleted');
  const otherChanges = changes.filter(({ status }) => status !== 'deleted');
  const changesByRowId = new Map(otherChanges.map((change) => [change.rowId, change]));
  const storedRows = await readStoredRows(run, table, [...changesByRowId.keys()]);
  await recordSentValues(run, table, storedRows);
  const completeRows =
    table === 'File'
      ? await Promise.all(storedRows.map((row) => addItemKey(row as FileRow & typeof row, run.db)))
      : storedRows;
  const existingRows = completeRows.map((row) => {
    const change = changesByRowId.get(String(row.tableID))!;
    // A new row that is sent again needs the same contents as the first time, so that the server recognises it.
    const rowAsFirstSent = { ...row, ...change.rowSnapshot };
    return createRowToSend(rowAsFirstSent, change);
  });
  return [...existingRows, ...deletions.map(createDeletedRow)].map(withoutLocalColumns);
}

interface Batch {
  table: string;
  changes: RowChange[];
}

function divideIntoBatches(changes: readonly Change[]): Batch[] {
  const rowChanges = combineChangesByRow(changes).filter(({ table }) => Object.hasOwn(syncTables, table));
  const tables = new Set(rowChanges.map((change) => change.table));
  return [...tables].sort().flatMap((table) => {
    const changesOfTable = rowChanges.filter((change) => change.table === table);
    const batchSize = table === 'File' ? FILE_BATCH_SIZE : BATCH_SIZE;
    return batchesOf(changesOfTable, batchSize).map((batch) => ({ table, changes: batch }));
  });
}

function jobNumbersOf(table: string, rows: readonly Row[]): string[] {
  const { fk: jobColumn } = syncTables[table]!;
  return jobColumn ? rows.flatMap((row) => (row[jobColumn] ? String(row[jobColumn]) : [])) : [];
}

function writeRowsInWorker({ signal }: SyncRun, table: string, rows: Row[]): Promise<Blob> {
  const blob = addWorker('writeRows', groupByServerTable(table, rows), signal);
  // An error is thrown where the blob is awaited. Without this line, the error would also be reported as unhandled.
  blob.catch(() => {});
  return blob;
}

interface SerializedRows {
  blobs: Blob[];
  jobNumbers: string[];
}

export async function serializeChangedRows(run: SyncRun, changes: readonly Change[]): Promise<SerializedRows> {
  await deleteEditsOfNeverSentRows(run, changes);
  const jobNumbers = new Set<string>();
  const blobs: Promise<Blob>[] = [];
  for (const { table, changes: changesOfBatch } of divideIntoBatches(changes)) {
    const rows = await readRowsToSend(run, table, changesOfBatch);
    for (const jobNumber of jobNumbersOf(table, rows)) jobNumbers.add(jobNumber);
    // The worker thread writes one batch while the next one is read. Wait here, so that no more batches pile up.
    await blobs.at(-1);
    blobs.push(writeRowsInWorker(run, table, rows));
    throwIfCancelled(run);
  }
  return { blobs: await Promise.all(blobs), jobNumbers: [...jobNumbers] };
}
