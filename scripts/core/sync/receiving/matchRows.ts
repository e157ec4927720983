import { database, type TableName } from '#database/database';
import { columnsOf } from '#database/map/columns';
import { isUserEntered } from '#database/map/enteredColumns';
import { syncTables } from '#database/map/syncTables';
import { isTemporaryInvoiceId } from '#records/account/custinvh';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import { isSameValue, localTable, mainKeyColumn, ServerKeyMap, secondKeyColumn, serverKeyOf } from './keys';
import { SELECT_CHANGED_ROW_IDS, SELECT_JSON_VALUES, STATUS_IS_ADDED, STATUS_IS_DELETED } from './sqlParts';

/*
 * Finds out which received rows are already on this device. A row is recognised by its row ID, by the server's key, or
 * by the client ID that this device has given it. Rows without any of these are compared by their values, but only in
 * tables in which a wrong match does no harm. The user can delete a duplicate, but can't separate the rows of two
 * customers that were merged.
 */

/**
 * Returns the local row IDs of the received rows that are already stored on this device. They are found by the keys
 * that the server has given the rows. `serverTable` is the server's name of the table.
 */
export async function readStoredRowIds(
  { db }: SyncRun,
  serverTable: string,
  receivedRows: readonly ReceivedRow[],
): Promise<ServerKeyMap<number>> {
  const rowIdsByServerKey = new ServerKeyMap<number>(serverTable);
  // Replies to rows that this device has sent already contain their row ID (`tableID`).
  const keys = receivedRows.flatMap((row) => (!row.tableID && serverKeyOf(serverTable, row)) || []);
  if (!keys.length) return rowIdsByServerKey;
  // Some keys are only unique together with a second column: a charge, for example, also needs its invoice.
  const storedRows = await database.q({
    table: localTable(serverTable) as TableName,
    fields: ['tableID', mainKeyColumn(serverTable), secondKeyColumn(serverTable) ?? []].flat() as never,
    conditions: [{ name: mainKeyColumn(serverTable) as never, op: 'in', val: keys }],
    order: 'tableID',
    db,
  });
  for (const row of storedRows) rowIdsByServerKey.add(row as never, row.tableID);
  return rowIdsByServerKey;
}

/**
 * Returns the rows that the user has deleted, as long as the server may not know of the deletion. Nothing is left of
 * such a row but its keys, which the change log has kept. `acknowledgedChangeIds` are entries of the change log that
 * the server has just acknowledged, so they are left out.
 */
async function readDeletedRows(
  { db }: SyncRun,
  serverTable: string,
  acknowledgedChangeIds: readonly number[],
): Promise<ReceivedRow[]> {
  // `Sync` is the change log. For a deletion, `sid` is the row ID of the deleted row, and `sdata` has its keys as JSON.
  const deletions = await database.qp<{ rowId: string; keys: string }>({
    query: `SELECT sid AS rowId, sdata AS keys FROM Sync
      WHERE stable = ? AND ${STATUS_IS_DELETED} AND tableID NOT IN ${SELECT_JSON_VALUES}`,
    values: [localTable(serverTable), JSON.stringify(acknowledgedChangeIds)],
    db,
  });
  return deletions.map(({ rowId, keys }) => ({ ...JSON.parse(keys || '{}'), tableID: rowId }));
}

/** A row that was created on this device and that has no server key yet. */
interface RowWithoutKey {
  clientId: unknown;
  tableID: number;
  /**
   * The ID of its entry in the change log. Is null if the server has stored the row, but only replied "TRUE", without
   * the key.
   */
  changeId: number | null;
}

/**
 * Returns the rows of this device that have one of these client IDs and no server key yet. If two rows have the same
 * client ID, neither is returned, because the received row could be either of them.
 */
async function readRowsWithoutKey(
  { db }: SyncRun,
  serverTable: string,
  clientIds: readonly unknown[],
): Promise<Map<unknown, RowWithoutKey>> {
  const { clientIdColumn } = syncTables[serverTable]!;
  if (!clientIds.length) return new Map();
  // `own` is a row of this device, with its row ID in `tableID`. `entry` is its entry in the change log (`Sync`), which
  // has an ID of its own in `tableID`, and the table and row ID of the changed row in `stable` and `sid`. The "+" makes
  // the database use the index of the client IDs. The index of the keys would be slow, because many rows have no key.
  const rows = await database.qp<RowWithoutKey>({
    query: `SELECT ${clientIdColumn} AS clientId, own.tableID AS tableID, entry.tableID AS changeId
      FROM ${localTable(serverTable)} AS own
      LEFT JOIN Sync AS entry ON entry.stable = ? AND entry.sid = own.tableID AND entry.${STATUS_IS_ADDED}
      WHERE +${mainKeyColumn(serverTable)} IN ('', '0') AND ${clientIdColumn} IN ${SELECT_JSON_VALUES}
      GROUP BY ${clientIdColumn} HAVING count(DISTINCT own.tableID) = 1`,
    values: [localTable(serverTable), JSON.stringify(clientIds)],
    db,
  });
  return new Map(rows.map((row) => [row.clientId, row]));
}

/**
 * Whether rows of a table may be recognised by their values, because they have no client ID. The questions of a review
 * have no client ID either, but they can't be recognised by their values, because several questions may have the same
 * values.
 */
function canCompareValues(table: string): boolean {
  return ['File', 'Diary', 'Custcon', 'Costs', 'Custinvd', 'Custinvh'].includes(table);
}

type StoredRow = ReceivedRow & { tableID: number };

/**
 * Returns the rows of this device that the server has stored without returning their keys, because it only replied
 * "TRUE". A received row may be one of them, although it looks new. Only rows of the same jobs as `receivedRows` are
 * returned.
 */
async function readSentRowsWithoutKey(
  { db }: SyncRun,
  table: string,
  receivedRows: readonly ReceivedRow[],
): Promise<StoredRow[]> {
  // The content of a file is large, and isn't needed because files are recognised by their name.
  const columns = [...columnsOf(table).values()].filter((column) => column !== 'fidata');
  const jobNumbers = [...new Set(receivedRows.map(({ rpidnumber: jobNumber }) => String(jobNumber ?? '')))];
  // Rows that the server hasn't acknowledged yet are still in the change log as added.
  const sentRows = await database.qp<StoredRow>({
    query: `SELECT tableID, ${columns} FROM ${table}
      WHERE rpidnumber IN ${SELECT_JSON_VALUES} AND tableID NOT IN (${SELECT_CHANGED_ROW_IDS} AND ${STATUS_IS_ADDED})`,
    values: [JSON.stringify(jobNumbers), table],
    db,
  });
  // An invoice of this device has a temporary key until it gets a key from the server.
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
  { allowsAddedValues = false } = {},
): boolean {
  if (table === 'File') {
    // The name of a file ends with the time at which it was created, so it is enough to compare the names.
    const { fifilename: name } = storedRow;
    return receivedRow.fifilename === name && /\d{17}$/.test(String(name));
  }
  const isSameOrAdded = (column: string) =>
    !isUserEntered(table, column) ||
    isSameValue(receivedRow[column], storedRow[column]) ||
    (allowsAddedValues && !storedRow[column]);
  const isSameJob = isSameValue(receivedRow.rpidnumber, storedRow.rpidnumber);
  return isSameJob && [...columnsOf(table).values()].every(isSameOrAdded);
}

/**
 * Returns the stored row that is the same as the received one, judging by their values. In a charge, cost or invoice,
 * the server may have added some values, such as the price. But a row without any added values is preferred.
 */
function findRowWithSameValues(
  table: string,
  receivedRow: ReceivedRow,
  storedRows: readonly StoredRow[],
): StoredRow | undefined {
  const sameRow = storedRows.find((storedRow) => hasSameValues(table, receivedRow, storedRow));
  const canServerAddValues = ['Costs', 'Custinvd', 'Custinvh'].includes(table);
  if (sameRow || !canServerAddValues) return sameRow;
  return storedRows.find((storedRow) => hasSameValues(table, receivedRow, storedRow, { allowsAddedValues: true }));
}

/** The rows of this device that a received row may be, although it looks new. */
interface MatchCandidates {
  /** Rows without a server key, by their client ID. */
  rowsByClientId: Map<unknown, RowWithoutKey>;
  /** Rows that the server has stored without returning their keys. They are recognised by their values. */
  sentRows: StoredRow[];
  /** Rows that the user has deleted, by the server's keys. */
  deletedRowsByKey: ServerKeyMap<ReceivedRow>;
  /** Rows that the user has deleted before they got a server key, by their client ID. */
  deletedRowsByClientId: Map<unknown, ReceivedRow>;
}

const clientIdOf = (serverTable: string, row: ReceivedRow): ReceivedRow[string] | undefined =>
  row[syncTables[serverTable]!.clientIdColumn ?? ''];

async function readMatchCandidates(
  run: SyncRun,
  serverTable: string,
  unknownRows: readonly ReceivedRow[],
  acknowledgedChangeIds: readonly number[],
): Promise<MatchCandidates> {
  const clientIds = unknownRows.flatMap((row) => clientIdOf(serverTable, row) || []);
  const rowsByClientId = await readRowsWithoutKey(run, serverTable, clientIds);
  const sentRows = canCompareValues(serverTable) ? await readSentRowsWithoutKey(run, serverTable, unknownRows) : [];
  const deletedRowsByKey = new ServerKeyMap<ReceivedRow>(serverTable);
  const deletedRowsByClientId = new Map<unknown, ReceivedRow>();
  for (const row of await readDeletedRows(run, serverTable, acknowledgedChangeIds)) {
    const clientId = clientIdOf(serverTable, row);
    deletedRowsByKey.add(row, row);
    if (clientId && !serverKeyOf(serverTable, row)) deletedRowsByClientId.set(clientId, row);
  }
  return { rowsByClientId, sentRows, deletedRowsByKey, deletedRowsByClientId };
}

/** A row of this device that was found for a received row. */
interface Match {
  tableID: ReceivedRow[string] | undefined;
  /**
   * The ID of the entry in the change log that would send the row as a new row. Is missing if there is no such entry.
   */
  changeId?: number | null;
}

/**
 * Returns the row of this device that is the same as a received row, if there is one. If the returned row is still
 * stored here, it is removed from the candidates, because it can only be the same as one received row.
 */
function takeMatch(serverTable: string, row: ReceivedRow, candidates: MatchCandidates): Match | undefined {
  const { rowsByClientId, sentRows, deletedRowsByKey, deletedRowsByClientId } = candidates;
  const deletedRow = deletedRowsByKey.find(row);
  if (deletedRow) return { tableID: deletedRow.tableID };
  const clientId = clientIdOf(serverTable, row);
  const rowWithClientId = rowsByClientId.get(clientId);
  const rowWithSameValues = findRowWithSameValues(serverTable, row, sentRows);
  rowsByClientId.delete(clientId);
  if (rowWithSameValues) sentRows.splice(sentRows.indexOf(rowWithSameValues), 1);
  // A row with this client ID may still be in the change log as a new row. So it is returned with the ID of this entry,
  // which is no longer needed. The other matches only have a row ID: the server has already acknowledged a row with the
  // same values, and the deletion of a row has to stay in the change log until it is sent.
  if (rowWithClientId) return rowWithClientId;
  const otherRow = rowWithSameValues ?? deletedRowsByClientId.get(clientId);
  return otherRow && { tableID: otherRow.tableID };
}

/**
 * Finds received rows that were created on this device, although they look new. This happens on a bad network: the
 * server has stored a new row, but its reply with the key was lost. Later, the row arrives with the updates of its job,
 * as if a colleague had created it. The user may even have deleted it in the meantime.
 *
 * Each of these rows gets its old row ID (`tableID`), so that it isn't stored a second time. Returns the IDs of the
 * entries in the change log that would send the rows again. They are no longer needed.
 */
export async function matchUnknownRows(
  run: SyncRun,
  serverTable: string,
  unknownRows: readonly ReceivedRow[],
  acknowledgedChangeIds: readonly number[],
): Promise<number[]> {
  if (!unknownRows.length) return [];
  const candidates = await readMatchCandidates(run, serverTable, unknownRows, acknowledgedChangeIds);
  return unknownRows.flatMap((row) => {
    const match = takeMatch(serverTable, row, candidates);
    row.tableID = match?.tableID ?? null;
    return match?.changeId ?? [];
  });
}
