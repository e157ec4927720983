import { type Db, database } from '#database/database';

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
export const tooEarly = (files: readonly (string | number)[], db?: Db): Promise<Early[]> =>
  database.qp<Early>({
    query: `SELECT photo.tableID AS id, owner.sfk AS key FROM File AS photo JOIN Sync AS owner ON owner.sstatus = 'A'
      AND (owner.stable = 'Removal' AND owner.sfk = photo.rpidnumber AND owner.sfk != ''
        OR owner.stable = 'Remcost' AND lower(photo.fitable) = 'remcost' AND owner.sid = photo.fiitem)
      WHERE photo.tableID IN (SELECT CAST(value AS INTEGER) FROM json_each(?))`,
    values: [JSON.stringify(files)],
    db,
  });
