import { database } from '#database/database';
import { isEntered } from '#database/map/enteredCells';
import { saveStamp } from '#database/writing/save';
import type { Statement } from '#device/sql/sql';
import { type SharedCell, sharedCells } from '#records/diary/sharedCells';
import { noteColumns } from '#records/items/takeOver';
import { addedNotes } from '#values/text/notes';
import type { Run } from '../engine/run';
import { isSame, localTable } from '../receiving/keys';
import type { ReceivedRow, ReceivedTables } from '../receiving/reply';
import type { ChangeRow } from '../sending/changes';
import { readMet, saidBefore, timeOf } from './met';
import { written } from './ownChange';

/*
 * The office may have taken in a change although its answer got lost. A colleague who has heard of it may have corrected it
 * since: what he has entered after it went out stands, and the change is over.
 */

interface Waiting extends ChangeRow {
  scounts: string;
  sbefore: string;
  /** When it went out last, if it did. */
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

/** Whether a colleague has written there what this device had not heard of when the cell was changed here. */
function isNews(column: string, { scounts, sbefore }: Waiting, own: ReceivedRow, theirs: ReceivedRow): boolean {
  const [before, said] = [saidBefore(sbefore, column), theirs[column]];
  const isCounted = Array.isArray(JSON.parse(scounts || '{}')[column]);
  return !isCounted && !!said && !!before.length && ![...before, own[column]].some((known) => isSame(said, known));
}

/** These columns wait no more. */
function without({ tableID, stable, sdata }: Waiting, columns: readonly string[]): Statement {
  const left = sdata.split(',').filter((column) => !columns.includes(column));
  const isOver = !left.some((column) => isPlain(stable, column));
  return isOver
    ? { sql: 'DELETE FROM Sync WHERE tableID = ?', values: [tableID] }
    : { sql: 'UPDATE Sync SET sdata = ? WHERE tableID = ?', values: [left.join(), tableID] };
}

/** The change goes over this, whenever it gets there: it is no later correction. */
function over({ tableID, sbefore }: Waiting, columns: readonly string[], theirs: ReceivedRow): Statement {
  const heard = columns.map((column) => [column, [...saidBefore(sbefore, column), theirs[column]]]);
  const before = JSON.stringify({ ...JSON.parse(sbefore), ...Object.fromEntries(heard) });
  return { sql: 'UPDATE Sync SET sbefore = ? WHERE tableID = ?', values: [before, tableID] };
}

/**
 * What goes to the office from now on was written by somebody who knew of the other's work: the time of his row says so,
 * and the other one doesn't send his own again.
 */
const stamped = (table: string, { tableID }: ReceivedRow): Statement => ({
  sql: `UPDATE ${table} SET lastupdated = ? WHERE tableID = ?`,
  values: [saveStamp(), Number(tableID)],
});

const isNote = (column: string): boolean => column === 'ccondition' || noteColumns.some((one) => one === column);

/** What several people have noted of a piece or a work of art without having read each other. */
const joinedNotes = ({ sbefore }: Waiting, columns: readonly string[], own: ReceivedRow, theirs: ReceivedRow) =>
  Object.fromEntries(
    columns.filter(isNote).map((column) => {
      const before = saidBefore(sbefore, column).map(String);
      return [column, addedNotes(String(own[column]), String(theirs[column]), before)];
    }),
  );

/** To be called before the rows of a reply are stored: they are laid under what still waits. */
export async function yieldToCorrections(run: Run, updates: ReceivedTables): Promise<void> {
  const query = "SELECT * FROM Sync WHERE sstatus = 'M' AND sdata != '' AND sbefore != ''";
  const waiting = await database.qp<Waiting>({ query, db: run.db });
  if (!waiting.length) return;
  const statements: Statement[] = [];
  for (const [name, rows] of Object.entries(updates)) {
    for (const { changes, own, theirs } of await readMet(run, name, waiting, rows)) {
      if (changes.some(({ sdata }) => sdata.includes('lastupdated'))) statements.push(stamped(localTable(name), own));
      for (const change of changes) {
        const isPlainNews = (column: string) => isPlain(change.stable, column) && isNews(column, change, own, theirs);
        const news = change.sdata.split(',').filter(isPlainNews);
        const isLater = timeOf(theirs) > Date.parse(change.lastupdated);
        if (!news.length) continue;
        if (isLater) statements.push(without(change, news));
        else {
          const notes = joinedNotes(change, news, own, theirs);
          statements.push(over(change, news, theirs), ...written(change.stable, notes, String(own.tableID)));
        }
      }
    }
  }
  await database.delm({ statements, db: run.db });
}
