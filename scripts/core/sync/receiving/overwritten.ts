import { database, type TableName } from '#database/database';
import { keepBefore, type SharedCell, sharedCells, textBefore } from '#records/diary/sharedCells';
import { isHere, type Run } from '../engine/run';
import type { ChangeRow } from '../sending/changes';
import { ByKey, localTable } from './keys';
import type { ReceivedRow, ReceivedTables } from './reply';

/*
 * Colleagues whose phones find the network at the same moment send without having heard of each other, and the office
 * stores what it is sent: whoever comes second lays what his device remembers of the other cells over what the first has
 * just written. So what was sent is kept in mind until the office has shown it again. Where a row comes without it that
 * was edited before, its writer could not know: then it waits to be sent once more.
 */

interface Sent extends ChangeRow {
  scounts: string;
  /** When it went out. */
  moment: number;
  /** Its job's news have been heard since. */
  isHeard: boolean;
  /** What the cells to which several people add said before. */
  before: readonly (readonly [cell: SharedCell, text: string])[];
}

type Row = ReceivedRow;

/** By database, for the phone may have several users. */
const kept = new WeakMap<object, Sent[]>();

const LONGEST = 10 * 60_000;

/** To be called before the office's answer ends the changes that were sent; what it answers is to be called after that. */
export async function keepInMind(run: Run, rows: readonly ChangeRow[], moment: number): Promise<() => void> {
  const ids = rows.flatMap(({ tableID, sstatus, sdata }) => (sstatus === 'M' && sdata ? [tableID] : []));
  if (!ids.length || !isHere(run)) return () => {};
  const query = 'SELECT * FROM Sync WHERE tableID IN (SELECT value FROM json_each(?))';
  const log = await database.qp<ChangeRow & { scounts: string }>({ query, values: [JSON.stringify(ids)], db: run.db });
  const sent = log.map((row): Sent => {
    const cells = row.stable === 'Diary' ? sharedCells.filter((cell) => row.sdata.split(',').includes(cell)) : [];
    const before = cells.map((cell) => [cell, textBefore(Number(row.sid), cell) ?? ''] as const);
    return { ...row, moment, before, isHeard: false };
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

const saysNothing = (value: unknown): boolean => ['', 'N'].includes(String(value ?? '')) || Number(value) === 0;

/** A list of names or a counted figure holds the work of several people; what else was entered must not be gone. */
function isLost(column: string, { scounts }: Sent, own: Row, theirs: Row): boolean {
  if (theirs[column] === undefined || String(theirs[column] ?? '') === String(own[column] ?? '')) return false;
  const isCounted = Array.isArray(JSON.parse(scounts || '{}')[column]);
  const isJoined = isCounted || column === 'rcmarktypeall' || (sharedCells as string[]).includes(column);
  return isJoined || (saysNothing(theirs[column]) && !saysNothing(own[column]));
}

const timeOf = ({ lastupdated }: Row): number => Date.parse(String(lastupdated));

/** To be called before the rows of a reply are stored: from then on, they are laid under what waits again. */
export async function sendAgain(run: Run, updates: ReceivedTables): Promise<void> {
  const sent = kept.get(run.db) ?? [];
  if (!sent.length || !isHere(run)) return;
  const heard = [run.request.newsOf ?? []].flat();
  for (const one of sent) one.isHeard ||= heard.includes(one.sfk);
  const settled = new Set<Sent>();
  for (const [name, rows] of Object.entries(updates)) {
    const table = localTable(name);
    const own = sent.filter(({ stable }) => stable === table);
    const strangers = rows.filter(({ tableID }) => !tableID);
    if (!own.length || !strangers.length) continue;
    const received = new ByKey<Row>(name);
    for (const row of strangers) received.add(row, row);
    const conditions = [{ name: 'tableID', op: 'in', val: own.map(({ sid }) => sid) }] as const;
    const found = (await database.q({ table: table as TableName, conditions, db: run.db })) as object[] as Row[];
    const stored = new Map(found.map((row) => [Number(row.tableID), row]));
    for (const change of own) {
      const row = stored.get(Number(change.sid));
      const isOfName = table !== 'Remcost' || (row?.rcinvent === 'Y') === (name === 'Reminvent');
      const theirs = row && isOfName ? received.find(row) : undefined;
      if (!row || !theirs) continue;
      settled.add(change);
      // What bears the time of the user's own edit is what the office has made of that.
      if (timeOf(theirs) === timeOf(row) || !(timeOf(theirs) < change.moment - 1000)) continue;
      const lost = change.sdata.split(',').filter((column) => isLost(column, change, row, theirs));
      if (!lost.length) continue;
      const { stable, sid, sfk, scounts, before } = change;
      const sql = "INSERT INTO Sync (stable, sid, sfk, sstatus, sdata, scounts) VALUES (?, ?, ?, 'M', ?, ?)";
      await database.delm({ statements: [{ sql, values: [stable, sid, sfk, lost.join(), scounts] }], db: run.db });
      for (const [cell, text] of before) if (lost.includes(cell)) keepBefore(Number(sid), cell, text);
      run.answer.isCut = true;
    }
  }
  kept.set(
    run.db,
    sent.filter((one) => !settled.has(one)),
  );
}
