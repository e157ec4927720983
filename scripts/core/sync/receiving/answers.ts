import { isCode } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import type { Statement } from '#device/sql/sql';
import { isBlank, keyOf, localTable } from './keys';
import type { ReceivedRow } from './reply';

/**
 * The keys that the office gave to sent rows reach those too that were deleted while their answer was on its way:
 * without its key, the office could not find the row that it should delete.
 */
function keysForDeleted(name: string, rows: readonly ReceivedRow[]): Statement {
  const columns = syncTables[name]!.pk.split(',');
  const keysIn = (row: ReceivedRow) =>
    columns.filter((column) => !isBlank(row[column])).map((column) => [column, row[column]]);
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
 * A row whose first answer was lost may have come back as a stranger since, with the news of its job.
 * The row that was entered here stays; the copy goes, unless somebody has worked on it.
 */
function dropCopies(name: string, rows: readonly ReceivedRow[]): Statement {
  const table = localTable(name);
  const known = rows.filter((row) => keyOf(name, row));
  // Part of a key may stand for several rows; an answer need not repeat all of it.
  const columns = syncTables[name]!.pk.split(',').filter((column) => known.every((row) => row[column] !== undefined));
  const key = columns.join(', ');
  const keysOf = (row: ReceivedRow) =>
    Object.fromEntries([['tableID', Number(row.tableID)], ...columns.map((column) => [column, row[column]])]);
  const cells = columns.map((column) => `value ->> '${column}' AS ${column}`).join(', ');
  return {
    sql: `WITH answer AS (SELECT value ->> 'tableID' AS id, ${cells} FROM json_each(?))
      DELETE FROM ${table} WHERE (${key}) IN (SELECT ${key} FROM answer)
      AND tableID NOT IN (SELECT min(id) FROM answer GROUP BY ${key})
      AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = ?)`,
    values: [JSON.stringify(known.map(keysOf)), table],
  };
}

/** Codes lie in a file of their own, and the events of a job share its number. */
const hasOwnKey = ([name]: [string, unknown]): boolean => !isCode(name) && name !== 'Event';

export const settleAnswers = (answers: Record<string, ReceivedRow[]>): Statement[] =>
  Object.entries(answers)
    .filter(hasOwnKey)
    .flatMap(([name, rows]) => [keysForDeleted(name, rows), dropCopies(name, rows)]);
