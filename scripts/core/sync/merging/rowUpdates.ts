import { prepareLogWrite } from '#database/writing/changeLog';
import { VALUE_ORIGINS } from '#database/writing/loggedChange';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';

/**
 * Prepares the update of a row in the transaction that stores a reply. The change isn't added to the change log, so it
 * isn't uploaded. The row is found by the value of `keyColumn`, by default its row ID.
 */
export function prepareUnloggedUpdate(
  table: string,
  changes: Readonly<Record<string, string>>,
  keyValue: string | number,
  keyColumn = 'tableID',
): Statement[] {
  const columns = Object.keys(changes);
  if (!columns.length) return [];
  const sql = `UPDATE ${table} SET ${columns.map((column) => `${column} = ?`).join(', ')} WHERE ${keyColumn} = ?`;
  return [{ sql, values: [...Object.values(changes), keyValue] }];
}

/**
 * Prepares the update of a row, and adds the change to the change log, so that it is uploaded with the next request.
 * The change is marked as written by the app, and not by the user.
 *
 * `serverValues` are the values that the server has in these columns. For a missing column, the server has the same
 * value as this device.
 */
export function prepareLoggedUpdate(
  table: string,
  changes: Readonly<Record<string, string>>,
  keyValue: string | number,
  {
    key: keyColumn = 'tableID',
    serverValues = {},
  }: { key?: string; serverValues?: Readonly<Record<string, unknown>> } = {},
): Statement[] {
  const columns = Object.keys(changes);
  if (!columns.length) return [];
  // For each column, the change log has a list of values: the server's value, and later the values that were sent.
  const baseValuesSql = columns.map((column) => `'${column}', json_array(coalesce(?, ${column}))`);
  const knownServerValues = columns.map((column) => (serverValues[column] ?? null) as string | null);
  // An entry of the change log: the table, the row, the job, "M" (changed), the changed columns, and the values that
  // the server has in them, which are the base of the next merge.
  const logEntry = {
    sql: `SELECT ?, tableID, rpidnumber, 'M', ?, json_object(${baseValuesSql}, 'lastupdated', json_array())
      FROM ${table} WHERE ${keyColumn} = ?`,
    values: [table, [...columns, 'lastupdated'].join(','), ...knownServerValues, keyValue],
    hasPreviousValues: true,
    valueOrigins: Object.fromEntries(columns.map((column) => [column, VALUE_ORIGINS.automatic])),
  };
  // The new timestamp is later than the server's reply. It shows other phones that this device knew the server's
  // version, and has changed the row on purpose.
  const updatedValues = { ...changes, lastupdated: timestampForMerge() };
  return [prepareLogWrite(logEntry), ...prepareUnloggedUpdate(table, updatedValues, keyValue, keyColumn)];
}
