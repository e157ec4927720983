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
 * Finds out which received rows are already on this device. Most are found by the server's key, but two kinds look new:
 * - Rows that the user has deleted, as long as the server doesn't know that.
 * - Rows that were created here. On a bad network, the server has stored the row, but its reply with the key was lost.
 *   Later, the row arrives with the updates of its job, as if a colleague had created it.
 *
 * The second kind is recognised by the client ID. Rows without one are compared by their values, but only if the server
 * has replied "TRUE" without their keys, and only in tables in which a wrong match does no harm. The user can delete a
 * duplicate, but can't separate the rows of two customers that were merged. If there was no reply, such a row may be
 * stored twice until it is sent again (see `acknowledgements`).
 */

export async function readStoredRowIds(
  { db }: SyncRun,
  serverTable: string,
  receivedRows: readonly ReceivedRow[],
): Promise<ServerKeyMap<number>> {
  const rowIdsByServerKey = new ServerKeyMap<number>(serverTable);
  const keys = receivedRows.flatMap((row) => (!row.tableID && serverKeyOf(serverTable, row)) || []);
  if (!keys.length) return rowIdsByServerKey;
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

/** The rows only have their keys, which the change log keeps until the server has acknowledged the deletion. */
async function readDeletedRows(
  { db }: SyncRun,
  serverTable: string,
  acknowledgedChangeIds: readonly number[],
): Promise<ReceivedRow[]> {
  const deletions = await database.qp<{ rowId: string; keys: string }>({
    query: `SELECT sid AS rowId, sdata AS keys FROM Sync
      WHERE stable = ? AND ${STATUS_IS_DELETED} AND tableID NOT IN ${SELECT_JSON_VALUES}`,
    values: [localTable(serverTable), JSON.stringify(acknowledgedChangeIds)],
    db,
  });
  return deletions.map(({ rowId, keys }) => ({ ...JSON.parse(keys || '{}'), tableID: rowId }));
}

interface RowWithoutKey {
  clientId: unknown;
  tableID: number;
  /** Is null if the server has stored the row, but only replied "TRUE", without the key. */
  changeId: number | null;
}

/** If two rows have the same client ID, neither is returned, because the received row could be either of them. */
async function readRowsWithoutKey(
  { db }: SyncRun,
  serverTable: string,
  clientIds: readonly unknown[],
): Promise<Map<unknown, RowWithoutKey>> {
  const { clientIdColumn } = syncTables[serverTable]!;
  if (!clientIds.length) return new Map();
  // The "+" makes the database use the index of the client IDs. The index of the keys would be slow, because many rows
  // have no key.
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

/** The answers of a review (`Rating`) are missing here, because several of them may have the same values. */
function canCompareValues(table: string): boolean {
  return ['File', 'Diary', 'Custcon', 'Costs', 'Custinvd', 'Custinvh'].includes(table);
}

type StoredRow = ReceivedRow & { tableID: number };

/** The server may have stored rows without returning their keys, because it only replied "TRUE". */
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
  return sentRows.filter((row) => !serverKeyOf(table, row) || isTemporaryInvoiceId(serverKeyOf(table, row)));
}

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

/** In a charge, cost or invoice, the server may have added some values, such as the price. */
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
  rowsByClientId: Map<unknown, RowWithoutKey>;
  /** These are recognised by their values. */
  sentRows: StoredRow[];
  deletedRowsByKey: ServerKeyMap<ReceivedRow>;
  /** Rows that the user has deleted before they got a server key. */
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

interface Match {
  tableID: ReceivedRow[string] | undefined;
  /** The entry in the change log that would send the row as a new one. */
  changeId?: number | null;
}

/** Removes a stored row from the candidates, because it can only be the same as one received row. */
function takeMatch(serverTable: string, row: ReceivedRow, candidates: MatchCandidates): Match | undefined {
  const { rowsByClientId, sentRows, deletedRowsByKey, deletedRowsByClientId } = candidates;
  const deletedRow = deletedRowsByKey.find(row);
  if (deletedRow) return { tableID: deletedRow.tableID };
  const clientId = clientIdOf(serverTable, row);
  const rowWithClientId = rowsByClientId.get(clientId);
  const rowWithSameValues = findRowWithSameValues(serverTable, row, sentRows);
  rowsByClientId.delete(clientId);
  if (rowWithSameValues) sentRows.splice(sentRows.indexOf(rowWithSameValues), 1);
  // Only this row may still be in the change log as a new one. Deletions have to stay there until they are sent.
  if (rowWithClientId) return rowWithClientId;
  const otherRow = rowWithSameValues ?? deletedRowsByClientId.get(clientId);
  return otherRow && { tableID: otherRow.tableID };
}

/** Gives the rows their old row IDs (`tableID`). Returns the changes that would send them again as new rows. */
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
