import { database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Run } from '../engine/run';
import { localTable } from './keys';
import type { ReceivedRow } from './reply';

/*
 * Most tables give a new row no mark of its own. Should the answer to such a row be lost, the office can tell only by
 * its words that it has the row already. They are kept in its entry of the change log, and go again as they were.
 */

type Words = Record<string, unknown>;

/** Files are too large to be kept twice, and nobody edits them. */
export const needsWords = (table: string): boolean => !syncTables[table]!.unique && table !== 'File';

/** To be called before new rows are sent. Their words hold all changes up to the last entry that goes along. */
export async function keepWords({ db }: Run, table: string, rows: readonly Words[], last: number): Promise<void> {
  if (!rows.length) return;
  const sent = rows.map(({ tableID, groupId: _, ...words }) => ({ id: String(tableID), words: JSON.stringify(words) }));
  const ofSent = "stable = ?2 AND sid IN (SELECT value ->> 'id' FROM json_each(?1))";
  const words = "SELECT value ->> 'words' FROM json_each(?1) WHERE value ->> 'id' = sid";
  const values = [JSON.stringify(sent), table];
  const statements = [
    { sql: `UPDATE Sync SET sdata = (${words}) WHERE sstatus = 'A' AND ${ofSent}`, values },
    { sql: `DELETE FROM Sync WHERE sstatus = 'M' AND tableID <= ?3 AND ${ofSent}`, values: [...values, last] },
  ];
  await database.delm({ statements, db });
}

/** Whether the office says of a row what was sent of it. Its number, and that of its job, are the office's to give. */
const isSaid = (words: Words, row: ReceivedRow, ignored: readonly string[]): boolean =>
  Object.entries(words).every(([column, text]) => !text || ignored.includes(column) || row[column] === text);

/** A job made here counts down from 999999 until the office gives it another number. */
const isOwnNumber = (job: unknown): boolean => /^9\d{5}$/.test(String(job));

/** Gives rows whose answer was lost, and that now come as news, their row id again. */
export async function recogniseWords({ db }: Run, name: string, strangers: readonly ReceivedRow[]): Promise<void> {
  if (!strangers.length) return;
  const { fk, ignore } = syncTables[name]!;
  const unanswered = await database.qp<{ sid: string; sdata: string }>({
    query: "SELECT sid, sdata FROM Sync WHERE stable = ? AND sstatus = 'A' AND sdata != ''",
    values: [localTable(name)],
    db,
  });
  const ignored = [...ignore, 'lastupdated', 'rnum'];
  for (const { sid, sdata } of unanswered) {
    const words: Words = JSON.parse(sdata);
    const isOfJob = (row: ReceivedRow) => !fk || row[fk] === words[fk] || isOwnNumber(words[fk]);
    const row = strangers.find((one) => !one.tableID && isOfJob(one) && isSaid(words, one, ignored));
    if (row) row.tableID = sid;
  }
}
