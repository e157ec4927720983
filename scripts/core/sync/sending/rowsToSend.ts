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

/** Combines a change with the earlier changes of the same row. */
function combineChanges(earlier: RowChange | undefined, change: RowChange): RowChange {
  if (change.status !== 'changed' || !earlier) return change;
  // A new row is sent as a whole, including everything that was changed in it since.
  if (earlier.status === 'added') return earlier;
  // A change without a list of columns means that the whole row has to be sent.
  const isWholeRow = !change.columns.length || !earlier.columns.length;
  return { ...change, columns: isWholeRow ? [] : [...earlier.columns, ...change.columns] };
}

/**
 * Combines all changes of the same row into one. For example, if the user has added a contact and then changed its
 * name, the server gets a single new contact.
 */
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
 * Whether the server has given a row its key. `keyColumns` are the columns of the key, such as "cidid,ciinv".
 * `rcinvent` doesn't count, because this device sets it.
 */
export const hasServerKey = (row: Row, keyColumns: string): boolean =>
  keyColumns.split(',').some((column) => column !== 'rcinvent' && !isBlankOrTemporary(row[column]));

/**
 * Returns a row as it is sent, with the letter that tells the server what was done to it: "A" (added) or "M" (changed).
 * For some tables, the server only wants the changed columns. But a row without a server key is sent with all columns,
 * because the server may not have the row.
 */
function createRowToSend(row: Row, { table, status, columns: changedColumns }: RowChange): Row {
  const { pk: keyColumns, status: statusColumn, partial, ignore: alwaysSentColumns } = syncTables[table]!;
  row[statusColumn] = statusLetters[status];
  // `partial` means that the server only wants the changed columns of this table. The columns in `ignore`, such as the
  // keys, never count as changed, but are always sent.
  const canSendChangedColumns = partial && changedColumns.length && hasServerKey(row, keyColumns);
  if (!canSendChangedColumns) return row;
  const sentColumns = new Set([...changedColumns, ...alwaysSentColumns]);
  return Object.fromEntries(Object.entries(row).filter(([column]) => sentColumns.has(column)));
}

/**
 * Returns a row without the values that only this device needs: the fingerprint of a document (`fimark`), a calculated
 * price (`rceach`), and temporary IDs.
 *
 * If a file has no content, it was never downloaded to this device. Then the column is left out, so that the server
 * keeps the content.
 */
export function withoutLocalColumns<R extends Row>({ fimark, rceach, ...row }: R): Omit<R, 'fimark' | 'rceach'> {
  const { fidata: fileContent, ...rowWithoutContent } = row;
  return removeTemporaryIds(fileContent === '' ? (rowWithoutContent as typeof row) : row);
}

/** Returns what is sent of a deleted row: its keys, which the change log has stored, and the status "D". */
const createDeletedRow = ({ table, rowId, status, rowSnapshot: keys }: RowChange): Row => ({
  tableID: rowId,
  ...keys,
  [syncTables[table]!.status]: statusLetters[status],
});

/**
 * Groups the rows of a table by the server's names of the tables. Items of the inventory have a table of their own
 * there. On this device, they are in `Remcost`, together with working hours and materials.
 */
export function groupByServerTable(table: string, rows: Row[]): Record<string, Row[]> {
  if (table !== 'Remcost') return { [table]: rows };
  const isInventoryItem = ({ rcinvent }: Row) => rcinvent === 'Y';
  return { Remcost: rows.filter((row) => !isInventoryItem(row)), Inventory: rows.filter(isInventoryItem) };
}

/**
 * The number of rows that are read and written at once, so that the app can react to the user and needs little memory.
 */
const BATCH_SIZE = 500;
const FILE_BATCH_SIZE = 1;

/**
 * Returns the rows with a timestamp that isn't later than the updates that this device has downloaded. The timestamp
 * tells other phones which of their changes this device knew. A timestamp may be too late if the row was edited after
 * the download, or if the clock of this device is fast.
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

/** Reads the rows of a table with these IDs. Timestamps that are too late for sending are replaced. */
async function readStoredRows(run: SyncRun, table: string, rowIds: readonly string[]) {
  const conditions = [{ name: 'tableID', op: 'in', val: rowIds }] as const;
  const rows = await database.q({ table: table as TableName, conditions, db: run.db });
  return replaceFutureTimestamps(run, rows);
}

/**
 * Reads the changed rows of a table, and returns them in the form in which the server gets them. Also notes in the
 * change log which values are being sent.
 */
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
    // If a new row was sent before without a reply, it is sent with the same contents again, so that the server
    // recognises it.
    const rowAsFirstSent = { ...row, ...change.rowSnapshot };
    return createRowToSend(rowAsFirstSent, change);
  });
  return [...existingRows, ...deletions.map(createDeletedRow)].map(withoutLocalColumns);
}

/** Changed rows of one table that are read and written together. */
interface Batch {
  table: string;
  changes: RowChange[];
}

/** Combines the changes of each row, and divides the changed rows into batches, in the order of their tables. */
function divideIntoBatches(changes: readonly Change[]): Batch[] {
  const rowChanges = combineChangesByRow(changes).filter(({ table }) => Object.hasOwn(syncTables, table));
  const tables = new Set(rowChanges.map((change) => change.table));
  return [...tables].sort().flatMap((table) => {
    const changesOfTable = rowChanges.filter((change) => change.table === table);
    const batchSize = table === 'File' ? FILE_BATCH_SIZE : BATCH_SIZE;
    return batchesOf(changesOfTable, batchSize).map((batch) => ({ table, changes: batch }));
  });
}

/** Returns the numbers of the jobs to which rows of a table belong. */
function jobNumbersOf(table: string, rows: readonly Row[]): string[] {
  const { fk: jobColumn } = syncTables[table]!;
  return jobColumn ? rows.flatMap((row) => (row[jobColumn] ? String(row[jobColumn]) : [])) : [];
}

/** Writes rows of a table as XML. This is done in a worker thread, so that the app doesn't freeze. */
function writeRowsInWorker({ signal }: SyncRun, table: string, rows: Row[]): Promise<Blob> {
  const blob = addWorker('writeRows', groupByServerTable(table, rows), signal);
  // An error is thrown where the blob is awaited. Without this line, the error would also be reported as unhandled.
  blob.catch(() => {});
  return blob;
}

interface SerializedRows {
  /** The XML of the rows, in several parts. */
  blobs: Blob[];
  /** The numbers of the jobs to which the rows belong. */
  jobNumbers: string[];
}

/** Reads the changed rows, and writes them as XML for a request. */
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
