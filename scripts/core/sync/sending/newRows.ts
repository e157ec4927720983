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
 *   first time (`rowSnapshot`). What the user has changed since is sent after the server has acknowledged the row.
 *
 * Files, events, the results of checks and reference data need neither. They are simply sent again as they are now.
 */

/** Whether the server can recognise a new row of this table only by its contents. */
const isRecognisedByContents = ({ table }: Change): boolean =>
  canSync(table) &&
  !syncTables[table]!.clientIdColumn &&
  !isSharedTable(table) &&
  // A file has a unique name, the check of an item at an appointment (`Claimentity`) has a key of its own, and an event
  // is only an entry in a log.
  !['File', 'Event', 'Claimentity'].includes(table);

/** Whether the rows of this table have a client ID, by which the server recognises a new row. */
export const hasClientId = ({ table }: Change): boolean => !!syncTables[table]?.clientIdColumn;

/**
 * Returns the new rows that were sent without a reply, so that the server may have stored them. Rows of a new job are
 * left out: the app can't download the updates of a job that the server may not have, so the whole job is sent again.
 */
export function findUnacknowledgedRows(changes: readonly Change[]): Change[] {
  const newJobs = new Set(changes.filter(isNewJob).map(({ job }) => job));
  return changes.filter(({ status, job, sentAt }) => {
    const isSentWithoutReply = status === 'added' && sentAt;
    return isSentWithoutReply && !newJobs.has(job);
  });
}

/**
 * Returns the new rows with a client ID, such as items, that have to wait for others, as "Remcost/12". Before they can
 * be sent again, the updates of their job must be downloaded. But if the server has stored contacts or charges without
 * a reply, the updates contain these as well, and this device would store them a second time. So contacts and charges
 * are sent again first.
 */
function findRowsToRepeatLater(changes: readonly Change[]): ReadonlySet<string> {
  const unacknowledgedRows = findUnacknowledgedRows(changes);
  const mustSendOthersFirst = unacknowledgedRows.some(isRecognisedByContents);
  return new Set(mustSendOthersFirst ? unacknowledgedRows.filter(hasClientId).map(changedRowKeyOf) : []);
}

/** Returns the changes that add a row, except for rows that the user has deleted again. */
function findNewRows(changes: readonly Change[]): Change[] {
  const deletedRows = new Set(changes.filter(({ status }) => status === 'deleted').map(changedRowKeyOf));
  return changes.filter((change) => change.status === 'added' && !deletedRows.has(changedRowKeyOf(change)));
}

/**
 * Returns those of the new rows of which the change log has a snapshot, as "Custcon/12". These rows may have been sent
 * before. They are sent again exactly like the snapshot, because the server can only recognise them by their contents.
 */
const findRowsWithSnapshot = (newRows: readonly Change[]): ReadonlySet<string> =>
  new Set(newRows.filter(({ rowSnapshot }) => rowSnapshot).map(changedRowKeyOf));

/** Returns what the user has changed in these new rows after adding them. */
const findEditsOf = (newRows: { has(rowKey: string): boolean }, changes: readonly Change[]): Change[] =>
  changes.filter((change) => change.status === 'changed' && newRows.has(changedRowKeyOf(change)));

/** Returns a snapshot of each of these new rows, with its present contents, by row ID. All rows are in one table. */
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

/** Returns these new rows, each with a snapshot of its present contents (`rowSnapshot`). */
async function addSnapshots(run: SyncRun, newRows: readonly Change[]): Promise<Change[]> {
  const newRowsWithSnapshots: Change[] = [];
  for (const table of new Set(newRows.map((change) => change.table))) {
    const rowsOfTable = newRows.filter((change) => change.table === table);
    const snapshotsById = await readSnapshots(run, table, rowsOfTable);
    newRowsWithSnapshots.push(...rowsOfTable.map((row) => ({ ...row, rowSnapshot: snapshotsById.get(row.rowId) })));
  }
  return newRowsWithSnapshots;
}

/**
 * Returns the new rows that have never been sent, and that the server can only recognise by their contents. Each is
 * given with its key, such as "Custcon/12".
 */
function findNeverSentRows(changes: readonly Change[]): ReadonlyMap<string, Change> {
  const newRows = findNewRows(changes);
  const rowsWithSnapshot = findRowsWithSnapshot(newRows);
  const isNeverSent = (row: Change) => !rowsWithSnapshot.has(changedRowKeyOf(row)) && !row.sentAt;
  const neverSentRows = newRows.filter((row) => isNeverSent(row) && isRecognisedByContents(row));
  return new Map(neverSentRows.map((row) => [changedRowKeyOf(row), row]));
}

/**
 * Stores a snapshot of new rows, such as contacts, in the change log before they are sent for the first time. If the
 * reply is lost, the rows can be sent again exactly like the snapshot, so that the server recognises them. Returns the
 * new rows with their snapshots, by the ID of the change.
 */
async function storeSnapshotsBeforeFirstSending(
  run: SyncRun,
  changes: readonly Change[],
): Promise<ReadonlyMap<number, Change>> {
  const neverSentRows = findNeverSentRows(changes);
  const newRowsWithSnapshots = await addSnapshots(run, [...neverSentRows.values()]);
  // In the change log (`Sync`), the snapshot of a new row is in the column `sdata`.
  const statements = newRowsWithSnapshots.map(({ changeId, rowSnapshot }) => ({
    sql: 'UPDATE Sync SET sdata = ? WHERE tableID = ?',
    values: [rowSnapshot ? JSON.stringify(rowSnapshot) : '', changeId],
  }));
  // The snapshots already include the user's edits of these rows. So the edits needn't be sent any more.
  const editIds = findEditsOf(neverSentRows, changes).map(({ changeId }) => changeId);
  if (newRowsWithSnapshots.length)
    await database.delm({ statements: [...statements, prepareLogDeletion(editIds)], db: run.db });
  return new Map(newRowsWithSnapshots.map((row) => [row.changeId, row]));
}

/**
 * Returns the changes that have to wait until the server has acknowledged others:
 * - New rows with a client ID that are sent again, if contacts or charges have to be sent again first.
 * - Edits of a new contact or charge that is sent again. The row itself must have the same contents as the first time.
 */
function findChangesToSendLater(changes: readonly Change[]): ReadonlySet<Change> {
  const rowsToRepeatLater = findRowsToRepeatLater(changes);
  const rowsWithSnapshot = findRowsWithSnapshot(findNewRows(changes));
  return new Set([
    ...changes.filter((change) => rowsToRepeatLater.has(changedRowKeyOf(change))),
    ...findEditsOf(rowsWithSnapshot, changes),
  ]);
}

/**
 * Returns the changes that can be sent now. The others have to wait until the server has acknowledged an earlier
 * change.
 *
 * For example, the user has added a contact, but the reply to it was lost. The contact is sent again exactly as the
 * first time, so that the server recognises it and doesn't store it twice. If the user has corrected the name since,
 * the new name has to wait. For this, a snapshot of each new row is stored before the row is sent for the first time.
 */
export async function selectSendableChanges(run: SyncRun, changes: readonly Change[]): Promise<Change[]> {
  const newRowsWithSnapshots = await storeSnapshotsBeforeFirstSending(run, changes);
  const changesToSendLater = findChangesToSendLater(changes);
  if (changesToSendLater.size) run.syncResult.needsAnotherRequest = true;
  return changes
    .filter((change) => !changesToSendLater.has(change))
    .map((change) => newRowsWithSnapshots.get(change.changeId) ?? change);
}

/**
 * If the user has edited a new row with a client ID, such as an item, before it is sent for the first time, removes
 * these edits from the change log. The sent row already contains them.
 *
 * Call this only after the updates of the row's job were downloaded, immediately before the row is read. The download
 * may have shown that the server already has the row. Then only the edits are sent, so they must stay in the change
 * log.
 */
export async function deleteEditsOfNeverSentRows({ db }: SyncRun, changes: readonly Change[]): Promise<void> {
  const isNeverSent = ({ status, sentAt }: Change) => status === 'added' && !sentAt;
  const neverSentRows = changes.filter((change) => isNeverSent(change) && hasClientId(change));
  const edits = findEditsOf(new Set(neverSentRows.map(changedRowKeyOf)), changes);
  const statement = prepareLogDeletion(edits.map(({ changeId }) => changeId));
  if (edits.length) await database.delm({ statements: [statement], db });
}

/**
 * Marks changes as not sent after the server has refused them. Then the server certainly doesn't have them, so new rows
 * don't have to be sent again with the same contents.
 */
export async function markAsNotSent({ db }: SyncRun, changes: readonly Change[]): Promise<void> {
  // An entry with an empty `lastupdated` wasn't sent. For a new row (status "A"), `sdata` has the snapshot.
  const sql = `UPDATE Sync SET lastupdated = '', sdata = iif(sstatus = 'A', '', sdata)
    WHERE tableID IN (SELECT value FROM json_each(?))`;
  const changeIds = changes.map(({ changeId }) => changeId);
  if (changeIds.length) await database.delm({ statements: [{ sql, values: [JSON.stringify(changeIds)] }], db });
}
