import { database } from '#database/database';
import { canRestoreDeletedRows } from '#database/map/enteredColumns';
import { syncTables } from '#database/map/syncTables';
import type { DiaryEntry } from '#database/rows';
import { type Change, changedRowKeyOf } from '#database/writing/loggedChange';
import { removal } from '#records/jobs/removal';
import { affectsCalculatedValues } from '../merging/calculatedValues';
import { mergeRuleOf } from '../merging/mergeRules';
import { readAcknowledgedChanges } from '../merging/overwrittenChanges';
import { isBlankOrTemporary } from '../receiving/keys';
import { readUnacknowledgedJobs } from '../receiving/newJobs';
import { ignoreFutureToken, readMessagesToken } from '../receiving/syncTokens';
import type { SyncRun } from '../run/run';
import type { RequestedOperation } from '../wire/request';
import { findUnacknowledgedRows, hasClientId } from './newRows';
import { combineChangesByRow, type RowChange } from './rowsToSend';

/*
 * The server stores whatever it receives. So if a pending change could overwrite what a colleague has changed in the
 * same row, this device downloads the updates of the job first, merges them, and only then uploads the change.
 */

/**
 * The rows of such a table are sent with all columns, and could overwrite what a colleague has changed in them.
 * Reference data is sent in the same way, but only warehouse objects are downloaded before
 * (`createWarehouseObjectOperations`).
 */
function isWholeMessageOrJobRowSent(table: string): boolean {
  const { fk: jobColumn, partial: areOnlyChangedColumnsSent } = syncTables[table] ?? {};
  const isPartOfJob = !!jobColumn;
  return table === 'Chat' || (isPartOfJob && !areOnlyChangedColumnsSent);
}

/**
 * Without the latest version of the row, these changes could overwrite or delete the work of a colleague:
 * - Two people may have checked the same item at an appointment (table `Claimentity`).
 * - A changed diary entry is always sent with its job, but the office may have moved the entry to another job.
 * - Some changes overwrite the whole row, a calculated value, or a text to which several people add.
 * - A colleague may have changed a row that the user has deleted.
 */
function needsDownloadFirst({ table, status, columns }: RowChange): boolean {
  if (table === 'Claimentity') return true;
  if (status === 'deleted') return canRestoreDeletedRows(table);
  if (status === 'added') return false;
  return (
    table === 'Diary' ||
    isWholeMessageOrJobRowSent(table) ||
    affectsCalculatedValues(table, columns) ||
    columns.some((column) => mergeRuleOf(column))
  );
}

/** New jobs are left out, because the server doesn't have them yet. */
export async function createJobUpdateOperations(
  { db }: SyncRun,
  jobNumbers: readonly string[],
): Promise<RequestedOperation[]> {
  const newJobs = await readUnacknowledgedJobs(db);
  const knownJobNumbers = jobNumbers.filter((jobNumber) => !newJobs.has(jobNumber));
  const jobs = await database.q({
    table: 'Removal',
    fields: ['rnumber', 'rsynctoken'],
    conditions: [{ name: 'rnumber', op: 'in', val: knownJobNumbers }],
    db,
  });
  return jobs.map(({ rnumber: jobNumber, rsynctoken: syncToken }) => ({
    Rpid: jobNumber,
    LastSync: ignoreFutureToken(syncToken),
  }));
}

/**
 * A warehouse object, such as a work of art, is uploaded with all columns. Without the latest version, the upload would
 * overwrite what somebody in the warehouse has changed meanwhile.
 */
async function createWarehouseObjectOperations(
  { db }: SyncRun,
  changes: readonly RowChange[],
): Promise<RequestedOperation[]> {
  const changedReferenceData = changes.filter(({ table, status }) => table === 'Code' && status === 'changed');
  if (!changedReferenceData.length) return [];
  const conditions = [
    { name: 'ctype', op: 'eq', val: 'Object' },
    { name: 'tableID', op: 'in', val: changedReferenceData.map(({ rowId }) => rowId) },
  ] as const;
  const objects = await database.q({ table: 'Code', fields: ['ccode'], conditions, db });
  // "1" is earlier than all changes, so the server always returns the object.
  return objects.map(({ ccode: objectCode }) => ({
    Type: 'GetCode',
    CodeType: 'Object',
    Code: objectCode,
    LastSync: '1',
  }));
}

type DiaryEntryWithToken = Pick<DiaryEntry, 'tableID' | 'ddid' | 'ddsynctoken' | 'rpidnumber'>;

/** Returns the changed entries, and those with changed hours of people or vehicles. */
function readDiaryEntries({ db }: SyncRun, changes: readonly RowChange[]): Promise<DiaryEntryWithToken[]> {
  const entryIds = changes
    .filter(({ table, status }) => table === 'Diary' && status !== 'added')
    .map(({ rowId }) => Number(rowId));
  const lineIds = changes.filter(({ table }) => table === 'Remcost').map(({ rowId }) => Number(rowId));
  return database.qp<DiaryEntryWithToken>({
    query: `SELECT tableID, ddid, ddsynctoken, rpidnumber FROM Diary WHERE tableID IN (SELECT value FROM json_each(?))
      OR ddid IN (SELECT ddid FROM Remcost WHERE rctype IN ('Labour', 'Vehicle')
        AND tableID IN (SELECT value FROM json_each(?)))`,
    values: [JSON.stringify(entryIds), JSON.stringify(lineIds)],
    db,
  });
}

export const createDiaryEntryOperation = ({
  ddid: serverKey,
  ddsynctoken: syncToken,
}: Pick<DiaryEntry, 'ddid' | 'ddsynctoken'>): RequestedOperation => ({
  Type: 'Diary',
  Ddid: serverKey,
  LastSync: ignoreFutureToken(syncToken),
});

async function createMessageOperations(run: SyncRun, waitingRows: ReadonlySet<string>): Promise<RequestedOperation[]> {
  const areMessagesWaiting = [...waitingRows].some((rowKey) => rowKey.startsWith('Chat/'));
  return areMessagesWaiting ? [{ Type: 'ChatSync', LastSync: await readMessagesToken(run) }] : [];
}

async function findRiskyChanges(run: SyncRun, rowChanges: readonly RowChange[]): Promise<RowChange[]> {
  // A colleague may have overwritten a change that was sent a few minutes ago. Only the updates show this. If the next
  // change of the same row was sent first, it would replace the colleague's row, and nobody would notice.
  const recentlySentRows = new Set((await readAcknowledgedChanges(run)).map(changedRowKeyOf));
  return rowChanges.filter((change) => needsDownloadFirst(change) || recentlySentRows.has(changedRowKeyOf(change)));
}

async function readActiveJobNumbers({ isSendOnly, db }: SyncRun): Promise<string[]> {
  const activeJobs = isSendOnly ? [] : await removal.getSyncJobs(db);
  return activeJobs.map(({ rnumber: jobNumber }) => jobNumber);
}

interface NeededUpdates {
  operations: RequestedOperation[];
  /**
   * The changed rows that can only be sent when their updates were merged, and the diary entries to which they belong,
   * as "Remcost/12".
   */
  rowsWaitingForUpdates: ReadonlySet<string>;
}

/**
 * The office may have moved diary entries, hours and items to another job. So the diary entries are also requested by
 * their own keys, together with the updates of all active jobs.
 */
export async function findNeededUpdates(run: SyncRun, changes: readonly Change[]): Promise<NeededUpdates> {
  const rowChanges = combineChangesByRow(changes);
  const riskyChanges = await findRiskyChanges(run, rowChanges);
  // The updates show whether the server has stored these new rows.
  const unacknowledgedRows = findUnacknowledgedRows(changes).filter(hasClientId);
  const waitingRows = new Set([...riskyChanges, ...unacknowledgedRows].map(changedRowKeyOf));

  const diaryEntries = await readDiaryEntries(run, rowChanges);
  const entriesOnServer = diaryEntries.filter(({ ddid: serverKey }) => !isBlankOrTemporary(serverKey));
  const jobNumbers = [
    ...changes.flatMap((change) => (waitingRows.has(changedRowKeyOf(change)) && change.job) || []),
    // If the server has acknowledged a new diary entry without its key, the key comes with the updates of the job.
    ...diaryEntries.flatMap(({ rpidnumber: jobNumber }) => jobNumber || []),
    ...(riskyChanges.length || entriesOnServer.length ? await readActiveJobNumbers(run) : []),
  ];
  return {
    operations: [
      ...(jobNumbers.length ? await createJobUpdateOperations(run, [...new Set(jobNumbers)]) : []),
      ...(await createWarehouseObjectOperations(run, rowChanges)),
      ...entriesOnServer.map(createDiaryEntryOperation),
      ...(await createMessageOperations(run, waitingRows)),
    ],
    rowsWaitingForUpdates: new Set([...waitingRows, ...entriesOnServer.map(({ tableID: rowId }) => `Diary/${rowId}`)]),
  };
}
