import type { Statement } from '#device/sql/sql';
import type { Incoming } from './incoming';

/** By what a photo, or an answer, is about a piece. */
const isAbout = {
  File: "lower(own.fitable) = 'remcost' AND own.fiitem = CAST(piece.tableID AS TEXT)",
  Rating: "own.riid = piece.riid AND piece.riid NOT IN ('', '0')",
} as const;

/**
 * The office may move a piece to another job, such as the customer's second load. What the office has not had yet of its photos
 * and answers goes there too. To be run once the rows are stored.
 */
export function followPieces({ set: { Remcost = [] } }: Incoming): Statement[] {
  const ids = Remcost.flatMap(({ tableID, rcinvent }) => (tableID && rcinvent === 'Y' ? Number(tableID) : []));
  if (!ids.length) return [];
  return Object.entries(isAbout).flatMap(([table, rule]) => {
    const isNew = `SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = '${table}' AND sstatus = 'A'`;
    return [
      {
        sql: `UPDATE ${table} AS own SET rpidnumber = piece.rpidnumber FROM Remcost AS piece WHERE own.tableID IN (${isNew})
          AND ${rule} AND piece.rpidnumber NOT IN ('', own.rpidnumber) AND piece.tableID IN (SELECT value FROM json_each(?))`,
        values: [JSON.stringify(ids)],
      },
      {
        sql: `UPDATE Sync SET sfk = own.rpidnumber FROM ${table} AS own
          WHERE stable = '${table}' AND sstatus = 'A' AND own.tableID = CAST(sid AS INTEGER) AND own.rpidnumber NOT IN ('', sfk)`,
      },
    ];
  });
}
