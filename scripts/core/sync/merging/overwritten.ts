import { database } from '#database/database';
import { IS_WORK } from '#database/writing/changeLog';
import type { Statement } from '#device/sql/sql';
import { keepBefore, type SharedCell, sharedCells, textBefore } from '#records/diary/sharedCells';
import { isHere, type Run } from '../engine/run';
import { isSame } from '../receiving/keys';
import type { ReceivedRow, ReceivedTables } from '../receiving/reply';
import type { ChangeRow } from '../sending/changes';
import { readMet, saidBefore, timeOf } from './met';

/*
 * Colleagues whose phones find the network at the same moment send without having heard of each other, and the office
 * stores what it is sent: whoever comes second lays what his device remembers of the other cells over what the first has
 * just written. So what was sent is kept in mind until the office has shown it again. Where a row comes without it that
 * was edited before, its writer could not know: then it waits to be sent once more.
 */

interface Sent extends ChangeRow {
  scounts: string;
  /** What the changed cells said before. */
  sbefore: string;
  isWork: number;
  /** When it went out, and when the office had it. */
  moment: number;
  taken: number;
  /** Its job's news have been heard since. */
  isHeard: boolean;
  /** What the cells to which several people add said before. */
  shared: readonly (readonly [cell: SharedCell, text: string])[];
}

type Row = ReceivedRow;

/** By database, for the phone may have several users. */
const kept = new WeakMap<object, Sent[]>();

const LONGEST = 10 * 60_000;

/** To be called before the office's answer ends the changes that were sent; what it answers is to be called after that. */
export async function keepInMind(run: Run, rows: readonly ChangeRow[], moment: number): Promise<() => void> {
  const ids = rows.flatMap(({ tableID, sstatus }) => (sstatus === 'D' ? [] : [tableID]));
  if (!ids.length || !isHere(run)) return () => {};
  const log = await database.qp<Omit<Sent, 'shared'>>({
    query: `SELECT *, ${IS_WORK} AS isWork FROM Sync WHERE tableID IN (SELECT value FROM json_each(?))`,
    values: [JSON.stringify(ids)],
    db: run.db,
  });
  const sent = log.map((row): Sent => {
    const cells = row.stable === 'Diary' ? sharedCells.filter((cell) => row.sdata.split(',').includes(cell)) : [];
    const shared = cells.map((cell) => [cell, textBefore(Number(row.sid), cell) ?? ''] as const);
    return { ...row, moment, taken: Date.now(), shared, isHeard: false };
  });
  return () => {
    const recent = (kept.get(run.db) ?? []).filter((one) => one.moment > Date.now() - LONGEST);
    kept.set(run.db, [...recent, ...sent]);
  };
}

/** The jobs in which a colleague may just have written over what was sent. */
export const jobsInDoubt = (): string[] => [
  ...new Set((kept.get(database.getDb()) ?? []).flatMap(({ sfk, isHeard }) => (isHeard ? [] : [sfk]))),
];

/** Nobody hears of a change, deletes what it is about and has sent that in so short a time. */
const UNHEARD = 45_000;

/** The work that the office got so late that whoever has deleted its record could not know of it. */
export const justSent = (db: object): Pick<ChangeRow, 'stable' | 'sid' | 'sstatus'>[] =>
  (kept.get(db) ?? [])
    .filter(({ isWork, taken }) => isWork && taken > Date.now() - UNHEARD)
    .map(({ stable, sid, sstatus }) => ({ stable, sid, sstatus }));

const saysNothing = (value: unknown): boolean => isSame(value, '');

type Marks = Readonly<Record<string, unknown>>;

const marksOf = ({ scounts }: Sent): Marks => JSON.parse(scounts || '{}');

/** A list of names or a counted figure holds the work of several people. Any other cell is lost when it says again what it said before. */
function isLost(column: string, changes: readonly Sent[], own: Row, theirs: Row): boolean {
  if (theirs[column] === undefined || isSame(theirs[column], own[column])) return false;
  const isJoined = column === 'rcmarktypeall' || (sharedCells as string[]).includes(column);
  const isOlder = (change: Sent) => saidBefore(change.sbefore, column).some((said) => isSame(theirs[column], said));
  return (
    isJoined ||
    saysNothing(theirs[column]) ||
    changes.some((change) => Array.isArray(marksOf(change)[column]) || isOlder(change))
  );
}

/** What was sent of a count has gone under: the office has none of it. */
const countedAnew = (marks: Marks): Marks =>
  Object.fromEntries(
    Object.entries(marks).map(([column, mark]) => [column, Array.isArray(mark) ? mark.slice(0, 1) : mark]),
  );

/** The change as it waits again, of these columns. Its row has a time of its own: it must not pass for the colleague's. */
function waitingAgain(change: Sent, columns: readonly string[]): Statement {
  const { stable, sid, sfk, scounts, sbefore } = change;
  const marks = scounts && JSON.stringify(countedAnew(marksOf(change)));
  const sql = "INSERT INTO Sync (stable, sid, sfk, sstatus, sdata, scounts, sbefore) VALUES (?, ?, ?, 'M', ?, ?, ?)";
  return { sql, values: [stable, sid, sfk, [...new Set([...columns, 'lastupdated'])].join(), marks, sbefore] };
}

/** To be called before the rows of a reply are stored: from then on, they are laid under what waits again. */
export async function sendAgain(run: Run, updates: ReceivedTables): Promise<void> {
  const sent = kept.get(run.db) ?? [];
  if (!sent.length || !isHere(run)) return;
  const heard = [run.request.newsOf ?? []].flat();
  for (const one of sent) one.isHeard ||= heard.includes(one.sfk);
  const settled = new Set<Sent>();
  for (const [name, rows] of Object.entries(updates)) {
    for (const { changes, own, theirs } of await readMet(run, name, sent, rows)) {
      for (const change of changes) {
        settled.add(change);
        // What bears the time of the user's own edit is what the office has made of that.
        if (timeOf(theirs) === timeOf(own) || !(timeOf(theirs) < change.moment - 1000)) continue;
        const columns = change.sstatus === 'M' && change.sdata ? change.sdata.split(',') : [];
        const lost = columns.filter((column) => isLost(column, changes, own, theirs));
        if (!lost.length) continue;
        await database.delm({ statements: [waitingAgain(change, lost)], db: run.db });
        for (const [cell, text] of change.shared) if (lost.includes(cell)) keepBefore(Number(change.sid), cell, text);
        run.answer.isCut = true;
      }
    }
  }
  kept.set(
    run.db,
    sent.filter((one) => !settled.has(one)),
  );
}
