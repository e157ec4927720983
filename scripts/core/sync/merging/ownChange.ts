import { logged } from '#database/writing/changeLog';
import type { Statement } from '#device/sql/sql';

/** For the transaction that stores a reply: writes into one of the rows, known by its row id, or else by what `key` names. */
export function written(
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

/** The same as a change of the device's own, which nobody has entered. It goes to the office with the next message. */
export function ownChange(...change: Parameters<typeof written>): Statement[] {
  const [table, changes, id, key = 'tableID'] = change;
  const writes = written(...change);
  if (!writes.length) return [];
  const columns = Object.keys(changes);
  const sql = `SELECT ?, tableID, rpidnumber, 'M', ? FROM ${table} WHERE ${key} = ?`;
  const kinds = Object.fromEntries(columns.map((column) => [column, 'unasked' as const]));
  return [logged({ sql, values: [table, columns.join(','), id], kinds }), ...writes];
}
