import { isCodeTable } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import type { ReceivedRow } from '../wire/reply';
import { isBlankOrTemporary, keyGroupColumn, localTable, mainKeyColumn, serverKeyOf } from './keys';

/*
 * When this device sends a new row, the server replies with the same row and its new key. Such a row is acknowledged.
 * It carries its local row ID.
 */

/**
 * Returns the statement that adds the server's keys to deletions in the change log. The user has deleted these rows
 * while the server's reply with their keys was on the way. Without the keys, the server couldn't find the rows that it
 * should delete.
 */
function prepareKeysForDeletedRows(serverTable: string, acknowledgedRows: readonly ReceivedRow[]): Statement {
  const keyColumns = syncTables[serverTable]!.pk.split(',');
  const readKeysOf = (row: ReceivedRow) =>
    Object.fromEntries(
      keyColumns.filter((column) => !isBlankOrTemporary(row[column])).map((column) => [column, row[column]]),
    );
  const keysByRowId = acknowledgedRows.map((row) => ({
    id: String(row.tableID),
    keys: JSON.stringify(readKeysOf(row)),
  }));
  // `Sync` is the change log. For a deletion ("D"), `sid` is the ID of the deleted row and `sdata` has its keys.
  return {
    sql: `WITH reply AS (SELECT value ->> 'id' AS id, value ->> 'keys' AS keys FROM json_each(?))
      UPDATE Sync SET sdata = json_patch(coalesce(nullif(sdata, ''), '{}'), (SELECT keys FROM reply WHERE id = sid))
      WHERE stable = ? AND sstatus = 'D' AND sid IN (SELECT id FROM reply)`,
    values: [JSON.stringify(keysByRowId), localTable(serverTable)],
  };
}

/**
 * Returns the statement that deletes duplicates of acknowledged rows. They arise on a bad network:
 * 1. The server stores a new row, but its reply with the key is lost.
 * 2. The same row arrives with the updates of its job, and is stored here a second time.
 * 3. The first copy is sent again and gets its key. It stays, and the second copy is deleted.
 *
 * Duplicates with pending changes also stay. `Sync` is the change log, in which `sid` is the ID of a changed row.
 */
function prepareDuplicateDeletion(serverTable: string, acknowledgedRows: readonly ReceivedRow[]): Statement {
  const table = localTable(serverTable);
  const key = mainKeyColumn(serverTable);
  // Some keys are only unique within a group, such as those of charges within an invoice.
  const groupColumn = keyGroupColumn(serverTable);
  const group = groupColumn === 'rcinvent' ? "rcinvent = 'Y'" : (groupColumn ?? "''");
  const rowIds = acknowledgedRows.filter((row) => serverKeyOf(serverTable, row)).map(({ tableID }) => Number(tableID));
  // The key is read from the stored rows, because the server's reply may contain only a part of it.
  return {
    sql: `WITH acknowledged AS MATERIALIZED (
        SELECT min(tableID) AS id, ${key} AS key, ${group} AS key_group FROM ${table}
        WHERE tableID IN (SELECT value FROM json_each(?)) GROUP BY 2, 3)
      DELETE FROM ${table} WHERE (${key}, ${group}) IN (SELECT key, key_group FROM acknowledged)
      AND tableID NOT IN (SELECT id FROM acknowledged)
      AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ?)`,
    values: [JSON.stringify(rowIds), table],
  };
}

/** Reference data is in a database of its own. Events don't have a key: they all carry the number of their job. */
const hasOwnKey = ([serverTable]: [string, unknown]): boolean => !isCodeTable(serverTable) && serverTable !== 'Event';

/**
 * Returns the statements that are needed for the keys of acknowledged rows, in addition to storing the rows themselves:
 * deletions in the change log get the keys, and duplicates are deleted.
 */
export const prepareAcknowledgements = (acknowledgedRows: Record<string, ReceivedRow[]>): Statement[] =>
  Object.entries(acknowledgedRows)
    .filter(hasOwnKey)
    .flatMap(([serverTable, rows]) => [
      prepareKeysForDeletedRows(serverTable, rows),
      prepareDuplicateDeletion(serverTable, rows),
    ]);
