import { type Db, database, type TableName } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Taken } from '#database/rows';
import type { Statement } from '#device/sql/sql';
import { groupBy } from '#values/lists';
import { isHere, type Run } from '../engine/run';
import { ByKey, isSame, localTable } from '../receiving/keys';
import type { ReceivedRow, ReceivedTables } from '../receiving/reply';
import type { JobsEntry } from '../wire/request';
import { joinOf } from './joins';
import { timeOf } from './memory';

/*
 * Colleagues whose phones find the network at the same moment send without having heard of each other, and the office
 * stores what it is sent: whoever comes second lays what his device remembers of the other cells over what the first has
 * just written. So what the office has taken is kept until its row, or the news of its job, have come. Where a row comes
 * without it that was edited before, its writer could not know: then it waits to be sent once more.
 */

/** The jobs in which a colleague may have written over what was sent. */
export const jobsInDoubt = async (db: Db): Promise<string[]> =>
  (await database.qp<{ sfk: string }>({ query: 'SELECT DISTINCT sfk FROM Taken', db })).map(({ sfk }) => sfk);

interface Met {
  changes: Taken[];
  own: ReceivedRow;
  theirs: ReceivedRow;
}

/** The stored rows of these changes that come again, each with what came. */
async function readMet(run: Run, name: string, taken: readonly Taken[], rows: readonly ReceivedRow[]): Promise<Met[]> {
  const table = localTable(name);
  const changes = groupBy(
    taken.filter(({ stable }) => stable === table),
    ({ sid }) => sid,
  );
  const { status } = syncTables[name] ?? {};
  const strangers = rows.filter((row) => !row.tableID && row[status ?? ''] !== 'D');
  if (!changes.size || !strangers.length) return [];
  const received = new ByKey<ReceivedRow>(name);
  for (const row of strangers) received.add(row, row);
  const conditions = [{ name: 'tableID', op: 'in', val: [...changes.keys()] }] as const;
  const stored = (await database.q({ table: table as TableName, conditions, db: run.db })) as object[] as ReceivedRow[];
  return stored.flatMap((own) => {
    const isOfName = table !== 'Remcost' || (own.rcinvent === 'Y') === (name === 'Reminvent');
    const theirs = isOfName && received.find(own);
    return theirs ? { changes: changes.get(String(own.tableID)) ?? [], own, theirs } : [];
  });
}

type Known = Readonly<Record<string, readonly string[]>>;

/**
 * What was added to a list or a count is lost in whatever else stands there. Any other cell is, when it says again what it
 * said before. Nothing is where the office has what it got: this device may have gone on since.
 */
function isLost(column: string, { changes, own, theirs }: Met): boolean {
  if (theirs[column] === undefined || isSame(theirs[column], own[column])) return false;
  const known = changes.map(({ sbefore }) => (JSON.parse(sbefore || '{}') as Known)[column] ?? []);
  const says = (texts: readonly string[]) => texts.some((text) => isSame(theirs[column], text));
  if (known.some(([, ...sent]) => says(sent))) return false;
  return (
    column === 'rcmarktypeall' ||
    !!joinOf(column) ||
    isSame(theirs[column], '') ||
    changes.some(({ skinds }) => JSON.parse(skinds || '{}')[column] === 'counted') ||
    known.some(([before]) => before !== undefined && says([before]))
  );
}

/** The change as it waits again, of these columns: the office has only what was there before it. */
function waitingAgain({ stable, sid, sfk, skinds, sbefore }: Taken, columns: readonly string[]): Statement {
  const known = Object.entries(JSON.parse(sbefore || '{}') as Known).map(([column, said]) => [
    column,
    said.slice(0, 1),
  ]);
  const sql = "INSERT INTO Sync (stable, sid, sfk, sstatus, sdata, skinds, sbefore) VALUES (?, ?, ?, 'M', ?, ?, ?)";
  const names = [...new Set([...columns, 'lastupdated'])].join();
  return { sql, values: [stable, sid, sfk, names, skinds, JSON.stringify(Object.fromEntries(known))] };
}

/** To be called before the rows of a reply are stored: from then on, they are laid under what waits again. */
export async function sendAgain(run: Run, updates: ReceivedTables, asked: readonly JobsEntry[]): Promise<void> {
  if (!isHere(run)) return;
  const taken = await database.qp<Taken>({ query: 'SELECT * FROM Taken', db: run.db });
  if (!taken.length) return;
  const jobs = new Set<unknown>(asked.map(({ Rpid }) => Rpid));
  const over = new Set(taken.filter(({ sfk }) => jobs.has(sfk)));
  const statements: Statement[] = [];
  for (const [name, rows] of Object.entries(updates)) {
    for (const met of await readMet(run, name, taken, rows)) {
      for (const change of met.changes) {
        over.add(change);
        // What bears the time of the user's own edit is what the office has made of that.
        if (timeOf(met.theirs) === timeOf(met.own)) continue;
        // Who has heard of the change has written no earlier than in the second in which it went out.
        if (!(timeOf(met.theirs) < Date.parse(change.lastupdated))) continue;
        const lost = change.sdata.split(',').filter((column) => isLost(column, met));
        if (lost.length) statements.push(waitingAgain(change, lost));
      }
    }
  }
  if (statements.length) run.answer.isCut = true;
  const ids = JSON.stringify([...over].map(({ tableID }) => tableID));
  const forget = `DELETE FROM Taken WHERE tableID IN (SELECT value FROM json_each(?))
    OR sfk NOT IN (SELECT rnumber FROM Removal)`;
  await database.delm({ statements: [...statements, { sql: forget, values: [ids] }], db: run.db });
}
