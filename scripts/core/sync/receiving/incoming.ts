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

/** What the request contained to which the server has replied. */
export interface RequestContents {
  /** What the request has asked for, such as the updates of a job. */
  requestedOperations: readonly RequestedOperation[];
  /** The IDs of the changes that were sent with the request. The server has acknowledged them with its reply. */
  acknowledgedChangeIds: readonly number[];
}

/** Received rows of one table. */
interface TableRows {
  /** The server's name of the table. */
  serverTable: string;
  rows: ReceivedRow[];
  /** The row IDs of the rows that are stored on this device, by the server's keys. */
  storedIds: ServerKeyMap<number>;
}

/** Whether a value is the number of a job. Rows without a job may have a day instead, such as "2026-03-01". */
const isJobNumber = (value: unknown): value is string => !isBlankOrTemporary(value) && !isDayKey(String(value));

/** Whether the rows of this table are stored on the device. `serverTable` is the server's name of the table. */
const isStoredTable = (serverTable: string): boolean =>
  Object.hasOwn(syncTables, serverTable) && database.hasTable(localTable(serverTable));

/**
 * Returns the number of the job to which a received row belongs. The row of a job itself has the number in `rnumber`.
 */
const jobNumberOf = (serverTable: string, row: ReceivedRow): ReceivedRow[string] | undefined =>
  row[syncTables[serverTable]!.fk ?? 'rnumber'];

/** Whether a received row was deleted on the server. Each table has a column of its own for this status. */
const isDeletedOnServer = (serverTable: string, row: ReceivedRow): boolean =>
  row[syncTables[serverTable]!.status] === 'D';

/**
 * Whether a received row is stored. The office's settings may forbid this sync run to receive updates. But three kinds
 * of rows are always stored: replies to rows that this device has sent, reference data and messages, and the updates of
 * rows that this device is about to send. `storedId` is the row ID if the row is already on this device.
 */
function shouldStore(run: SyncRun, serverTable: string, row: ReceivedRow, storedId?: number): boolean {
  // A full download replaces the whole table, so deletions in it mean nothing.
  if (isDeletedOnServer(serverTable, row) && isFullDownload(run.kind)) return false;
  // The server only includes a local row ID in its replies to rows that this device has sent.
  const isReplyToSentRow = !!row.tableID;
  const isAlwaysReceived = isSharedTable(serverTable) || serverTable === 'Chat';
  if (isReplyToSentRow || isAlwaysReceived || isSyncAllowed(run, 'Receive')) return true;
  return !!run.rowsWaitingForUpdates?.has(`${localTable(serverTable)}/${storedId}`);
}

/**
 * Gives each received row its local row ID (`tableID`), if it is already on this device. A reply may contain the same
 * row twice: as the reply to a sent row, and with the updates of its job. Such copies are merged, so fewer rows may be
 * returned.
 */
function mergeCopiesAndAddRowIds({ serverTable, rows, storedIds }: TableRows): ReceivedRow[] {
  const rowsByKey = new ServerKeyMap<ReceivedRow>(serverTable);
  const mergedRows = rows.filter(({ tableID }) => tableID);
  for (const row of mergedRows) rowsByKey.add(row, row);
  for (const row of rows.filter(({ tableID }) => !tableID)) {
    const otherCopy = rowsByKey.find(row);
    if (otherCopy) {
      Object.assign(otherCopy, row, { tableID: otherCopy.tableID });
      continue;
    }
    row.tableID = storedIds.find(row) ?? null;
    rowsByKey.add(row, row);
    mergedRows.push(row);
  }
  return mergedRows;
}

/**
 * Returns the IDs of entries in the change log that would restore rows on the server. Such an entry sends a whole row,
 * because the row was deleted on the server. The entries are no longer needed for the received rows, because the server
 * has these rows.
 *
 * `Sync` is the change log, with the table (`stable`) and the row ID (`sid`) of each changed row.
 */
async function readObsoleteResendIds(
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
 * contains the updates of these jobs. If the updates were stored, a part of the job would come back.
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
  // A received job with a `tableID` is the reply to a job that this device has sent, so the job was stored here at that
  // time.
  const removedJobs = receivedJobs.filter(({ tableID }) => tableID && !storedIds.has(Number(tableID)));
  return new Set([
    ...[...requestedNumbers, ...jobsOfEarlierBatches].filter((jobNumber) => !storedNumbers.has(jobNumber)),
    ...removedJobs.map(({ rnumber }) => rnumber),
  ]);
}

/**
 * Whether a received row belongs to another customer's job that has the same number as a new job of this device. Such
 * rows must not get into the new job. `unacknowledgedJobs` are the new jobs that the server hasn't acknowledged yet.
 */
const isOfOtherCustomer = (
  serverTable: string,
  row: ReceivedRow,
  unacknowledgedJobs: ReadonlyMap<unknown, boolean>,
): boolean => !row.tableID && unacknowledgedJobs.has(jobNumberOf(serverTable, row));

/**
 * Returns the numbers of new jobs of this device under which the server has sent another customer's job. If the new job
 * was sent before, the received job may be this new job itself, because the reply to it may have been lost. So the
 * number of such a job isn't returned.
 */
function findConflictingJobNumbers(
  { Removal: receivedJobs = [] }: ReceivedTables,
  unacknowledgedJobs: ReadonlyMap<unknown, boolean>,
): string[] {
  const otherJobs = receivedJobs.filter((job) => isOfOtherCustomer('Removal', job, unacknowledgedJobs));
  const jobNumbers = otherJobs.map(({ rnumber }) => String(rnumber));
  const wasSentBefore = (jobNumber: string) => unacknowledgedJobs.get(jobNumber);
  return jobNumbers.filter((jobNumber) => !wasSentBefore(jobNumber));
}

/**
 * Finds rows that seem to be new, but were deleted or created on this device. They get their old row ID (`tableID`).
 * Changes that no longer have to be sent because of these rows are added to `incoming.obsoleteChangeIds`.
 */
async function recogniseUnknownRows(
  run: SyncRun,
  { serverTable, rows, storedIds }: TableRows,
  acknowledgedChangeIds: readonly number[],
  incoming: IncomingRows,
): Promise<void> {
  const unknownRows = rows.filter(
    (row) => !row.tableID && !isDeletedOnServer(serverTable, row) && !storedIds.find(row),
  );
  await restoreChangedRows(run, serverTable, rows, unknownRows, incoming);
  const stillUnknownRows = unknownRows.filter(({ tableID }) => !tableID);
  incoming.obsoleteChangeIds.push(
    ...(await matchUnknownRows(run, serverTable, stillUnknownRows, acknowledgedChangeIds)),
  );
}

/** Adds the rows of one table to `incoming`, sorted by what has to be done with them. */
async function classifyRows(run: SyncRun, tableRows: TableRows, incoming: IncomingRows): Promise<void> {
  const { serverTable, rows } = tableRows;
  const table = localTable(serverTable);
  // Two kinds of rows have a row ID at this point: replies to rows that this device has sent, and rows that were just
  // recognised as created on this device.
  const acknowledgedRows = rows.filter(({ tableID }) => tableID);
  const rowsWithId = mergeCopiesAndAddRowIds(tableRows);
  const rowsToStore = rowsWithId.filter((row) => !isDeletedOnServer(serverTable, row));
  const deletedRows = rowsWithId.filter((row) => isDeletedOnServer(serverTable, row) && row.tableID);
  // In this column, the device notes what it still has to do after a message was sent. The server's value is ignored.
  if (serverTable === 'Chat') for (const row of rowsToStore) delete row.chhistory;
  addRows(incoming.acknowledgedRows, serverTable, acknowledgedRows);
  addRows(incoming.rowsToStore, table, rowsToStore);
  addRows(incoming.deletedRows, table, deletedRows);
  // The server has the rows that it sends, so they needn't be restored there.
  incoming.obsoleteChangeIds.push(...(await readObsoleteResendIds(run, table, rowsToStore)));
  const belongsToJobs = !!syncTables[serverTable]!.fk;
  for (const { rpidnumber } of rowsToStore)
    if (belongsToJobs && isJobNumber(rpidnumber)) incoming.jobNumbers.push(rpidnumber);
}

/**
 * Sorts the rows of a reply by what has to be done with them: store, delete or ignore. Also finds out which of them are
 * already on this device. A long reply is stored in several batches, and `jobsOfEarlierBatches` are the numbers of the
 * jobs that are already stored.
 */
export async function classifyIncomingRows(
  run: SyncRun,
  receivedTables: ReceivedTables,
  { requestedOperations, acknowledgedChangeIds }: RequestContents,
  jobsOfEarlierBatches: readonly string[],
): Promise<IncomingRows> {
  const unacknowledgedJobs = await readUnacknowledgedJobs(run.db, acknowledgedChangeIds);
  const removedJobs = await findRemovedJobs(run, requestedOperations, receivedTables, jobsOfEarlierBatches);
  const incoming: IncomingRows = {
    rowsToStore: {},
    deletedRows: {},
    acknowledgedRows: {},
    restoredRows: {},
    jobNumbers: [],
    obsoleteChangeIds: [...acknowledgedChangeIds],
    conflictingJobNumbers: findConflictingJobNumbers(receivedTables, unacknowledgedJobs),
    notices: [],
  };
  for (const [serverTable, allRows] of Object.entries(receivedTables).filter(([name]) => isStoredTable(name))) {
    const rows = allRows.filter((row) => !isOfOtherCustomer(serverTable, row, unacknowledgedJobs));
    // "Y" marks the items of the inventory among all lines of a job, which are in one table on this device.
    if (serverTable === 'Reminvent') for (const row of rows) row.rcinvent ||= 'Y';
    const storedIds = await readStoredRowIds(run, serverTable, rows);
    await recogniseUnknownRows(run, { serverTable, rows, storedIds }, acknowledgedChangeIds, incoming);
    const acceptedRows = rows.filter(
      (row) =>
        shouldStore(run, serverTable, row, storedIds.find(row)) &&
        (row.tableID || !removedJobs.has(jobNumberOf(serverTable, row))),
    );
    await classifyRows(run, { serverTable, rows: acceptedRows, storedIds }, incoming);
  }
  return { ...incoming, jobNumbers: [...new Set(incoming.jobNumbers)] };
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
