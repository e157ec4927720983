import { isCodeTable } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import type { ReceivedRow } from '../wire/reply';
import { isBlankOrTemporary, keyGroupColumn, localTable, mainKeyColumn, serverKeyOf } from './keys';

/*
 * When this device sends a new row, the office replies with the same row and its new key. Such a row is acknowledged.
 * It carries its local row ID.
 */

/**
 * Returns the statement for rows that the user has deleted while the office's reply with their keys was on the way. It
 * adds the keys to the deletions in the change log. Without them, the office couldn't find the rows that it should
 * delete.
 */
function prepareKeysForDeletedRows(officeTable: string, acknowledgedRows: readonly ReceivedRow[]): Statement {
  const keyColumns = syncTables[officeTable]!.pk.split(',');
  const keyEntriesOf = (row: ReceivedRow) =>
    keyColumns.filter((column) => !isBlankOrTemporary(row[column])).map((column) => [column, row[column]]);
  const keysByRowId = acknowledgedRows.map((row) => ({
    id: String(row.tableID),
    keys: JSON.stringify(Object.fromEntries(keyEntriesOf(row))),
  }));
  // `Sync` is the change log. For a deletion ("D"), `sid` is the ID of the deleted row and `sdata` has its keys.
  return {
    sql: `WITH reply AS (SELECT value ->> 'id' AS id, value ->> 'keys' AS keys FROM json_each(?))
      UPDATE Sync SET sdata = json_patch(coalesce(nullif(sdata, ''), '{}'), (SELECT keys FROM reply WHERE id = sid))
      WHERE stable = ? AND sstatus = 'D' AND sid IN (SELECT id FROM reply)`,
    values: [JSON.stringify(keysByRowId), localTable(officeTable)],
  };
}

/**
 * Returns the statement that deletes duplicates. They arise on a bad network: the office has stored a new row, but its
 * reply with the key was lost. Later, the same row has arrived with the updates of its job, and was stored here a
 * second time. Now the row was sent again and has got its key. It stays, and the duplicate is deleted, unless it has
 * pending changes in the change log (`Sync`).
 */
function prepareDuplicateDeletion(officeTable: string, acknowledgedRows: readonly ReceivedRow[]): Statement {
  const table = localTable(officeTable);
  const key = mainKeyColumn(officeTable);
  const groupColumn = keyGroupColumn(officeTable);
  const group = groupColumn === 'rcinvent' ? "rcinvent = 'Y'" : (groupColumn ?? "''");
  const rowIds = acknowledgedRows.filter((row) => serverKeyOf(officeTable, row)).map(({ tableID }) => Number(tableID));
  // The key is read from the stored rows, because the office's reply may contain only a part of it.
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

/** Codes are in a database of their own. Events don't have a key: they all carry the number of their job. */
const hasOwnKey = ([officeTable]: [string, unknown]): boolean => !isCodeTable(officeTable) && officeTable !== 'Event';

/**
 * Returns the statements that store the office's keys of acknowledged rows where the rows alone don't keep them right.
 */
export const prepareAcknowledgements = (acknowledgedRows: Record<string, ReceivedRow[]>): Statement[] =>
  Object.entries(acknowledgedRows)
    .filter(hasOwnKey)
    .flatMap(([officeTable, rows]) => [
      prepareKeysForDeletedRows(officeTable, rows),
      prepareDuplicateDeletion(officeTable, rows),
    ]);
