import { type Db, database } from '#database/database';
import type { Taken } from '#database/rows';
import type { Statement } from '#device/sql/sql';
import { isHere, type Run } from '../engine/run';
import { isSame } from '../receiving/keys';
import { joinOf } from './joins';
import { knownIn, timeOf } from './memory';

/*
 * Colleagues whose phones find the network at the same moment send without having heard of each other, and the office
 * stores what it is sent: whoever comes second lays what his device remembers of the other cells over what the first has
 * just written. So what the office has taken is kept until the news of its job have come. Where a row comes without it that
 * was edited before, its writer could not know: then it waits to be sent once more.
 */

/** The jobs in which a colleague may have written over what was sent. */
export const jobsInDoubt = async (db: Db): Promise<string[]> =>
  (await database.qp<{ sfk: string }>({ query: 'SELECT DISTINCT sfk FROM Taken', db })).map(({ sfk }) => sfk);

export const readTaken = async (run: Run): Promise<readonly Taken[]> =>
  isHere(run) ? database.qp<Taken>({ query: 'SELECT * FROM Taken', db: run.db }) : [];

type Row = Readonly<Record<string, unknown>>;

/**
 * What was added to a list or a count is lost in whatever else stands there. Any other cell is, when it says again what it
 * said before. Nothing is where the office has what it got: this device may have gone on since.
 */
function isLost(column: string, changes: readonly Taken[], own: Row, theirs: Row): boolean {
  if (theirs[column] === undefined || isSame(theirs[column], own[column])) return false;
  const known = changes.map((change) => knownIn(change, column));
  const says = (texts: readonly string[]) => texts.some((text) => isSame(theirs[column], text));
  if (known.some(([, ...sent]) => says(sent))) return false;
  return (
    column === 'rcmarktypeall' ||
    !!joinOf(column) ||
    isSame(theirs[column], '') ||
    changes.some(({ skinds }) => JSON.parse(skinds || '{}')[column] === 'counted') ||
    known.some((texts) => says(texts.slice(0, 1)))
  );
}

/** The changes of a row as they wait again: of these columns, the office has only what was there before. */
export function overwritten(changes: readonly Taken[], own: Row, theirs: Row): Taken[] {
  // What bears the time of the user's own edit is what the office has made of that.
  if (timeOf(theirs) === timeOf(own)) return [];
  return changes.flatMap((change) => {
    // Who has heard of the change has written no earlier than in the second in which it went out.
    if (!(timeOf(theirs) < Date.parse(change.lastupdated))) return [];
    const lost = change.sdata.split(',').filter((column) => isLost(column, changes, own, theirs));
    const known = lost.map((column) => [column, knownIn(change, column).slice(0, 1)]);
    const sdata = [...new Set([...lost, 'lastupdated'])].join();
    return lost.length ? { ...change, sdata, sbefore: JSON.stringify(Object.fromEntries(known)), lastupdated: '' } : [];
  });
}

/** For the transaction that stores the office's news of these changes: what is lost waits again. */
export const seen = (changes: readonly Taken[], lost: readonly Taken[] = []): Statement[] => [
  ...lost.map(({ stable, sid, sfk, sdata, skinds, sbefore }) => ({
    sql: "INSERT INTO Sync (stable, sid, sfk, sstatus, sdata, skinds, sbefore) VALUES (?, ?, ?, 'M', ?, ?, ?)",
    values: [stable, sid, sfk, sdata, skinds, sbefore],
  })),
  {
    sql: 'DELETE FROM Taken WHERE tableID IN (SELECT value FROM json_each(?)) OR sfk NOT IN (SELECT rnumber FROM Removal)',
    values: [JSON.stringify(changes.map(({ tableID }) => tableID))],
  },
];
