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
import { deleteSupersededChanges } from './newRows';

/** All changes of a record that the office doesn't have yet, as a single one. */
export type RecordChange = Pick<Change, 'table' | 'rowId' | 'status' | 'columns' | 'loggedRow'>;

/** Combines a change with the earlier ones of the same record. */
function combineChanges(earlier: RecordChange | undefined, change: RecordChange): RecordChange {
  if (change.status !== 'changed' || !earlier) return change;
  // A new record is sent as a whole, with everything that was changed in it since.
  if (earlier.status === 'added') return earlier;
  // A change without columns means that the whole record has to be sent.
  const isWholeRecord = !change.columns.length || !earlier.columns.length;
  return { ...change, columns: isWholeRecord ? [] : [...earlier.columns, ...change.columns] };
}

/**
 * Combines the changes of each record into a single one. For example, a record that was added and then changed is still
 * a new one for the office.
 */
export function combineChangesByRecord(changes: readonly Change[]): RecordChange[] {
  const changesByRecord = new Map<string, RecordChange>();
  for (const change of changes.toSorted((a, b) => a.changeId - b.changeId)) {
    const record = changedRowKeyOf(change);
    changesByRecord.set(record, combineChanges(changesByRecord.get(record), change));
  }
  return [...changesByRecord.values()];
}

type Row = Record<string, unknown>;

/** Whether the office has given a row its key. `keyColumns` are the columns of the key, such as "cidid,ciinv". */
export const hasServerKey = (row: Row, keyColumns: string): boolean =>
  keyColumns.split(',').some((column) => column !== 'rcinvent' && !isBlankOrTemporary(row[column]));

/**
 * Returns a row as it is sent, with the letter that says what was done to it. For some tables, the office only wants
 * the changed columns. But if the row has no key yet, the office gets all columns, because it may not have the row.
 */
function createSentRow(row: Row, { table, status, columns }: RecordChange): Row {
  const { pk: keyColumns, status: statusColumn, partial, ignore: columnsAlwaysSent } = syncTables[table]!;
  row[statusColumn] = statusLetters[status];
  if (!partial || !columns.length || !hasServerKey(row, keyColumns)) return row;
  const sentColumns = new Set([...columns, ...columnsAlwaysSent]);
  return Object.fromEntries(Object.entries(row).filter(([column]) => sentColumns.has(column)));
}

/**
 * Returns a row without what only this device needs: `fimark`, `rceach`, and temporary IDs. If a file has no content
 * here, its content was never downloaded. Then the column is left out, so that the office keeps the content.
 */
export function withoutLocalColumns<R extends Row>({ fimark, rceach, ...row }: R): Omit<R, 'fimark' | 'rceach'> {
  const { fidata: fileContent, ...rowWithoutContent } = row;
  return removeTemporaryIds(fileContent === '' ? (rowWithoutContent as typeof row) : row);
}

/** Returns what is sent of a deleted record: only its keys are left, in the change log. */
const createDeletedRow = ({ table, rowId, status, loggedRow }: RecordChange): Row => ({
  tableID: rowId,
  ...loggedRow,
  [syncTables[table]!.status]: statusLetters[status],
});

/**
 * Returns the rows of a table under the names that the office has for them. Items of the inventory have a name of their
 * own there, but are in `Remcost` here, together with crew, vehicles and materials.
 */
export function groupByServerTable(table: string, rows: Row[]): Record<string, Row[]> {
  if (table !== 'Remcost') return { [table]: rows };
  const isItem = ({ rcinvent }: Row) => rcinvent === 'Y';
  return { Remcost: rows.filter((row) => !isItem(row)), Inventory: rows.filter(isItem) };
}

/**
 * The number of rows that are read and written at once, so that the app can react to the user and needs little memory.
 */
const BATCH_SIZE = 500;
const FILE_BATCH_SIZE = 1;

/** Reads the changed rows of a table as they are now, and returns them as they are sent. */
async function readRowsToSend(run: SyncRun, table: string, changes: readonly RecordChange[]): Promise<Row[]> {
  const deletions = changes.filter(({ status }) => status === 'deleted');
  const changesByRow = new Map(
    changes.filter(({ status }) => status !== 'deleted').map((change) => [change.rowId, change]),
  );
  const storedRows = await database.q({
    table: table as TableName,
    conditions: [{ name: 'tableID', op: 'in', val: [...changesByRow.keys()] }],
    db: run.db,
  });
  // `lastupdated` tells other phones which updates the writer of a row has known. So it must not be later than the
  // updates that this device has received, even if the row was edited since or the clock of this device is fast.
  const rows = storedRows.map((row) => {
    const { lastupdated = '' } = row as { lastupdated?: string };
    const isTooLate = run.updatesReceivedAt && lastupdated > timestampForMerge();
    return isTooLate ? { ...row, lastupdated: run.updatesReceivedAt } : row;
  });
  await recordSentValues(run, table, rows);
  const completeRows =
    table === 'File' ? await Promise.all(rows.map((row) => addItemKey(row as FileRow & typeof row, run.db))) : rows;
  const sentRows = completeRows.map((row) => {
    const change = changesByRow.get(String(row.tableID))!;
    // A new row that may have reached the office is sent as it was the first time, so that the office can recognise it.
    return createSentRow({ ...row, ...change.loggedRow }, change);
  });
  return [...sentRows, ...deletions.map(createDeletedRow)].map(withoutLocalColumns);
}

interface SentRecords {
  /** The XML of the records, in several parts. */
  blobs: Blob[];
  /** The numbers of the jobs to which the records belong. */
  jobs: string[];
}

/** Reads the records to which these changes belong, and writes them as XML. */
export async function serializeRecords(run: SyncRun, changes: readonly Change[]): Promise<SentRecords> {
  await deleteSupersededChanges(run, changes);
  const recordChanges = combineChangesByRecord(changes).filter(({ table }) => Object.hasOwn(syncTables, table));
  const jobs = new Set<string>();
  const blobs: Promise<Blob>[] = [];
  const tables = new Set(recordChanges.map((change) => change.table));
  for (const table of [...tables].sort()) {
    const changesOfTable = recordChanges.filter((change) => change.table === table);
    const { fk: jobColumn } = syncTables[table]!;
    for (const batch of batchesOf(changesOfTable, table === 'File' ? FILE_BATCH_SIZE : BATCH_SIZE)) {
      const rows = await readRowsToSend(run, table, batch);
      for (const row of rows) if (jobColumn && row[jobColumn]) jobs.add(String(row[jobColumn]));
      // The worker thread writes a batch while the next one is read. It doesn't get more than one batch ahead.
      await blobs.at(-1);
      const blob = addWorker('writeRows', groupByServerTable(table, rows), run.signal);
      // An error is thrown where the result is awaited. Without this line, it would also be reported as unhandled.
      blob.catch(() => {});
      blobs.push(blob);
      throwIfCancelled(run);
    }
  }
  return { blobs: await Promise.all(blobs), jobs: [...jobs] };
}
