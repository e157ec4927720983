import { database } from '#database/database';
import { IS_RESTORED, IS_WORK, restored } from '#database/writing/changeLog';
import type { Statement } from '#device/sql/sql';
import type { Run } from '../engine/run';
import { keyColumn, localTable } from './keys';
import type { ReceivedRow } from './reply';

/*
 * Much of the work in a record stands in others, which name it by the office's key: who ticks a piece at a visit,
 * photographs it or answers questions about it has worked in it, and so has who books hours on an entry or charges on an
 * invoice. A record in which a colleague has worked stays, whoever deletes it.
 */

interface Work {
  table: string;
  /** Names the record by its key. */
  column: string;
  /** What a person says there. */
  says: readonly string[];
  /** Rows with a "Y" there name the record for another reason. */
  not?: string;
  /** How a row of this device may name the record besides. */
  or?: string;
}

/** By the office's names of the tables. */
export const belonging: Readonly<Record<string, readonly Work[]>> = {
  Reminvent: [
    { table: 'Claimentity', column: 'clcustid', says: ['clcheckedoff'] },
    { table: 'Rating', column: 'riid', says: ['raanswer', 'racomments'] },
    {
      table: 'File',
      column: 'fimref',
      says: ['fiid'],
      or: "lower(work.fitable) = 'remcost' AND work.fiitem = CAST(record.tableID AS TEXT)",
    },
  ],
  Diary: [
    { table: 'Claimentity', column: 'clcredid', says: ['clcheckedoff'] },
    { table: 'Rating', column: 'ddid', says: ['raanswer', 'racomments'] },
    { table: 'File', column: 'ddid', says: ['fiid'] },
    // Pieces name the visit at which they were added.
    { table: 'Remcost', column: 'ddid', says: ['rcid', 'rcfinish', 'rcact'], not: 'rcinvent' },
  ],
  // Without their head, charges and costs are nowhere to be seen.
  Custinvh: [{ table: 'Custinvd', column: 'ciinv', says: ['cidid', 'cidqty', 'cidvalue'] }],
  Costsh: [{ table: 'Costs', column: 'chid', says: ['costid', 'costsqtyest', 'costspriceest'] }],
};

interface Deleted {
  gone: Record<string, ReceivedRow[]>;
  kept: Statement[];
}

/**
 * Takes out of what the office has deleted the records to which work of this device belongs that the office has not had,
 * or gets with this very message. They go to the office as they are. What belongs to a deleted job goes with it.
 */
export async function keepWorkedIn(run: Run, { gone, kept }: Deleted): Promise<void> {
  const jobs = (gone.Removal ?? []).map(({ rnumber }) => rnumber);
  for (const [name, works] of Object.entries(belonging)) {
    const [table, key] = [localTable(name), keyColumn(name)];
    const rows = gone[table] ?? [];
    if (!rows.length) continue;
    const parts = works.map(
      ({ table: other, column, not, or = 'false' }) => `SELECT record.tableID AS id FROM ${table} AS record
        JOIN ${other} AS work ON work.${column} = record.${key} AND record.${key} NOT IN ('', '0') OR ${or}
        JOIN Sync ON stable = '${other}' AND CAST(sid AS INTEGER) = work.tableID AND ${IS_WORK}
        WHERE record.tableID IN (SELECT value FROM json_each(?1)) AND ${not ? `work.${not} != 'Y'` : 'true'}
        AND record.rpidnumber NOT IN (SELECT value FROM json_each(?2))`,
    );
    const found = await database.qp<{ id: number }>({
      query: parts.join(' UNION '),
      values: [JSON.stringify(rows.map(({ tableID }) => Number(tableID))), JSON.stringify(jobs)],
      db: run.db,
    });
    if (!found.length) continue;
    const ids = new Set(found.map(({ id }) => id));
    gone[table] = rows.filter(({ tableID }) => !ids.has(Number(tableID)));
    run.answer.isCut = true;
    kept.push(restored(table, 'tableID IN (SELECT value FROM json_each(?))', [JSON.stringify([...ids])]));
  }
}

/** The entries with which these rows would go whole: the office has them again. */
export async function readRestored({ db }: Run, table: string, rows: readonly ReceivedRow[]): Promise<number[]> {
  const entries = await database.qp<{ tableID: number }>({
    query: `SELECT tableID FROM Sync WHERE stable = ? AND ${IS_RESTORED}
      AND CAST(sid AS INTEGER) IN (SELECT value FROM json_each(?))`,
    values: [table, JSON.stringify(rows.map(({ tableID }) => Number(tableID)))],
    db,
  });
  return entries.map(({ tableID }) => tableID);
}
