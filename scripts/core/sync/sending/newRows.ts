import { database, type TableName } from '#database/database';
import { isCodeTable } from '#database/files/files';
import { canSync, syncTables } from '#database/map/syncTables';
import { prepareLogDeletion } from '#database/writing/changeLog';
import { readTotalsForOffice } from '#records/jobs/jobTotals';
import type { SyncRun } from '../run/run';
import { type ChangeRow, isNewJob, recordKeyOf } from './changeRow';

/*
 * The office may have a new row whose answer was lost. One with a mark is looked for before it goes again. One without it the
 * office can know again only by what the row says: so it goes out each time as it did first, and what was changed since
 * follows when the office has answered. The change log keeps it with the entry of the new row, without its row id: a backup
 * may bring it to another device.
 */

const isUnmarked = ({ stable }: ChangeRow): boolean =>
  canSync(stable) &&
  !syncTables[stable]!.clientIdColumn &&
  !isCodeTable(stable) &&
  !['File', 'Event', 'Claimentity'].includes(stable);

export const hasClientId = ({ stable }: ChangeRow): boolean => !!syncTables[stable]?.clientIdColumn;

/** The new rows that have gone out and got no answer. Of a new job nothing comes as news: it goes again as a whole. */
export function findUnacknowledgedRows(rows: readonly ChangeRow[]): ChangeRow[] {
  const newJobs = new Set(rows.filter(isNewJob).map(({ sfk }) => sfk));
  return rows.filter(({ sstatus, sfk, lastupdated }) => sstatus === 'A' && lastupdated && !newJobs.has(sfk));
}

/**
 * The news in which rows are looked for by their marks would bring those without one a second time. So these get their keys
 * first, and the others wait: here are their names.
 */
function afterOthers(rows: readonly ChangeRow[]): ReadonlySet<string> {
  const lost = findUnacknowledgedRows(rows);
  return new Set(lost.some(isUnmarked) ? lost.filter(hasClientId).map(recordKeyOf) : []);
}

/** Answers the entries with their rows as they are now, and keeps those for the next try. What they cover leaves the log. */
async function logAsSent(
  run: SyncRun,
  entries: readonly ChangeRow[],
  covered: readonly ChangeRow[],
): Promise<ChangeRow[]> {
  const kept: ChangeRow[] = [];
  for (const table of new Set(entries.map(({ stable }) => stable))) {
    const own = entries.filter(({ stable }) => stable === table);
    const ids = own.map(({ sid }) => sid);
    const conditions = [{ name: 'tableID', op: 'in', val: ids } as const];
    const rows = await database.q({ table: table as TableName, conditions, db: run.db });
    const counted = table === 'Removal' ? await readTotalsForOffice(ids, run.db) : undefined;
    const texts = new Map(
      rows.map(({ tableID, ...said }) => [String(tableID), JSON.stringify({ ...said, ...counted?.get(tableID) })]),
    );
    kept.push(...own.map((entry) => ({ ...entry, sdata: texts.get(entry.sid) ?? '' })));
  }
  const statements = [
    ...kept.map(({ tableID, sdata }) => ({
      sql: 'UPDATE Sync SET sdata = ? WHERE tableID = ?',
      values: [sdata, tableID],
    })),
    prepareLogDeletion(covered.map(({ tableID }) => tableID)),
  ];
  if (kept.length) await database.delm({ statements, db: run.db });
  return kept;
}

/** The changes that can go now; those that must wait for an answer to an earlier message are left out. */
export async function selectSendableChanges(run: SyncRun, rows: readonly ChangeRow[]): Promise<ChangeRow[]> {
  const deleted = new Set(rows.filter(({ sstatus }) => sstatus === 'D').map(recordKeyOf));
  const added = rows.filter((row) => row.sstatus === 'A' && !deleted.has(recordKeyOf(row)));
  // What an earlier version has kept still goes first, whatever its table.
  const again = new Set(added.filter(({ sdata }) => sdata).map(recordKeyOf));
  const isFresh = (row: ChangeRow) => !again.has(recordKeyOf(row)) && !row.lastupdated && isUnmarked(row);
  const fresh = new Map(added.filter(isFresh).map((row) => [recordKeyOf(row), row]));
  // What was changed before a new row goes out first, goes with it.
  const covered = rows.filter((row) => row.sstatus === 'M' && fresh.has(recordKeyOf(row)));
  const kept = new Map((await logAsSent(run, [...fresh.values()], covered)).map((row) => [row.tableID, row]));
  const late = afterOthers(rows);
  const going = rows.filter(
    (row) => !late.has(recordKeyOf(row)) && (row.sstatus !== 'M' || !again.has(recordKeyOf(row))),
  );
  if (going.length < rows.length) run.syncResult.needsAnotherRequest = true;
  return going.map((row) => kept.get(row.tableID) ?? row);
}

/**
 * What was changed in a new row with a mark before it first goes out, goes with it. To be called right before it is read: until
 * then, news may bring the row as the office has it, and what was changed is all that is left to send.
 */
export async function deleteCoveredChanges({ db }: SyncRun, rows: readonly ChangeRow[]): Promise<void> {
  const isFresh = (row: ChangeRow) => row.sstatus === 'A' && !row.lastupdated && hasClientId(row);
  const fresh = new Set(rows.filter(isFresh).map(recordKeyOf));
  const covered = rows.filter((row) => row.sstatus === 'M' && fresh.has(recordKeyOf(row)));
  if (covered.length)
    await database.delm({ statements: [prepareLogDeletion(covered.map(({ tableID }) => tableID))], db });
}

/** What the office has refused it does not have: the next try may say something else. */
export async function markAsNotSent({ db }: SyncRun, rows: readonly ChangeRow[]): Promise<void> {
  const sql = `UPDATE Sync SET lastupdated = '', sdata = iif(sstatus = 'A', '', sdata)
    WHERE tableID IN (SELECT value FROM json_each(?))`;
  const ids = rows.map(({ tableID }) => tableID);
  if (ids.length) await database.delm({ statements: [{ sql, values: [JSON.stringify(ids)] }], db });
}
