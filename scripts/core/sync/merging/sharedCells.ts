/*
 * Builds the UPDATE statements for shared cells of received Diary entries that also have logged
 * changes in `Sync`. One query pairs each received row with the stored entry and its logged
 * columns, before anything is written. The statements and `note` both work from the cells found
 * then, so `note` needs no second query.
 */
import { database } from '#database/database';
import type { Diary } from '#database/rows';
import type { Statement } from '#device/sql/sql';
import { forgetBefore, keepBefore, merged, type SharedCell, sharedCells } from '#records/diary/sharedCells';
import type { Run } from '../engine/run';
import type { Incoming } from '../receiving/incoming';

interface Merged {
  statements: Statement[];
  /** To be called when the rows are stored. */
  note(): void;
}

/**
 * For the transaction that lays the received entries under the changes that wait: what colleagues have added to a list
 * stands beside what was added here. An entry that answers a change has that change already.
 */
export async function mergedCells({ db }: Run, { set: { Diary: entries = [] }, settled }: Incoming): Promise<Merged> {
  const received = new Map(entries.flatMap((row) => (row.tableID ? [[Number(row.tableID), row]] : [])));
  if (!received.size) return { statements: [], note: () => {} };
  // The inner join drops entries without a logged change of status "M", so these get neither a
  // statement nor a note.
  const stored = await database.qp<Diary & { waiting: string; sent: string }>({
    query: `SELECT Diary.*, log.* FROM Diary JOIN (SELECT CAST(sid AS INTEGER) AS id,
        group_concat(iif(isSent, '', sdata)) AS waiting, group_concat(iif(isSent, sdata, '')) AS sent
        FROM (SELECT *, tableID IN (SELECT value FROM json_each(?1)) AS isSent FROM Sync WHERE stable = 'Diary' AND sstatus = 'M')
        GROUP BY sid) AS log ON log.id = Diary.tableID WHERE log.id IN (SELECT value FROM json_each(?2))`,
    values: [settled, [...received.keys()]].map((list) => JSON.stringify(list)),
    db,
  });
  const cells = stored.flatMap((entry) =>
    sharedCells.flatMap((cell) => {
      const theirs = received.get(entry.tableID)![cell];
      // A cell absent from the received row is left alone, while null counts as an empty text.
      if (theirs === undefined) return [];
      // Log rows of the other kind add empty parts: one settled row "a,b" and one waiting row "c"
      // may give `sent` "a,b," and `waiting` ",c". Splitting compares whole names, so the empty
      // parts do no harm.
      const [isWaiting, isSent] = [entry.waiting, entry.sent].map((columns) => columns.split(',').includes(cell));
      return [{ id: entry.tableID, cell, own: entry[cell], theirs: String(theirs ?? ''), isWaiting, isSent }];
    }),
  );
  const write = (id: number, cell: SharedCell, text: string): Statement => ({
    sql: `UPDATE Diary SET ${cell} = ? WHERE tableID = ?`,
    values: [text, id],
  });
  return {
    statements: cells.flatMap(({ id, cell, own, theirs, isWaiting, isSent }) => {
      // A settled change wins even if the same cell waits again, so `own` isn't merged with an
      // answer to itself.
      const both = isSent || !isWaiting ? own : merged(id, cell, own, theirs);
      return both === own ? [] : [write(id, cell, both)];
    }),
    note: () => {
      for (const { id, cell, theirs, isWaiting } of cells) {
        if (isWaiting) keepBefore(id, cell, theirs);
        else forgetBefore(id, cell);
      }
    },
  };
}
