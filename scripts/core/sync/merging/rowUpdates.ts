import { prepareLogWrite } from '#database/writing/changeLog';
import { timestampForMerge } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';

/** For the transaction that stores a reply: writes into one of the rows, known by its row id, or else by what `key` names. */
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
 * The same as a change of the device's own, which nobody has entered. It goes to the office with the next message, which has
 * `theirs` in these cells, or else what the row says.
 */
export function prepareLoggedUpdate(
  table: string,
  changes: Readonly<Record<string, string>>,
  id: string | number,
  { key = 'tableID', remote = {} }: { key?: string; remote?: Readonly<Record<string, unknown>> } = {},
): Statement[] {
  const columns = Object.keys(changes);
  if (!columns.length) return [];
  const before = columns.map((column) => `'${column}', json_array(coalesce(?, ${column}))`);
  const sql = `SELECT ?, tableID, rpidnumber, 'M', ?, json_object(${before}, 'lastupdated', json_array())
    FROM ${table} WHERE ${key} = ?`;
  const known = columns.map((column) => (remote[column] ?? null) as string | null);
  const kinds = Object.fromEntries(columns.map((column) => [column, 'unasked' as const]));
  const entry = {
    sql,
    values: [table, [...columns, 'lastupdated'].join(','), ...known, id],
    hasOldValues: true,
    origins: kinds,
  };
  // Who goes on in what the office has told knows of it, also when the same row comes once more.
  return [
    prepareLogWrite(entry),
    ...prepareRowUpdate(table, { ...changes, lastupdated: timestampForMerge() }, id, key),
  ];
}
