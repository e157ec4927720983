import { isSharedTable } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import type { ReceivedRow } from '../wire/reply';
import { isBlankOrTemporary, localTable, mainKeyColumn, rowIdOf, secondKeyColumn, serverKeyOf } from './keys';
import { SELECT_CHANGED_ROW_IDS, SELECT_JSON_VALUES, STATUS_IS_DELETED } from './sqlParts';

/*
 * The server acknowledges a new row: it replies with the same row, the new server key and the local row ID (`tableID`).
 */

/**
 * If the user deletes a new row while it is being sent, the deletion in the change log has no server key yet. Without
 * the key, the server couldn't find the row that it should delete.
 */
function prepareKeysForDeletedRows(serverTable: string, acknowledgedRows: readonly ReceivedRow[]): Statement {
  const keyColumns = syncTables[serverTable]!.pk.split(',');
  const keysByRowId = acknowledgedRows.map((row) => {
    const columnsWithKey = keyColumns.filter((column) => !isBlankOrTemporary(row[column]));
    const keys = Object.fromEntries(columnsWithKey.map((column) => [column, row[column]]));
    return { id: String(row.tableID), keys: JSON.stringify(keys) };
  });
  // For a deletion, `sdata` has the keys of the deleted row as JSON.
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
 * The second copy is then deleted, unless it has pending changes.
 */
function prepareSecondCopyDeletion(serverTable: string, acknowledgedRows: readonly ReceivedRow[]): Statement {
  const table = localTable(serverTable);
  const key = mainKeyColumn(serverTable);
  // In `Remcost`, it only matters whether a row is an item of the inventory, which has "Y" in `rcinvent`.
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

/** Reference data is in a database of its own. The `pk` of events is only the number of their job. */
const isUserTableWithKeys = ([serverTable]: [string, unknown]): boolean =>
  !isSharedTable(serverTable) && serverTable !== 'Event';

export const prepareCleanupOfSentRows = (acknowledgedRows: Record<string, ReceivedRow[]>): Statement[] =>
  Object.entries(acknowledgedRows)
    .filter(isUserTableWithKeys)
    .flatMap(([serverTable, rows]) => [
      prepareKeysForDeletedRows(serverTable, rows),
      prepareSecondCopyDeletion(serverTable, rows),
    ]);
