import { isSharedTable } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import type { ReceivedRow } from '../wire/reply';
import { isBlankOrTemporary, localTable, mainKeyColumn, rowIdOf, secondKeyColumn, serverKeyOf } from './keys';
import { SELECT_CHANGED_ROW_IDS, SELECT_JSON_VALUES, STATUS_IS_DELETED } from './sqlParts';

/*
 * When this device sends a new row, the server acknowledges the row: it replies with the same row, the new server key
 * and the local row ID.
 */

/**
 * The user may delete a new row while it is being sent, before the server has replied with its key. The deletion in the
 * change log then has no key, so the server couldn't find the row that it should delete. Returns the statement that
 * adds the keys to such deletions. `acknowledgedRows` are the rows of the reply. They carry their local row ID
 * (`tableID`).
 */
function prepareKeysForDeletedRows(serverTable: string, acknowledgedRows: readonly ReceivedRow[]): Statement {
  const keyColumns = syncTables[serverTable]!.pk.split(',');
  const keysByRowId = acknowledgedRows.map((row) => {
    const columnsWithKey = keyColumns.filter((column) => !isBlankOrTemporary(row[column]));
    const keys = Object.fromEntries(columnsWithKey.map((column) => [column, row[column]]));
    return { id: String(row.tableID), keys: JSON.stringify(keys) };
  });
  // `Sync` is the change log. For a deletion, `sid` is the row ID of the deleted row, and `sdata` has its keys as JSON.
  return {
    sql: `WITH reply AS (SELECT value ->> 'id' AS id, value ->> 'keys' AS keys FROM json_each(?))
      UPDATE Sync SET sdata = json_patch(coalesce(nullif(sdata, ''), '{}'), (SELECT keys FROM reply WHERE id = sid))
      WHERE stable = ? AND ${STATUS_IS_DELETED} AND sid IN (SELECT id FROM reply)`,
    values: [JSON.stringify(keysByRowId), localTable(serverTable)],
  };
}

/**
 * On a bad network, this device may store a row twice:
 * 1. The server stores a new row, but its reply with the key is lost.
 * 2. The same row arrives with the updates of its job, and is stored here a second time.
 * 3. The first copy is sent again and gets its key.
 *
 * Returns the statement that then deletes the second copy, unless it has pending changes.
 */
function prepareSecondCopyDeletion(serverTable: string, acknowledgedRows: readonly ReceivedRow[]): Statement {
  const table = localTable(serverTable);
  const key = mainKeyColumn(serverTable);
  // Some keys are only unique together with a second column: the key of a charge, for example, also needs its invoice.
  // For `Remcost`, it only matters whether a row is an item of the inventory, which has "Y" in `rcinvent`.
  const secondColumn = secondKeyColumn(serverTable);
  const secondValue = secondColumn === 'rcinvent' ? "rcinvent = 'Y'" : (secondColumn ?? "''");
  const rowIds = acknowledgedRows.filter((row) => serverKeyOf(serverTable, row)).map(rowIdOf);
  // The key is read from the stored rows, because the server's reply may contain only a part of it.
  return {
    sql: `WITH acknowledged AS MATERIALIZED (
        SELECT min(tableID) AS id, ${key} AS key, ${secondValue} AS key_group FROM ${table}
        WHERE tableID IN ${SELECT_JSON_VALUES} GROUP BY 2, 3)
      DELETE FROM ${table} WHERE (${key}, ${secondValue}) IN (SELECT key, key_group FROM acknowledged)
      AND tableID NOT IN (SELECT id FROM acknowledged) AND tableID NOT IN (${SELECT_CHANGED_ROW_IDS})`,
    values: [JSON.stringify(rowIds), table],
  };
}

/**
 * Whether a table is in the user's database, and its rows get keys from the server. Reference data is in a database of
 * its own. Events don't have a key: they all carry the number of their job.
 */
const isUserTableWithKeys = ([serverTable]: [string, unknown]): boolean =>
  !isSharedTable(serverTable) && serverTable !== 'Event';

/**
 * Returns the statements that clean up after the server has acknowledged new rows and given them their keys:
 * - If the user has deleted such a row in the meantime, the key is added to the pending deletion in the change log, so
 *   that the server can find the row.
 * - If the row was stored twice, the second copy is deleted.
 */
export const prepareCleanupOfSentRows = (acknowledgedRows: Record<string, ReceivedRow[]>): Statement[] =>
  Object.entries(acknowledgedRows)
    .filter(isUserTableWithKeys)
    .flatMap(([serverTable, rows]) => [
      prepareKeysForDeletedRows(serverTable, rows),
      prepareSecondCopyDeletion(serverTable, rows),
    ]);
