import { database, type TableName } from '#database/database';
import { isCodeTable } from '#database/files/files';
import { canSync, syncTables } from '#database/map/syncTables';
import { prepareLogDeletion } from '#database/writing/changeLog';
import { type Change, changedRowOf, isNewJob } from '#database/writing/loggedChange';
import { readTotalsForOffice } from '#records/jobs/jobTotals';
import type { SyncRun } from '../run/run';

/*
 * The office may have a new row whose answer was lost. One with a mark is looked for before it goes again. One without it the
 * office can know again only by what the row says: so it goes out each time as it did first, and what was changed since
 * follows when the office has answered. The change log keeps it with the entry of the new row, without its row id: a backup
 * may bring it to another device.
 */

const isUnmarked = ({ table }: Change): boolean =>
  canSync(table) &&
  !syncTables[table]!.clientIdColumn &&
  !isCodeTable(table) &&
  !['File', 'Event', 'Claimentity'].includes(table);

export const hasClientId = ({ table }: Change): boolean => !!syncTables[table]?.clientIdColumn;

/** The new rows that have gone out and got no answer. Of a new job nothing comes as news: it goes again as a whole. */
export function findUnacknowledgedRows(rows: readonly Change[]): Change[] {
  const newJobs = new Set(rows.filter(isNewJob).map(({ job }) => job));
  return rows.filter(({ status, job, sentAt }) => status === 'added' && sentAt && !newJobs.has(job));
}

/**
 * The news in which rows are looked for by their marks would bring those without one a second time. So these get their keys
 * first, and the others wait: here are their names.
 */
function afterOthers(rows: readonly Change[]): ReadonlySet<string> {
  const lost = findUnacknowledgedRows(rows);
  return new Set(lost.some(isUnmarked) ? lost.filter(hasClientId).map(changedRowOf) : []);
}

/** Answers the entries with their rows as they are now, and keeps those for the next try. What they cover leaves the log. */
async function logAsSent(run: SyncRun, entries: readonly Change[], covered: readonly Change[]): Promise<Change[]> {
  const kept: Change[] = [];
  for (const table of new Set(entries.map((entry) => entry.table))) {
    const own = entries.filter((entry) => entry.table === table);
    const ids = own.map(({ rowId }) => rowId);
    const conditions = [{ name: 'tableID', op: 'in', val: ids } as const];
    const rows = await database.q({ table: table as TableName, conditions, db: run.db });
    const counted = table === 'Removal' ? await readTotalsForOffice(ids, run.db) : undefined;
    const rowsById = new Map(
      rows.map(({ tableID, ...said }) => [String(tableID), { ...said, ...counted?.get(tableID) }]),
    );
    kept.push(...own.map((entry) => ({ ...entry, loggedRow: rowsById.get(entry.rowId) })));
  }
  const statements = [
    ...kept.map(({ entryId, loggedRow }) => ({
      sql: 'UPDATE Sync SET sdata = ? WHERE tableID = ?',
      values: [loggedRow ? JSON.stringify(loggedRow) : '', entryId],
    })),
    prepareLogDeletion(covered.map(({ entryId }) => entryId)),
  ];
  if (kept.length) await database.delm({ statements, db: run.db });
  return kept;
}

/** The changes that can go now; those that must wait for an answer to an earlier message are left out. */
export async function selectSendableChanges(run: SyncRun, rows: readonly Change[]): Promise<Change[]> {
  const deleted = new Set(rows.filter(({ status }) => status === 'deleted').map(changedRowOf));
  const added = rows.filter((row) => row.status === 'added' && !deleted.has(changedRowOf(row)));
  // What an earlier version has kept still goes first, whatever its table.
  const again = new Set(added.filter(({ loggedRow }) => loggedRow).map(changedRowOf));
  const isFresh = (row: Change) => !again.has(changedRowOf(row)) && !row.sentAt && isUnmarked(row);
  const fresh = new Map(added.filter(isFresh).map((row) => [changedRowOf(row), row]));
  // What was changed before a new row goes out first, goes with it.
  const covered = rows.filter((row) => row.status === 'changed' && fresh.has(changedRowOf(row)));
  const kept = new Map((await logAsSent(run, [...fresh.values()], covered)).map((row) => [row.entryId, row]));
  const late = afterOthers(rows);
  const going = rows.filter(
    (row) => !late.has(changedRowOf(row)) && (row.status !== 'changed' || !again.has(changedRowOf(row))),
  );
  if (going.length < rows.length) run.syncResult.needsAnotherRequest = true;
  return going.map((row) => kept.get(row.entryId) ?? row);
}

/**
 * What was changed in a new row with a mark before it first goes out, goes with it. To be called right before it is read: until
 * then, news may bring the row as the office has it, and what was changed is all that is left to send.
 */
export async function deleteCoveredChanges({ db }: SyncRun, rows: readonly Change[]): Promise<void> {
  const isFresh = (row: Change) => row.status === 'added' && !row.sentAt && hasClientId(row);
  const fresh = new Set(rows.filter(isFresh).map(changedRowOf));
  const covered = rows.filter((row) => row.status === 'changed' && fresh.has(changedRowOf(row)));
  if (covered.length)
    await database.delm({ statements: [prepareLogDeletion(covered.map(({ entryId }) => entryId))], db });
}

/** What the office has refused it does not have: the next try may say something else. */
export async function markAsNotSent({ db }: SyncRun, rows: readonly Change[]): Promise<void> {
  const sql = `UPDATE Sync SET lastupdated = '', sdata = iif(sstatus = 'A', '', sdata)
    WHERE tableID IN (SELECT value FROM json_each(?))`;
  const ids = rows.map(({ entryId }) => entryId);
  if (ids.length) await database.delm({ statements: [{ sql, values: [JSON.stringify(ids)] }], db });
}
