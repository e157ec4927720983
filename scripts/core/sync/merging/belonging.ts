import { database } from '#database/database';
import { keepsWork } from '#database/map/enteredCells';
import { IS_RESTORED, IS_WORK, restored } from '#database/writing/changeLog';
import type { Statement } from '#device/sql/sql';
import type { Run } from '../engine/run';
import { keyColumn, localTable } from '../receiving/keys';
import type { ReceivedRow } from '../receiving/reply';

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

/** The work that the office has not had: whoever deleted its record had not heard of it. */
const WORK = `(SELECT stable, CAST(sid AS INTEGER) AS id FROM Sync WHERE ${IS_WORK})`;

/** Of the records of a table, those to which such work belongs; none is "". */
function workedIn(table: string): string {
  const [name = '', works = []] = Object.entries(belonging).find(([name]) => localTable(name) === table) ?? [];
  const key = keyColumn(name);
  const parts = works.map(
    ({ table: other, column, not, or = 'false' }) => `
      JOIN ${other} AS work ON work.${column} = record.${key} AND record.${key} NOT IN ('', '0') OR ${or}
      JOIN ${WORK} AS change ON change.stable = '${other}' AND change.id = work.tableID
      WHERE ${not ? `work.${not} != 'Y'` : 'true'}`,
  );
  const ofThese = `AND record.tableID IN (SELECT value FROM json_each(?1))
    AND record.rpidnumber NOT IN (SELECT value FROM json_each(?2))`;
  return parts.map((part) => `SELECT record.tableID AS id FROM ${table} AS record ${part} ${ofThese}`).join(' UNION ');
}

/**
 * Takes out of what the office has deleted the records in which work of this device stands that whoever deleted them had
 * not heard of: the office has not had it, or gets it with this very message. They go to the office as they are. What belongs to a deleted job goes with it.
 */
export async function keepWorkedIn(run: Run, { gone, kept }: Deleted): Promise<void> {
  const jobs = (gone.Removal ?? []).map(({ rnumber }) => rnumber);
  for (const [table, rows] of Object.entries(gone)) {
    // Questions come and go with the answer to the one before them.
    if (!rows.length || ['Removal', 'Rating'].includes(table) || !keepsWork(table)) continue;
    const query = workedIn(table);
    if (!query) continue;
    const found = await database.qp<{ id: number }>({
      query,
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
