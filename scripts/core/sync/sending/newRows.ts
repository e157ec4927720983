import { database, type TableName } from '#database/database';
import { isSharedTable } from '#database/files/files';
import { canSync, syncTables } from '#database/map/syncTables';
import { prepareLogDeletion } from '#database/writing/changeLog';
import { type Change, changedRowKeyOf, isNewJob } from '#database/writing/loggedChange';
import { readTotalsForServer } from '#records/jobs/jobTotals';
import type { SyncRun } from '../run/run';

/*
 * If the reply to a new row is lost, nobody knows whether the server has stored the row. If it is sent again, the
 * server might store it twice. This is prevented in two ways:
 * - Items, working hours and messages have a client ID. Before they are sent again, the updates of their job are
 *   downloaded. If the row is among them, the server has stored it.
 * - All other rows, such as contacts and charges, are sent again exactly as they were the first time, because the
 *   server can only recognise them by their contents. Therefore the change log keeps these contents. What the user has
 *   changed since is sent after the server has acknowledged the row.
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

/**
 * Stores the contents of new rows, such as contacts, in the change log before they are sent for the first time. If the
 * reply is lost, they can be sent again with the same contents, so that the server recognises them. Returns the changes
 * with these contents.
 *
 * `supersededChanges` are the user's edits of these rows since they were added. The contents already include them, so
 * they are removed from the change log.
 */
async function storeFirstSentContents(
  run: SyncRun,
  newRows: readonly Change[],
  supersededChanges: readonly Change[],
): Promise<Change[]> {
  const changes: Change[] = [];
  for (const table of new Set(newRows.map((change) => change.table))) {
    const changesOfTable = newRows.filter((change) => change.table === table);
    const rowIds = changesOfTable.map(({ rowId }) => rowId);
    const conditions = [{ name: 'tableID', op: 'in', val: rowIds } as const];
    const rows = await database.q({ table: table as TableName, conditions, db: run.db });
    const totalsOfJobs = table === 'Removal' ? await readTotalsForServer(rowIds, run.db) : undefined;
    // The contents don't include the row ID, because a backup of the change log may be restored on another device.
    const contentsById = new Map(
      rows.map(({ tableID: rowId, ...contents }) => [String(rowId), { ...contents, ...totalsOfJobs?.get(rowId) }]),
    );
    changes.push(...changesOfTable.map((change) => ({ ...change, rowSnapshot: contentsById.get(change.rowId) })));
  }
  // In the change log (`Sync`), the contents of a new row are in the column `sdata`.
  const statements = [
    ...changes.map(({ changeId, rowSnapshot }) => ({
      sql: 'UPDATE Sync SET sdata = ? WHERE tableID = ?',
      values: [rowSnapshot ? JSON.stringify(rowSnapshot) : '', changeId],
    })),
    prepareLogDeletion(supersededChanges.map(({ changeId }) => changeId)),
  ];
  if (changes.length) await database.delm({ statements, db: run.db });
  return changes;
}

/** Returns the changes that were made in one of these new rows after it was added. */
const findLaterChanges = (changes: readonly Change[], newRows: { has(row: string): boolean }): Change[] =>
  changes.filter((change) => change.status === 'changed' && newRows.has(changedRowKeyOf(change)));

/**
 * Returns the changes that can be sent now. The others have to wait until the server has acknowledged an earlier
 * change.
 *
 * For example, the user has added a contact, but the reply to it was lost. The contact is sent again exactly as the
 * first time, so that the server recognises it and doesn't store it twice. If the user has corrected the name since,
 * the new name has to wait. For this, the contents of new rows are stored before they are sent for the first time.
 */
export async function selectSendableChanges(run: SyncRun, changes: readonly Change[]): Promise<Change[]> {
  const deletedRows = new Set(changes.filter(({ status }) => status === 'deleted').map(changedRowKeyOf));
  const newRows = changes.filter((change) => change.status === 'added' && !deletedRows.has(changedRowKeyOf(change)));
  // `rowSnapshot` has the contents of a new row that was already sent.
  const rowsSentBefore = new Set(newRows.filter(({ rowSnapshot }) => rowSnapshot).map(changedRowKeyOf));

  // Rows that have never been sent are sent as they are now, including everything that was changed in them so far.
  const isNeverSent = (change: Change) => !rowsSentBefore.has(changedRowKeyOf(change)) && !change.sentAt;
  const neverSentRows = newRows.filter((change) => isNeverSent(change) && isRecognisedByContents(change));
  const neverSentRowsByKey = new Map(neverSentRows.map((change) => [changedRowKeyOf(change), change]));
  const supersededChanges = findLaterChanges(changes, neverSentRowsByKey);
  const changesWithContents = await storeFirstSentContents(run, [...neverSentRowsByKey.values()], supersededChanges);
  const changesWithContentsById = new Map(changesWithContents.map((change) => [change.changeId, change]));

  const rowsToRepeatLater = findRowsToRepeatLater(changes);
  const editsToSendLater = new Set(findLaterChanges(changes, rowsSentBefore));
  const sendableChanges = changes.filter(
    (change) => !rowsToRepeatLater.has(changedRowKeyOf(change)) && !editsToSendLater.has(change),
  );
  if (sendableChanges.length < changes.length) run.syncResult.needsAnotherRequest = true;
  return sendableChanges.map((change) => changesWithContentsById.get(change.changeId) ?? change);
}

/**
 * If a new row, such as an item, was changed before it is sent for the first time, removes these changes from the
 * change log. The sent row already contains them.
 *
 * Call this only after the updates of the row's job were downloaded, immediately before the row is read. If the
 * download has shown that the server already has the row, these changes are still needed, because only they are sent
 * then.
 */
export async function deleteSupersededChanges({ db }: SyncRun, changes: readonly Change[]): Promise<void> {
  const isNeverSent = ({ status, sentAt }: Change) => status === 'added' && !sentAt;
  const newRows = changes.filter((change) => isNeverSent(change) && hasClientId(change));
  const supersededChanges = findLaterChanges(changes, new Set(newRows.map(changedRowKeyOf)));
  const statement = prepareLogDeletion(supersededChanges.map(({ changeId }) => changeId));
  if (supersededChanges.length) await database.delm({ statements: [statement], db });
}

/**
 * Marks changes as not sent after the server has refused them. Then the server certainly doesn't have them, so new rows
 * don't have to be sent again with the same contents.
 */
export async function markAsNotSent({ db }: SyncRun, changes: readonly Change[]): Promise<void> {
  // `lastupdated` is the time at which a change was sent. For a new row (status "A"), `sdata` has the sent contents.
  const sql = `UPDATE Sync SET lastupdated = '', sdata = iif(sstatus = 'A', '', sdata)
    WHERE tableID IN (SELECT value FROM json_each(?))`;
  const changeIds = changes.map(({ changeId }) => changeId);
  if (changeIds.length) await database.delm({ statements: [{ sql, values: [JSON.stringify(changeIds)] }], db });
}
