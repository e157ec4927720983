import { logged } from '#database/writing/changeLog';
import type { Statement } from '#device/sql/sql';

/**
 * For the transaction that stores a reply: a change of the device's own to one of the rows, which goes to the office
 * with the next message. The row is known by its row id, or else by what `key` names.
 */
export function ownChange(
  table: string,
  changes: Readonly<Record<string, string>>,
  id: string | number,
  key = 'tableID',
): Statement[] {
  const columns = Object.keys(changes);
  if (!columns.length) return [];
  return [
    logged({
      sql: `SELECT ?, tableID, rpidnumber, 'M', ? FROM ${table} WHERE ${key} = ?`,
      values: [table, columns.join(','), id],
    }),
    {
      sql: `UPDATE ${table} SET ${columns.map((column) => `${column} = ?`).join(', ')} WHERE ${key} = ?`,
      values: [...Object.values(changes), id],
    },
  ];
}
