import { database } from '#database/database';
import { isSharedTable } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import { IS_RESEND_ENTRY } from '#database/writing/changeLog';
import type { AppEvents } from '#session/events';
import { isDayKey } from '#values/time/dayKey';
import { isFullDownload } from '../run/kinds';
import { isSyncAllowed, type SyncRun } from '../run/run';
import type { ReceivedRow, ReceivedTables } from '../wire/reply';
import type { RequestedOperation } from '../wire/request';
import { isBlankOrTemporary, localTable, rowIdOf, ServerKeyMap } from './keys';
import { matchUnknownRows, readStoredRowIds } from './matchRows';
import { readUnacknowledgedJobs } from './newJobs';
import { type RestoredRow, restoreChangedRows } from './restoredRows';
import { SELECT_JSON_VALUES } from './sqlParts';

/** What a reply of the server contains, sorted by what has to be done with it. The tables have their local names. */
export interface IncomingRows {
  /** Rows that are stored. A row that is already on this device has its local row ID (`tableID`). */
  rowsToStore: Record<string, ReceivedRow[]>;
  /** Rows that were deleted on the server and that are on this device. */
  deletedRows: Record<string, ReceivedRow[]>;
  /** Replies to rows that this device has sent. They carry the row ID. These tables have the server's names. */
  acknowledgedRows: Record<string, ReceivedRow[]>;
  /** The numbers of the jobs to which the rows belong. */
  jobNumbers: string[];
  /** Rows that were deleted here and come back, because a colleague has changed them. */
  restoredRows: Record<string, RestoredRow[]>;
  /**
   * The IDs of entries in the change log that are no longer needed, for example because the server has acknowledged
   * them. They are removed when the rows are stored.
   */
  obsoleteChangeIds: number[];
  /** Numbers of new jobs of this device under which the server has another customer's job. */
  conflictingJobNumbers: string[];
  /** What the user has to read after the rows are stored. */
  notices: AppEvents['notice'][];
}

/** Whether a value is the number of a job. Rows without a job may have a day instead, such as "2026-03-01". */
const isJobNumber = (value: unknown): value is string => !isBlankOrTemporary(value) && !isDayKey(String(value));

/** Whether the rows of this table are stored on the device. `serverTable` is the server's name of the table. */
const isStoredTable = (serverTable: string): boolean =>
  Object.hasOwn(syncTables, serverTable) && database.hasTable(localTable(serverTable));

/**
 * Whether a received row is stored. The office's settings may forbid this sync run to receive updates. But three kinds
 * of rows are always stored: replies to rows that this device has sent, reference data and messages, and the updates of
 * rows that this device is about to send. `storedId` is the row ID if the row is already on this device.
 */
function shouldStore(run: SyncRun, serverTable: string, row: ReceivedRow, storedId?: number): boolean {
  // `status` is the name of the column with the status.
  const isDeleted = row[syncTables[serverTable]!.status] === 'D';
  // A full download replaces the whole table, so deletions in it mean nothing.
  if (isDeleted && isFullDownload(run.kind)) return false;
  // The server only includes a local row ID in its replies to rows that this device has sent.
  const isReplyToSentRow = !!row.tableID;
  const isAlwaysReceived = isSharedTable(serverTable) || serverTable === 'Chat';
  if (isReplyToSentRow || isAlwaysReceived || isSyncAllowed(run, 'Receive')) return true;
  return !!run.rowsWaitingForUpdates?.has(`${localTable(serverTable)}/${storedId}`);
}

/**
 * Gives each received row its local row ID (`tableID`), if it is already on this device. A reply may contain the same
 * row twice: as the reply to a sent row, and with the updates of its job. Such rows are merged into one. `storedIds`
 * has the row IDs by the server's keys.
 */
function addRowIds(serverTable: string, receivedRows: ReceivedRow[], storedIds: ServerKeyMap<number>): ReceivedRow[] {
  const rowsByKey = new ServerKeyMap<ReceivedRow>(serverTable);
  const uniqueRows = receivedRows.filter(({ tableID }) => tableID);
  for (const row of uniqueRows) rowsByKey.add(row, row);
  for (const row of receivedRows.filter(({ tableID }) => !tableID)) {
    const sameRow = rowsByKey.find(row);
    if (sameRow) {
      Object.assign(sameRow, row, { tableID: sameRow.tableID });
      continue;
    }
    row.tableID = storedIds.find(row) ?? null;
    rowsByKey.add(row, row);
    uniqueRows.push(row);
  }
  return uniqueRows;
}

/**
 * Returns the IDs of entries in the change log that are no longer needed. Each of them sends a whole row again, because
 * the row had been deleted on the server. But the server has just sent these rows, so it has them again.
 *
 * `Sync` is the change log, with the table (`stable`) and the row ID (`sid`) of each changed row.
 */
async function readObsoleteResendEntries(
  { db }: SyncRun,
  table: string,
  receivedRows: readonly ReceivedRow[],
): Promise<number[]> {
  const entries = await database.qp<{ changeId: number }>({
    query: `SELECT tableID AS changeId FROM Sync WHERE stable = ? AND ${IS_RESEND_ENTRY}
      AND CAST(sid AS INTEGER) IN ${SELECT_JSON_VALUES}`,
    values: [table, JSON.stringify(receivedRows.map(rowIdOf))],
    db,
  });
  return entries.map(({ changeId }) => changeId);
}

function addRows(rowsByTable: Record<string, ReceivedRow[]>, table: string, rows: ReceivedRow[]): void {
  if (rows.length) rowsByTable[table] = [...(rowsByTable[table] ?? []), ...rows];
}

/**
 * Returns the numbers of the jobs that the user has removed from the device since the request was sent. The reply still
 * contains their updates. If those were stored, a part of the job would come back.
 */
async function findRemovedJobs(
  { db }: SyncRun,
  requestedOperations: readonly RequestedOperation[],
  { Removal: receivedJobs = [] }: ReceivedTables,
  jobsOfEarlierBatches: readonly string[],
): Promise<ReadonlySet<unknown>> {
  // The jobs are in the table `Removal`, and `rnumber` is the number of a job.
  const storedJobs = await database.q({ table: 'Removal', fields: ['tableID', 'rnumber'], db });
  const storedIds = new Set<unknown>(storedJobs.map(({ tableID }) => tableID));
  const storedNumbers = new Set<unknown>(storedJobs.map(({ rnumber }) => rnumber));

  // Operations without a type request the updates of jobs that were on the device.
  const requestedNumbers = requestedOperations.filter(({ Type }) => !Type).map(({ Rpid: jobNumber }) => jobNumber);
  // A received job with a `tableID` is the reply to a job that this device has sent, so it was stored here at that
  // time.
  const removedJobs = receivedJobs.filter(({ tableID }) => tableID && !storedIds.has(Number(tableID)));
  return new Set([
    ...[...requestedNumbers, ...jobsOfEarlierBatches].filter((jobNumber) => !storedNumbers.has(jobNumber)),
    ...removedJobs.map(({ rnumber }) => rnumber),
  ]);
}

/**
 * Sorts the rows of a reply by what has to be done with them: store, delete or ignore. Also finds out which of them are
 * already on this device. `requestedOperations` and `acknowledgedChangeIds` are what the request contained. A long
 * reply is stored in several batches, and `jobsOfEarlierBatches` are the numbers of the jobs that are already stored.
 */
export async function classifyIncomingRows(
  run: SyncRun,
  receivedTables: ReceivedTables,
  requestedOperations: readonly RequestedOperation[],
  acknowledgedChangeIds: readonly number[],
  jobsOfEarlierBatches: readonly string[],
): Promise<IncomingRows> {
  const incoming: IncomingRows = {
    rowsToStore: {},
    deletedRows: {},
    acknowledgedRows: {},
    restoredRows: {},
    jobNumbers: [],
    obsoleteChangeIds: [...acknowledgedChangeIds],
    conflictingJobNumbers: [],
    notices: [],
  };
  const jobNumbers = new Set<string>();
  const unacknowledgedJobs = await readUnacknowledgedJobs(run.db, acknowledgedChangeIds);
  const removedJobs = await findRemovedJobs(run, requestedOperations, receivedTables, jobsOfEarlierBatches);
  for (const [serverTable, allRows] of Object.entries(receivedTables).filter(([name]) => isStoredTable(name))) {
    const table = localTable(serverTable);
    const { fk, status } = syncTables[serverTable]!;
    const jobColumn = fk ?? 'rnumber';

    // A new job of this device may have the same number as another customer's job, whose rows must not get into it.
    const isOfOtherCustomer = (row: ReceivedRow) => !row.tableID && unacknowledgedJobs.has(row[jobColumn]);
    const rows = allRows.filter((row) => !isOfOtherCustomer(row));
    if (serverTable === 'Removal') {
      const otherJobs = allRows.filter(isOfOtherCustomer).map(({ rnumber }) => String(rnumber));
      // If the new job was sent before, this may be the job itself, whose reply was lost.
      incoming.conflictingJobNumbers = otherJobs.filter((jobNumber) => !unacknowledgedJobs.get(jobNumber));
    }
    // "Y" marks the items of the inventory among all lines of a job, which are in one table on this device.
    if (serverTable === 'Reminvent') for (const row of rows) row.rcinvent ||= 'Y';

    // Rows that seem to be new may have been deleted or created on this device.
    const storedIds = await readStoredRowIds(run, serverTable, rows);
    const unknownRows = rows.filter((row) => !row.tableID && row[status] !== 'D' && !storedIds.find(row));
    await restoreChangedRows(run, serverTable, rows, unknownRows, incoming);
    const stillUnknownRows = unknownRows.filter(({ tableID }) => !tableID);
    incoming.obsoleteChangeIds.push(
      ...(await matchUnknownRows(run, serverTable, stillUnknownRows, acknowledgedChangeIds)),
    );

    const receivedRows = rows.filter(
      (row) =>
        shouldStore(run, serverTable, row, storedIds.find(row)) && (row.tableID || !removedJobs.has(row[jobColumn])),
    );
    const acknowledgedRows = receivedRows.filter(({ tableID }) => tableID);
    const matchedRows = addRowIds(serverTable, receivedRows, storedIds);
    const rowsToStore = matchedRows.filter((row) => row[status] !== 'D');
    // In this column, the device notes what it still has to do after a message was sent. The server's value is ignored.
    if (serverTable === 'Chat') for (const row of rowsToStore) delete row.chhistory;
    addRows(incoming.acknowledgedRows, serverTable, acknowledgedRows);
    addRows(incoming.rowsToStore, table, rowsToStore);
    incoming.obsoleteChangeIds.push(...(await readObsoleteResendEntries(run, table, rowsToStore)));
    addRows(
      incoming.deletedRows,
      table,
      matchedRows.filter((row) => row[status] === 'D' && row.tableID),
    );
    for (const { rpidnumber } of rowsToStore) if (fk && isJobNumber(rpidnumber)) jobNumbers.add(rpidnumber);
  }
  return { ...incoming, jobNumbers: [...jobNumbers] };
}

/**
 * Returns how many rows a reply contains for each job, such as `{ R10234: { Reminvent: 12, Diary: 1 } }`. The tables
 * have the server's names. Rows without a job aren't counted.
 */
export function countRowsByJob(receivedTables: ReceivedTables): Record<string, Record<string, number>> {
  const countsByJob = new Map<string, Record<string, number>>();
  for (const [serverTable, rows] of Object.entries(receivedTables)) {
    if (!Object.hasOwn(syncTables, serverTable)) continue;
    for (const { rpidnumber: jobNumber } of rows) {
      if (!jobNumber) continue;
      const jobCounts = countsByJob.get(String(jobNumber)) ?? {};
      jobCounts[serverTable] = (jobCounts[serverTable] ?? 0) + 1;
      countsByJob.set(String(jobNumber), jobCounts);
    }
  }
  return Object.fromEntries(countsByJob);
}
