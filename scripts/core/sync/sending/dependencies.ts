import { type Db, database } from '#database/database';
import { type Change, changedRowOf } from '#database/writing/loggedChange';
import type { SyncRun } from '../run/run';

interface Early {
  /** Row id of the file. */
  id: number;
  /** The key under which its job or its piece waits. */
  key: string;
}

/**
 * Those of the files that can't go yet, because their job or the piece that they show is new to the office: it would
 * file them under whichever job had that number before, or under no piece at all.
 */
export const findFilesOfNewRecords = (files: readonly (string | number)[], db?: Db): Promise<Early[]> =>
  database.qp<Early>({
    query: `SELECT photo.tableID AS id, owner.sfk AS key FROM File AS photo JOIN Sync AS owner ON owner.sstatus = 'A'
      AND (owner.stable = 'Removal' AND owner.sfk = photo.rpidnumber AND owner.sfk != ''
        OR owner.stable = 'Diary' AND photo.ddid LIKE '-%'
          AND photo.ddid = (SELECT ddid FROM Diary WHERE tableID = owner.sid)
        OR owner.stable = 'Remcost' AND lower(photo.fitable) = 'remcost' AND owner.sid = photo.fiitem)
      WHERE photo.tableID IN (SELECT CAST(value AS INTEGER) FROM json_each(?))`,
    values: [JSON.stringify(files)],
    db,
  });

/** The rows that name an entry of the diary which the office has not had yet, as "table/row id". */
async function namingNewEntries(db: Db): Promise<Set<string>> {
  const query = `SELECT ddid FROM Diary WHERE ddid LIKE '-%'
    AND tableID IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Diary' AND sstatus = 'A')`;
  const entries = await database.qp<{ ddid: string }>({ query, db });
  const named = new Set<string>();
  for (const table of entries.length ? ['Remcost', 'Rating', 'Claimentity'] : []) {
    const column = table === 'Claimentity' ? 'clcredid' : 'ddid';
    const rows = await database.qp<{ tableID: number }>({
      query: `SELECT tableID FROM ${table} WHERE ${column} IN (SELECT value FROM json_each(?))`,
      values: [JSON.stringify(entries.map(({ ddid }) => ddid))],
      db,
    });
    for (const { tableID } of rows) named.add(`${table}/${tableID}`);
  }
  return named;
}

/** Hours and reviews of a new entry follow when the office has given it its key. */
export async function skipRecordsOfNewEntries(run: SyncRun, rows: readonly Change[]): Promise<Change[]> {
  const early = rows.length ? await namingNewEntries(run.db) : new Set<string>();
  const going = rows.filter((row) => !early.has(changedRowOf(row)));
  const hasEntries = going.some(({ table, status }) => table === 'Diary' && status === 'added');
  if (going.length < rows.length && hasEntries) run.syncResult.needsAnotherRequest = true;
  return going;
}
