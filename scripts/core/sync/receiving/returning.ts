import { database } from '#database/database';
import { enteredCells } from '#database/map/enteredCells';
import type { Diary, Remcost } from '#database/rows';
import type { Statement } from '#device/sql/sql';
import { putBack } from '#records/diary/crewNames';
import { remcost } from '#records/items/remcost';
import type { AppEvents } from '#session/events';
import { shownHours } from '#session/formats/figures';
import { isHere, type Run } from '../engine/run';
import { ByKey, isBlank, localTable } from './keys';
import type { ReceivedRow } from './reply';

/*
 * Of two colleagues, one may delete what the other works in. His work stays, whoever sends first: what is deleted here,
 * and was worked in before the office has heard of that, comes back.
 */

interface Deletion {
  sid: string;
  /** What was entered in the row when it was deleted. */
  before: Readonly<Record<string, string>>;
  /** What was changed here before that, and never sent: an empty name stands for all of it. */
  own: readonly string[];
}

async function readDeletions({ db }: Run, name: string, sent: readonly number[]): Promise<ByKey<Deletion>> {
  const entries = await database.qp<{ sid: string; sdata: string; scounts: string; own: string | null }>({
    query: `SELECT sid, sdata, scounts, (SELECT group_concat(sdata) FROM Sync AS earlier
        WHERE earlier.stable = Sync.stable AND earlier.sid = Sync.sid AND sstatus = 'M') AS own
      FROM Sync WHERE stable = ? AND sstatus = 'D' AND scounts != '' AND sdata != ''
      AND tableID NOT IN (SELECT value FROM json_each(?))`,
    values: [localTable(name), JSON.stringify(sent)],
    db,
  });
  const deletions = new ByKey<Deletion>(name);
  for (const { sid, sdata, scounts, own } of entries)
    deletions.add(JSON.parse(sdata), { sid, before: JSON.parse(scounts), own: own?.split(',') ?? [] });
  return deletions;
}

/** An office may write a figure in its own way, and none as a zero. */
const isSame = (one: unknown, other: unknown): boolean =>
  String(one ?? '') === String(other ?? '') || Number(one) === Number(other);

/** What the app works out itself of materials that follow from the inventory. */
const rebuilt = ['rcdesc', 'rcest', 'rcact'];

/** Marks move when the list of their checks changes: then nobody has ticked this piece. */
function workIn(row: ReceivedRow, { before, own }: Deletion): string[] {
  if (own.includes('')) return [];
  const silent = row.rcautocreate === 'Y' ? [...own, ...rebuilt] : own;
  const changed = Object.keys(before).filter(
    (column) => row[column] !== undefined && !silent.includes(column) && !isSame(row[column], before[column]),
  );
  return changed.includes('rcmarktypeall') ? changed.filter((column) => !column.startsWith('rcmark')) : changed;
}

const times = ['rcstart', 'rcfinish', 'rcbreaks', 'rcact'];

/** Whether somebody only got the times of his entry with the others of its crew. */
async function isCrewTime({ db }: Run, row: ReceivedRow, work: readonly string[], entries: readonly ReceivedRow[]) {
  if (isBlank(row.ddid) || !work.every((column) => times.includes(column))) return false;
  const conditions = [{ name: 'ddid', op: 'key', val: String(row.ddid) }] as const;
  const [stored] = await database.q({ table: 'Diary', conditions, db });
  const entry: Partial<Diary> = { ...stored, ...entries.find(({ ddid }) => ddid === row.ddid) };
  return row.rcfinish ? row.rcfinish === entry.ddfinish : isSame(row.rcact || 0, entry.ddhoursact || 0);
}

const CREW_TIME =
  'You have taken somebody off to whom a colleague has given the hours of the crew:\n\n%1\n\nIf he has worked, please add him again.';

interface Disputed {
  /** By local table. */
  returned: Record<string, number[]>;
  gone: Readonly<Record<string, readonly ReceivedRow[]>>;
  settled: number[];
  notices: AppEvents['notice'][];
}

/** Gives the rows that come back their row ids again. The entries of the log that this settles are never sent. */
export async function findReturning(
  run: Run,
  name: string,
  strangers: readonly ReceivedRow[],
  { settled, returned, notices }: Disputed,
  entries: readonly ReceivedRow[] = [],
): Promise<void> {
  const table = localTable(name);
  if (!strangers.length || !enteredCells[table]) return;
  const deletions = await readDeletions(run, name, settled);
  const lost: string[] = [];
  const back: string[] = [];
  for (const row of strangers) {
    const deletion = deletions.find(row);
    const work = deletion ? workIn(row, deletion) : [];
    if (!deletion || !work.length) continue;
    if (table === 'Remcost' && (await isCrewTime(run, row, work, entries))) {
      if (Number(row.rcact)) lost.push(`${row.rpidnumber}, ${row.rcno}: ${shownHours(String(row.rcact))}`);
      continue;
    }
    row.tableID = deletion.sid;
    back.push(deletion.sid);
  }
  if (lost.length) notices.push({ title: 'Hours Deleted', text: CREW_TIME, params: lost.join('\n') });
  if (!back.length) return;
  const query = 'SELECT tableID FROM Sync WHERE stable = ? AND sid IN (SELECT value FROM json_each(?))';
  const log = await database.qp<{ tableID: number }>({ query, values: [table, JSON.stringify(back)], db: run.db });
  settled.push(...log.map(({ tableID }) => tableID));
  returned[table] = [...(returned[table] ?? []), ...back.map(Number)];
}

/** Before the received rows are written into them. */
export const roomForReturned = ({ returned }: Disputed): Statement[] =>
  Object.entries(returned).map(([table, ids]) => ({
    sql: `INSERT OR IGNORE INTO ${table} (tableID) SELECT value FROM json_each(?)`,
    values: [JSON.stringify(ids)],
  }));

/** Lines that a colleague has deleted, or the user, and that may have stayed for their hours. */
export const disputedLines = ({ returned, gone }: Disputed): number[] => [
  ...(returned.Remcost ?? []),
  ...(gone.Remcost ?? []).map(({ tableID }) => Number(tableID)),
];

/** Whose line has stayed is one of the crew again. */
export async function followLines(run: Run, ids: readonly number[]): Promise<void> {
  if (!ids.length || !isHere(run)) return;
  for (const line of await remcost.getByTids([...ids])) if (line) await putBack(line as Remcost);
}
