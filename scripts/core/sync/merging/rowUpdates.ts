import { prepareLogWrite } from '#database/writing/changeLog';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';

/**
 * Prepares the update of a row in the transaction that stores a reply. The change isn't added to the change log. The
 * row is found by its row ID, or by another value if `key` names a column.
 */
export function prepareRowUpdate(
  table: string,
  changes: Readonly<Record<string, string>>,
  id: string | number,
  key = 'tableID',
): Statement[] {
  const columns = Object.keys(changes);
  if (!columns.length) return [];
  const sql = `UPDATE ${table} SET ${columns.map((column) => `${column} = ?`).join(', ')} WHERE ${key} = ?`;
  return [{ sql, values: [...Object.values(changes), id] }];
}

/**
 * Prepares the update of a row, and adds it to the change log as written by the app. So it is sent to the office with
 * the next request. `remote` has the values that the office has in these columns. Where one is missing, it has what is
 * stored here.
 */
export function prepareLoggedUpdate(
  table: string,
  changes: Readonly<Record<string, string>>,
  id: string | number,
  { key = 'tableID', remote = {} }: { key?: string; remote?: Readonly<Record<string, unknown>> } = {},
): Statement[] {
  const columns = Object.keys(changes);
  if (!columns.length) return [];
  const officeValues = columns.map((column) => `'${column}', json_array(coalesce(?, ${column}))`);
  const remoteValues = columns.map((column) => (remote[column] ?? null) as string | null);
  const logEntry = {
    sql: `SELECT ?, tableID, rpidnumber, 'M', ?, json_object(${officeValues}, 'lastupdated', json_array())
      FROM ${table} WHERE ${key} = ?`,
    values: [table, [...columns, 'lastupdated'].join(','), ...remoteValues, id],
    hasServerValues: true,
    valueOrigins: Object.fromEntries(columns.map((column) => [column, 'unasked' as const])),
  };
  // The new time says that the office's version was known here, even if the same version is received again.
  const updatedValues = { ...changes, lastupdated: timestampForMerge() };
  return [prepareLogWrite(logEntry), ...prepareRowUpdate(table, updatedValues, id, key)];
}
