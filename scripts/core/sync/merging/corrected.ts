import { database } from '#database/database';
import { isEntered } from '#database/map/enteredCells';
import { type SharedCell, sharedCells } from '#records/diary/sharedCells';
import type { Run } from '../engine/run';
import { isSame } from '../receiving/keys';
import type { ReceivedRow, ReceivedTables } from '../receiving/reply';
import type { ChangeRow } from '../sending/changes';
import { readMet, timeOf } from './met';

/*
 * The office may have taken in a change although its answer got lost. A colleague who has heard of it may have corrected it
 * since: what he has entered after it went out stands, and the change is over.
 */

interface Gone extends ChangeRow {
  scounts: string;
  sbefore: string;
  /** When it went out last. */
  lastupdated: string;
}

/** To be called before a message goes out. What the office has refused never went. */
export async function noteGone({ db }: Run, rows: readonly ChangeRow[], moment: string): Promise<void> {
  const ids = rows.flatMap(({ tableID, sstatus }) => (sstatus === 'M' ? [tableID] : []));
  const sql = 'UPDATE Sync SET lastupdated = ? WHERE tableID IN (SELECT value FROM json_each(?))';
  if (ids.length) await database.delm({ statements: [{ sql, values: [moment, JSON.stringify(ids)] }], db });
}

/** Marks belong to their checks, counts and lists are joined: there is a rule for each of them. */
const isPlain = (table: string, column: string): boolean =>
  isEntered(table, column) && !column.startsWith('rcmark') && !sharedCells.includes(column as SharedCell);

function isCorrected(column: string, { scounts, sbefore }: Gone, own: ReceivedRow, theirs: ReceivedRow): boolean {
  const [count, before] = [scounts, sbefore].map((text) => JSON.parse(text || '{}')[column]);
  const said = theirs[column];
  return !Array.isArray(count) && !!said && before !== undefined && !isSame(said, before) && !isSame(said, own[column]);
}

/** To be called before the rows of a reply are stored: they are laid under what still waits. */
export async function yieldToCorrections(run: Run, updates: ReceivedTables): Promise<void> {
  const query = "SELECT * FROM Sync WHERE sstatus = 'M' AND sdata != '' AND lastupdated != ''";
  const gone = await database.qp<Gone>({ query, db: run.db });
  if (!gone.length) return;
  for (const [name, rows] of Object.entries(updates)) {
    for (const { changes, own, theirs } of await readMet(run, name, gone, rows)) {
      for (const change of changes.filter(({ lastupdated }) => timeOf(theirs) > Date.parse(lastupdated))) {
        const columns = change.sdata.split(',');
        const left = columns.filter((one) => !isPlain(change.stable, one) || !isCorrected(one, change, own, theirs));
        if (left.length === columns.length) continue;
        const isOver = !left.some((column) => isPlain(change.stable, column));
        const sql = isOver ? 'DELETE FROM Sync WHERE tableID = ?' : 'UPDATE Sync SET sdata = ?2 WHERE tableID = ?1';
        const values = isOver ? [change.tableID] : [change.tableID, left.join()];
        await database.delm({ statements: [{ sql, values }], db: run.db });
      }
    }
  }
}
