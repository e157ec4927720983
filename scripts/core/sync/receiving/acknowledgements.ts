import { isCodeTable } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import type { ReceivedRow } from '../wire/reply';
import { isBlankKey, keyColumn, keyGroupColumn, localTable, officeKeyOf } from './keys';

/**
 * The keys that the office gave to sent rows reach those too that were deleted while their answer was on its way:
 * without its key, the office could not find the row that it should delete.
 */
function keysForDeleted(name: string, rows: readonly ReceivedRow[]): Statement {
  const columns = syncTables[name]!.pk.split(',');
  const keysIn = (row: ReceivedRow) =>
    columns.filter((column) => !isBlankKey(row[column])).map((column) => [column, row[column]]);
  const keys = rows.map((row) => ({
    id: String(row.tableID),
    keys: JSON.stringify(Object.fromEntries(keysIn(row))),
  }));
  return {
    sql: `WITH answer AS (SELECT value ->> 'id' AS id, value ->> 'keys' AS keys FROM json_each(?))
      UPDATE Sync SET sdata = json_patch(coalesce(nullif(sdata, ''), '{}'), (SELECT keys FROM answer WHERE id = sid))
      WHERE stable = ? AND sstatus = 'D' AND sid IN (SELECT id FROM answer)`,
    values: [JSON.stringify(keys), localTable(name)],
  };
}

/**
 * A row whose first answer was lost may have come back as a stranger since, with the updates of its job.
 * The row that was entered here stays; the copy goes, unless somebody has worked on it.
 */
function dropCopies(name: string, rows: readonly ReceivedRow[]): Statement {
  const table = localTable(name);
  const key = keyColumn(name);
  const group = keyGroupColumn(name);
  const part = group === 'rcinvent' ? "rcinvent = 'Y'" : (group ?? "''");
  const ids = rows.filter((row) => officeKeyOf(name, row)).map(({ tableID }) => Number(tableID));
  // An answer need not repeat the whole key; the row that it was stored in has it.
  return {
    sql: `WITH answer AS MATERIALIZED (
        SELECT min(tableID) AS id, ${key} AS key, ${part} AS part FROM ${table}
        WHERE tableID IN (SELECT value FROM json_each(?)) GROUP BY 2, 3)
      DELETE FROM ${table} WHERE (${key}, ${part}) IN (SELECT key, part FROM answer)
      AND tableID NOT IN (SELECT id FROM answer)
      AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ?)`,
    values: [JSON.stringify(ids), table],
  };
}

/** Codes lie in a file of their own, and the events of a job share its number. */
const hasOwnKey = ([name]: [string, unknown]): boolean => !isCodeTable(name) && name !== 'Event';

export const prepareAcknowledgements = (answers: Record<string, ReceivedRow[]>): Statement[] =>
  Object.entries(answers)
    .filter(hasOwnKey)
    .flatMap(([name, rows]) => [keysForDeleted(name, rows), dropCopies(name, rows)]);
