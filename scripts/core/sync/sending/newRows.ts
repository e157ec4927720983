import { database, type TableName } from '#database/database';
import { isCodeTable } from '#database/files/files';
import { canSync, syncTables } from '#database/map/syncTables';
import { prepareLogDeletion } from '#database/writing/changeLog';
import { type Change, changedRowKeyOf, isNewJob } from '#database/writing/loggedChange';
import { readTotalsForServer } from '#records/jobs/jobTotals';
import type { SyncRun } from '../run/run';

/*
 * If the reply to a new row is lost, nobody knows whether the office has stored it. Sent again, the row might exist
 * twice there. This is prevented in two ways:
 * - Items, crew lines and messages have a client ID. Before they are sent again, the updates of their job are
 *   requested. If the row is among them, it has arrived.
 * - All other rows, such as contacts and charges, are sent again exactly as they were the first time, because the
 *   office can only recognise them by their contents. Therefore the change log keeps these contents. What was changed
 *   since is sent after the office has acknowledged the row.
 */

/** Whether the office can recognise a new row of this table only by its contents. */
const isRecognisedByContents = ({ table }: Change): boolean =>
  canSync(table) &&
  !syncTables[table]!.clientIdColumn &&
  !isCodeTable(table) &&
  !['File', 'Event', 'Claimentity'].includes(table);

/** Whether the rows of this table have a client ID, by which the office recognises a new row. */
export const hasClientId = ({ table }: Change): boolean => !!syncTables[table]?.clientIdColumn;

/**
 * Returns the new rows that were sent without a reply. Rows of a new job are left out: its updates can't be requested,
 * because the office may not know the job. So it is sent again as a whole.
 */
export function findUnacknowledgedRows(changes: readonly Change[]): Change[] {
  const newJobs = new Set(changes.filter(isNewJob).map(({ job }) => job));
  return changes.filter(({ status, job, sentAt }) => status === 'added' && sentAt && !newJobs.has(job));
}

/**
 * Returns the rows with a client ID that have to wait, as "Remcost/12". They can only be sent again after the updates
 * of their job were requested. But those would also contain the rows without a client ID, and this device would store
 * them a second time. So the latter are sent first and get their keys.
 */
function findRowsToSendLater(changes: readonly Change[]): ReadonlySet<string> {
  const unacknowledged = findUnacknowledgedRows(changes);
  const hasOtherRows = unacknowledged.some(isRecognisedByContents);
  return new Set(hasOtherRows ? unacknowledged.filter(hasClientId).map(changedRowKeyOf) : []);
}

/**
 * Stores the contents of new rows, such as contacts, in the change log before they are sent for the first time. If the
 * reply is lost, they can then be sent again with the same contents, so that the office recognises them. Returns the
 * changes with these contents.
 *
 * `coveredChanges` were made in the rows before. They are part of the contents and are removed from the log. The row ID
 * isn't stored, because a backup of the log may be restored on another device.
 */
async function logFirstContents(
  run: SyncRun,
  newRows: readonly Change[],
  coveredChanges: readonly Change[],
): Promise<Change[]> {
  const changes: Change[] = [];
  for (const table of new Set(newRows.map((change) => change.table))) {
    const changesOfTable = newRows.filter((change) => change.table === table);
    const rowIds = changesOfTable.map(({ rowId }) => rowId);
    const conditions = [{ name: 'tableID', op: 'in', val: rowIds } as const];
    const rows = await database.q({ table: table as TableName, conditions, db: run.db });
    const totalsOfJobs = table === 'Removal' ? await readTotalsForServer(rowIds, run.db) : undefined;
    const contentsById = new Map(
      rows.map(({ tableID, ...values }) => [String(tableID), { ...values, ...totalsOfJobs?.get(tableID) }]),
    );
    changes.push(...changesOfTable.map((change) => ({ ...change, loggedRow: contentsById.get(change.rowId) })));
  }
  const statements = [
    ...changes.map(({ changeId, loggedRow }) => ({
      sql: 'UPDATE Sync SET sdata = ? WHERE tableID = ?',
      values: [loggedRow ? JSON.stringify(loggedRow) : '', changeId],
    })),
    prepareLogDeletion(coveredChanges.map(({ changeId }) => changeId)),
  ];
  if (changes.length) await database.delm({ statements, db: run.db });
  return changes;
}

/**
 * Returns the changes that can be sent now. The others have to wait until the office has acknowledged an earlier
 * change.
 *
 * For example, the user has added a contact, but the reply to it was lost. The contact is sent again exactly as the
 * first time, so that the office recognises it and doesn't store it twice. If the user has corrected its name since,
 * the new name has to wait.
 */
export async function selectSendableChanges(run: SyncRun, changes: readonly Change[]): Promise<Change[]> {
  const deletedRows = new Set(changes.filter(({ status }) => status === 'deleted').map(changedRowKeyOf));
  const newRows = changes.filter((change) => change.status === 'added' && !deletedRows.has(changedRowKeyOf(change)));
  const rowsSentBefore = new Set(newRows.filter(({ loggedRow }) => loggedRow).map(changedRowKeyOf));
  // Rows that have never been sent are sent as they are now, with everything that was changed in them so far.
  const isUnsent = (change: Change) =>
    !rowsSentBefore.has(changedRowKeyOf(change)) && !change.sentAt && isRecognisedByContents(change);
  const unsentRows = new Map(newRows.filter(isUnsent).map((change) => [changedRowKeyOf(change), change]));
  const coveredChanges = changes.filter(
    (change) => change.status === 'changed' && unsentRows.has(changedRowKeyOf(change)),
  );
  const changesWithContents = await logFirstContents(run, [...unsentRows.values()], coveredChanges);
  const contentsByEntry = new Map(changesWithContents.map((change) => [change.changeId, change]));

  const rowsToSendLater = findRowsToSendLater(changes);
  const sendableChanges = changes.filter((change) => {
    const isChangedSinceFirstSent = change.status === 'changed' && rowsSentBefore.has(changedRowKeyOf(change));
    return !rowsToSendLater.has(changedRowKeyOf(change)) && !isChangedSinceFirstSent;
  });
  if (sendableChanges.length < changes.length) run.syncResult.needsAnotherRequest = true;
  return sendableChanges.map((change) => contentsByEntry.get(change.changeId) ?? change);
}

/**
 * Removes changes from the log that were made in a new row before it is sent for the first time, because the row
 * already contains them. This is done here for rows with a client ID, such as items.
 *
 * To be called immediately before the row is read. Until then, the office may send the same row, and then only these
 * changes have to be sent.
 */
export async function deleteSupersededChanges({ db }: SyncRun, changes: readonly Change[]): Promise<void> {
  const unsentRows = new Set(
    changes.filter((change) => change.status === 'added' && !change.sentAt && hasClientId(change)).map(changedRowKeyOf),
  );
  const coveredChanges = changes.filter(
    (change) => change.status === 'changed' && unsentRows.has(changedRowKeyOf(change)),
  );
  const statement = prepareLogDeletion(coveredChanges.map(({ changeId }) => changeId));
  if (coveredChanges.length) await database.delm({ statements: [statement], db });
}

/**
 * Marks changes as not sent after the office has refused them. Then it certainly doesn't have them, and new rows don't
 * have to be sent again with the same contents.
 */
export async function markAsNotSent({ db }: SyncRun, changes: readonly Change[]): Promise<void> {
  const sql = `UPDATE Sync SET lastupdated = '', sdata = iif(sstatus = 'A', '', sdata)
    WHERE tableID IN (SELECT value FROM json_each(?))`;
  const entryIds = changes.map(({ changeId }) => changeId);
  if (entryIds.length) await database.delm({ statements: [{ sql, values: [JSON.stringify(entryIds)] }], db });
}
