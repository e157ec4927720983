import { prepareLogWrite } from '#database/writing/changeLog';
import { VALUE_ORIGINS } from '#database/writing/loggedChange';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';

/** The change isn't added to the change log, so it isn't sent. */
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
 * The change is sent with the next request, and counts as written by the app. For columns that `serverValues` lacks,
 * the server has the same value as this device.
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
  const baseValuesSql = columns.map((column) => `'${column}', json_array(coalesce(?, ${column}))`);
  const knownServerValues = columns.map((column) => (serverValues[column] ?? null) as string | null);
  // The table, the row, the job, "M" (changed), the changed columns, and the server's values for the next merge.
  const logEntry = {
    sql: `SELECT ?, tableID, rpidnumber, 'M', ?, json_object(${baseValuesSql}, 'lastupdated', json_array())
      FROM ${table} WHERE ${keyColumn} = ?`,
    values: [table, [...columns, 'lastupdated'].join(','), ...knownServerValues, keyValue],
    hasPreviousValues: true,
    valueOrigins: Object.fromEntries(columns.map((column) => [column, VALUE_ORIGINS.automatic])),
  };
  const updatedValues = { ...changes, lastupdated: timestampForMerge() };
  return [prepareLogWrite(logEntry), ...prepareUnloggedUpdate(table, updatedValues, keyValue, keyColumn)];
}
