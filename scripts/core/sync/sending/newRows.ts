import { database, type TableName } from '#database/database';
import { isSharedTable } from '#database/files/files';
import { canSync, syncTables } from '#database/map/syncTables';
import { prepareLogDeletion } from '#database/writing/changeLog';
import { type Change, changedRowKeyOf, isNewJob } from '#database/writing/loggedChange';
import { readTotalsForServer } from '#records/jobs/jobTotals';
import type { SyncRun } from '../run/run';

/*
 * If the reply to a new row is lost, nobody knows whether the server has stored the row. If the row is sent again, the
 * server might store it twice. This is prevented in two ways:
 * - Items, working hours and messages have a client ID. Before they are sent again, the updates of their job are
 *   downloaded. If the row is among them, the server has stored it.
 * - Contacts, charges and most other rows are sent again exactly as they were the first time, because the server can
 *   only recognise them by their contents. Therefore the change log keeps a snapshot of each row that is sent for the
 *   first time (`rowSnapshot`). What the user has changed since, such as a corrected name, is sent after the server has
 *   acknowledged the row.
 */

const isRecognisedByContents = ({ table }: Change): boolean =>
  canSync(table) &&
  !syncTables[table]!.clientIdColumn &&
  !isSharedTable(table) &&
  // A file has a unique name, the check of an item at an appointment (`Claimentity`) has a key of its own, and an event
  // is only an entry in a log. These rows and reference data are simply sent again as they are now.
  !['File', 'Event', 'Claimentity'].includes(table);

export const hasClientId = ({ table }: Change): boolean => !!syncTables[table]?.clientIdColumn;

/**
 * Rows of a new job are left out: the app can't download the updates of a job that the server may not have, so the
 * whole job is sent again.
 */
export function findUnacknowledgedRows(changes: readonly Change[]): Change[] {
  const newJobs = new Set(changes.filter(isNewJob).map(({ job }) => job));
  return changes.filter(({ status, job, sentAt }) => {
    const isSentWithoutReply = status === 'added' && sentAt;
    return isSentWithoutReply && !newJobs.has(job);
  });
}

/**
 * Before items can be sent again, the updates of their job must be downloaded. But if the server has stored contacts or
 * charges without a reply, the updates contain these as well, and this device would store them a second time. So
 * contacts and charges are sent again first.
 */
function findRowsToRepeatLater(changes: readonly Change[]): ReadonlySet<string> {
  const unacknowledgedRows = findUnacknowledgedRows(changes);
  const mustSendOthersFirst = unacknowledgedRows.some(isRecognisedByContents);
  return new Set(mustSendOthersFirst ? unacknowledgedRows.filter(hasClientId).map(changedRowKeyOf) : []);
}

function findNewRows(changes: readonly Change[]): Change[] {
  const deletedRows = new Set(changes.filter(({ status }) => status === 'deleted').map(changedRowKeyOf));
  return changes.filter((change) => change.status === 'added' && !deletedRows.has(changedRowKeyOf(change)));
}

const findRowsWithSnapshot = (newRows: readonly Change[]): ReadonlySet<string> =>
  new Set(newRows.filter(({ rowSnapshot }) => rowSnapshot).map(changedRowKeyOf));

const findEditsOf = (newRows: { has(rowKey: string): boolean }, changes: readonly Change[]): Change[] =>
  changes.filter((change) => change.status === 'changed' && newRows.has(changedRowKeyOf(change)));

async function readSnapshots(
  { db }: SyncRun,
  table: string,
  newRows: readonly Change[],
): Promise<ReadonlyMap<string, Change['rowSnapshot']>> {
  const rowIds = newRows.map(({ rowId }) => rowId);
  const conditions = [{ name: 'tableID', op: 'in', val: rowIds } as const];
  const rows = await database.q({ table: table as TableName, conditions, db });
  const totalsOfJobs = table === 'Removal' ? await readTotalsForServer(rowIds, db) : undefined;
  // A snapshot doesn't include the row ID, because a backup of the change log may be restored on another device.
  return new Map(
    rows.map(({ tableID: rowId, ...contents }) => [String(rowId), { ...contents, ...totalsOfJobs?.get(rowId) }]),
  );
}

async function addSnapshots(run: SyncRun, newRows: readonly Change[]): Promise<Change[]> {
  const newRowsWithSnapshots: Change[] = [];
  for (const table of new Set(newRows.map((change) => change.table))) {
    const rowsOfTable = newRows.filter((change) => change.table === table);
    const snapshotsById = await readSnapshots(run, table, rowsOfTable);
    newRowsWithSnapshots.push(...rowsOfTable.map((row) => ({ ...row, rowSnapshot: snapshotsById.get(row.rowId) })));
  }
  return newRowsWithSnapshots;
}

function findNeverSentRows(changes: readonly Change[]): ReadonlyMap<string, Change> {
  const newRows = findNewRows(changes);
  const rowsWithSnapshot = findRowsWithSnapshot(newRows);
  const isNeverSent = (row: Change) => !rowsWithSnapshot.has(changedRowKeyOf(row)) && !row.sentAt;
  const neverSentRows = newRows.filter((row) => isNeverSent(row) && isRecognisedByContents(row));
  return new Map(neverSentRows.map((row) => [changedRowKeyOf(row), row]));
}

/** Returns the rows with their snapshots, by the ID of the change. */
async function storeSnapshotsBeforeFirstSending(
  run: SyncRun,
  changes: readonly Change[],
): Promise<ReadonlyMap<number, Change>> {
  const neverSentRows = findNeverSentRows(changes);
  const newRowsWithSnapshots = await addSnapshots(run, [...neverSentRows.values()]);
  const statements = newRowsWithSnapshots.map(({ changeId, rowSnapshot }) => ({
    sql: 'UPDATE Sync SET sdata = ? WHERE tableID = ?',
    values: [rowSnapshot ? JSON.stringify(rowSnapshot) : '', changeId],
  }));
  // The snapshots already include the user's edits of these rows.
  const editIds = findEditsOf(neverSentRows, changes).map(({ changeId }) => changeId);
  if (newRowsWithSnapshots.length)
    await database.delm({ statements: [...statements, prepareLogDeletion(editIds)], db: run.db });
  return new Map(newRowsWithSnapshots.map((row) => [row.changeId, row]));
}

function findChangesToSendLater(changes: readonly Change[]): ReadonlySet<Change> {
  const rowsToRepeatLater = findRowsToRepeatLater(changes);
  const rowsWithSnapshot = findRowsWithSnapshot(findNewRows(changes));
  return new Set([
    ...changes.filter((change) => rowsToRepeatLater.has(changedRowKeyOf(change))),
    ...findEditsOf(rowsWithSnapshot, changes),
  ]);
}

/** Call this before new rows are sent, because it also stores their snapshots. */
export async function selectSendableChanges(run: SyncRun, changes: readonly Change[]): Promise<Change[]> {
  const newRowsWithSnapshots = await storeSnapshotsBeforeFirstSending(run, changes);
  const changesToSendLater = findChangesToSendLater(changes);
  if (changesToSendLater.size) run.syncResult.needsAnotherRequest = true;
  return changes
    .filter((change) => !changesToSendLater.has(change))
    .map((change) => newRowsWithSnapshots.get(change.changeId) ?? change);
}

/**
 * The sent row already contains these edits. Call this only after the updates of the row's job were downloaded,
 * immediately before the row is read. If the updates show that the server already has the row, only the edits are sent,
 * so they must stay in the change log.
 */
export async function deleteEditsOfNeverSentRows({ db }: SyncRun, changes: readonly Change[]): Promise<void> {
  const isNeverSent = ({ status, sentAt }: Change) => status === 'added' && !sentAt;
  const neverSentRows = changes.filter((change) => isNeverSent(change) && hasClientId(change));
  const edits = findEditsOf(new Set(neverSentRows.map(changedRowKeyOf)), changes);
  const statement = prepareLogDeletion(edits.map(({ changeId }) => changeId));
  if (edits.length) await database.delm({ statements: [statement], db });
}

/**
 * Call this after the server has refused changes. Then the server certainly doesn't have them, so new rows needn't be
 * sent again with the same contents.
 */
export async function markAsNotSent({ db }: SyncRun, changes: readonly Change[]): Promise<void> {
  // An entry with an empty `lastupdated` wasn't sent. For a new row (status "A"), `sdata` has the snapshot.
  const sql = `UPDATE Sync SET lastupdated = '', sdata = iif(sstatus = 'A', '', sdata)
    WHERE tableID IN (SELECT value FROM json_each(?))`;
  const changeIds = changes.map(({ changeId }) => changeId);
  if (changeIds.length) await database.delm({ statements: [{ sql, values: [JSON.stringify(changeIds)] }], db });
}
