import { database, type TableName } from '#database/database';
import { columnsOf } from '#database/map/columns';
import { isUserEntered } from '#database/map/enteredColumns';
import { syncTables } from '#database/map/syncTables';
import { isTemporaryInvoiceId } from '#records/account/custinvh';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { isSameValue, keyGroupColumn, localTable, mainKeyColumn, ServerKeyMap, serverKeyOf } from './keys';

/*
 * Finds out which received rows are already on this device. A row is recognised by its row ID, by the office's key, or
 * by the client ID that this device has given it. Rows without any of these are compared by their values, but only if
 * nothing can be lost by that: the user can delete a duplicate, but can't separate two customers whose rows were
 * merged.
 */

/** Returns the local row IDs of the received rows that are already stored under the same key of the office. */
export async function readStoredRowIds(
  { db }: SyncRun,
  officeTable: string,
  receivedRows: readonly ReceivedRow[],
): Promise<ServerKeyMap<number>> {
  const storedIds = new ServerKeyMap<number>(officeTable);
  const keys = receivedRows.flatMap((row) => (!row.tableID && serverKeyOf(officeTable, row)) || []);
  if (!keys.length) return storedIds;
  const storedRows = await database.q({
    table: localTable(officeTable) as TableName,
    fields: ['tableID', mainKeyColumn(officeTable), keyGroupColumn(officeTable) ?? []].flat() as never,
    conditions: [{ name: mainKeyColumn(officeTable) as never, op: 'in', val: keys }],
    order: 'tableID',
    db,
  });
  for (const row of storedRows) storedIds.add(row as never, row.tableID);
  return storedIds;
}

/**
 * Returns the rows that were deleted on this device and of which the office doesn't know that yet. The change log has
 * kept their keys. Deletions in `sentChanges` are left out, because the office has just replied to them.
 */
async function readDeletedRows(
  { db }: SyncRun,
  officeTable: string,
  sentChanges: readonly number[],
): Promise<ReceivedRow[]> {
  const deletions = await database.qp<{ sid: string; sdata: string }>({
    query: `SELECT sid, sdata FROM Sync
      WHERE stable = ? AND sstatus = 'D' AND tableID NOT IN (SELECT value FROM json_each(?))`,
    values: [localTable(officeTable), JSON.stringify(sentChanges)],
    db,
  });
  return deletions.map(({ sid, sdata: keys }) => ({ ...JSON.parse(keys || '{}'), tableID: sid }));
}

/** A row that was created on this device and that has no key of the office yet. */
interface RowWithoutKey {
  clientId: unknown;
  tableID: number;
  /**
   * Its entry in the change log. Is null if the office has stored the row, but only replied "TRUE", without its key.
   */
  entryId: number | null;
}

/**
 * Returns the rows of this device that have one of these client IDs and no key of the office yet. If two rows have the
 * same client ID, neither is returned, because it isn't known which one is meant.
 */
async function readRowsWithoutKey(
  { db }: SyncRun,
  officeTable: string,
  clientIds: readonly unknown[],
): Promise<Map<unknown, RowWithoutKey>> {
  const { clientIdColumn } = syncTables[officeTable]!;
  if (!clientIds.length) return new Map();
  // The "+" makes the database use the index of the client IDs. That of the keys would be slow, as many rows have no
  // key.
  const rows = await database.qp<RowWithoutKey>({
    query: `SELECT ${clientIdColumn} AS clientId, own.tableID AS tableID, entry.tableID AS entryId
      FROM ${localTable(officeTable)} AS own
      LEFT JOIN Sync AS entry ON entry.stable = ? AND entry.sid = own.tableID AND entry.sstatus = 'A'
      WHERE +${mainKeyColumn(officeTable)} IN ('', '0') AND ${clientIdColumn} IN (SELECT value FROM json_each(?))
      GROUP BY ${clientIdColumn} HAVING count(DISTINCT own.tableID) = 1`,
    values: [localTable(officeTable), JSON.stringify(clientIds)],
    db,
  });
  return new Map(rows.map((row) => [row.clientId, row]));
}

/**
 * Whether rows of a table may be recognised by their values, because they have no client ID. The questions of a review
 * don't have one either, but several of them may have the same values.
 */
const canCompareValues = (table: string): boolean =>
  ['File', 'Diary', 'Custcon', 'Costs', 'Custinvd', 'Custinvh'].includes(table);

type StoredRow = ReceivedRow & { tableID: number };

/**
 * Returns the rows of this device that the office has stored, but for which it has only replied "TRUE", without a key.
 * They are no longer added ("A") in the change log (`Sync`). Only rows of the same jobs as the received rows are
 * returned.
 */
async function readSentRowsWithoutKey(
  { db }: SyncRun,
  table: string,
  receivedRows: readonly ReceivedRow[],
): Promise<StoredRow[]> {
  // The content of a file is large, and isn't needed because files are recognised by their name.
  const columns = [...columnsOf(table).values()].filter((column) => column !== 'fidata');
  const jobNumbers = [...new Set(receivedRows.map(({ rpidnumber }) => String(rpidnumber ?? '')))];
  const sentRows = await database.qp<StoredRow>({
    query: `SELECT tableID, ${columns} FROM ${table} WHERE rpidnumber IN (SELECT value FROM json_each(?))
      AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ? AND sstatus = 'A')`,
    values: [JSON.stringify(jobNumbers), table],
    db,
  });
  return sentRows.filter((row) => !serverKeyOf(table, row) || isTemporaryInvoiceId(serverKeyOf(table, row)));
}

/**
 * Whether a received row and a stored one have the same values in all columns that people fill in. With
 * `allowsAddedValues`, the received row may also have values where the stored row has none.
 */
function hasSameValues(
  table: string,
  receivedRow: ReceivedRow,
  storedRow: StoredRow,
  allowsAddedValues = false,
): boolean {
  // The name of a file ends with the time at which it was created, so it is enough to compare the names.
  if (table === 'File')
    return receivedRow.fifilename === storedRow.fifilename && /\d{17}$/.test(String(storedRow.fifilename));
  const isSameOrAdded = (column: string) =>
    !isUserEntered(table, column) ||
    isSameValue(receivedRow[column], storedRow[column]) ||
    (allowsAddedValues && !storedRow[column]);
  return (
    isSameValue(receivedRow.rpidnumber, storedRow.rpidnumber) && [...columnsOf(table).values()].every(isSameOrAdded)
  );
}

/**
 * Returns the stored row that is the same as the received one, judging by their values. The office may have added the
 * price of a charge or a payment. But a row in which nothing was added is preferred.
 */
function findRowWithSameValues(
  table: string,
  receivedRow: ReceivedRow,
  storedRows: readonly StoredRow[],
): StoredRow | undefined {
  const allowsAddedValues = ['Costs', 'Custinvd', 'Custinvh'].includes(table);
  return (
    storedRows.find((storedRow) => hasSameValues(table, receivedRow, storedRow)) ??
    storedRows.find((storedRow) => allowsAddedValues && hasSameValues(table, receivedRow, storedRow, true))
  );
}

/**
 * Finds received rows that were created on this device, although they look new. This happens on a bad network: the
 * office has stored a new row, but its reply with the key was lost. Later, the row arrives like a colleague's, with the
 * updates of its job. The user may even have deleted it in the meantime.
 *
 * Each of these rows gets its old row ID (`tableID`), so that it isn't stored a second time. Returns the entries of the
 * change log that are settled by this, because the office has those rows.
 */
export async function matchUnknownRows(
  run: SyncRun,
  officeTable: string,
  unknownRows: readonly ReceivedRow[],
  sentChanges: readonly number[],
): Promise<number[]> {
  if (!unknownRows.length) return [];
  const { clientIdColumn = '' } = syncTables[officeTable]!;
  const clientIds = unknownRows.flatMap((row) => row[clientIdColumn] || []);
  const rowsByClientId = await readRowsWithoutKey(run, officeTable, clientIds);
  const sentRows = canCompareValues(officeTable) ? await readSentRowsWithoutKey(run, officeTable, unknownRows) : [];
  const deletedByKey = new ServerKeyMap<ReceivedRow>(officeTable);
  const deletedByClientId = new Map<unknown, ReceivedRow>();
  for (const row of await readDeletedRows(run, officeTable, sentChanges)) {
    deletedByKey.add(row, row);
    if (row[clientIdColumn] && !serverKeyOf(officeTable, row)) deletedByClientId.set(row[clientIdColumn], row);
  }
  return unknownRows.flatMap((row) => {
    const clientId = row[clientIdColumn];
    const deletedRow = deletedByKey.find(row);
    const rowWithClientId = deletedRow ? undefined : rowsByClientId.get(clientId);
    const rowWithSameValues = deletedRow ? undefined : findRowWithSameValues(officeTable, row, sentRows);
    // Each stored row can only be the counterpart of one received row.
    if (rowWithClientId) rowsByClientId.delete(rowWithClientId.clientId);
    if (rowWithSameValues) sentRows.splice(sentRows.indexOf(rowWithSameValues), 1);
    const storedRow = deletedRow ?? rowWithClientId ?? rowWithSameValues ?? deletedByClientId.get(clientId);
    row.tableID = storedRow?.tableID ?? null;
    return rowWithClientId?.entryId ?? [];
  });
}
