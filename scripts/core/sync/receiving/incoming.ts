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

/*
 * Received rows get their row ID on this device (`tableID`) in three steps. A row that has none afterwards is new:
 * 1. The server returns it with each row that this device has sent.
 * 2. `recogniseUnknownRows` finds rows that seem to be new, but were created or deleted on this device.
 * 3. `mergeCopiesAndAddRowIds` finds all others by their server keys.
 */

/** What a reply of the server contains, sorted by what has to be done with it. The tables have their local names. */
export interface IncomingRows {
  rowsToStore: Record<string, ReceivedRow[]>;
  /** Rows that were deleted on the server and that are on this device. */
  deletedRows: Record<string, ReceivedRow[]>;
  /** The rows of steps 1 and 2. These tables have the server's names. */
  acknowledgedRows: Record<string, ReceivedRow[]>;
  jobNumbers: string[];
  /** Rows that were deleted here and come back, because a colleague has changed them. */
  restoredRows: Record<string, RestoredRow[]>;
  /** Changes that needn't be sent any more. They are removed from the change log when the rows are stored. */
  obsoleteChangeIds: number[];
  /** Numbers of new jobs of this device under which the server has another customer's job. */
  conflictingJobNumbers: string[];
  /** What the user has to read after the rows are stored. */
  notices: AppEvents['notice'][];
}

export interface RequestContents {
  requestedOperations: readonly RequestedOperation[];
  /** The changes that were sent with the request. */
  acknowledgedChangeIds: readonly number[];
}

interface TableRows {
  serverTable: string;
  rows: ReceivedRow[];
  /** The row IDs of the rows that are stored on this device. */
  storedIds: ServerKeyMap<number>;
}

/** Rows without a job may have a day instead of its number, such as "2026-03-01". */
const isJobNumber = (value: unknown): value is string => !isBlankOrTemporary(value) && !isDayKey(String(value));

const isStoredTable = (serverTable: string): boolean =>
  Object.hasOwn(syncTables, serverTable) && database.hasTable(localTable(serverTable));

const jobNumberOf = (serverTable: string, row: ReceivedRow): ReceivedRow[string] | undefined =>
  row[syncTables[serverTable]!.fk ?? 'rnumber'];

const isDeletedOnServer = (serverTable: string, row: ReceivedRow): boolean =>
  row[syncTables[serverTable]!.status] === 'D';

/** Some rows are also stored if the office's settings forbid this run to receive updates. */
function shouldStore(run: SyncRun, serverTable: string, row: ReceivedRow, storedId?: number): boolean {
  // A full download replaces the whole table, so deletions in it mean nothing.
  if (isDeletedOnServer(serverTable, row) && isFullDownload(run.kind)) return false;
  const isReplyToSentRow = !!row.tableID;
  const isAlwaysReceived = isSharedTable(serverTable) || serverTable === 'Chat';
  if (isReplyToSentRow || isAlwaysReceived || isSyncAllowed(run, 'Receive')) return true;
  return !!run.rowsWaitingForUpdates?.has(`${localTable(serverTable)}/${storedId}`);
}

/** A reply may contain the same row twice: as the reply to a sent row, and with the updates of its job. */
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

/** These changes would restore rows that were deleted on the server. They are obsolete if the server sends the rows. */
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
 * The user may have removed jobs from the device since the request was sent. If their updates were stored, a part of
 * each job would come back.
 */
async function findRemovedJobs(
  { db }: SyncRun,
  requestedOperations: readonly RequestedOperation[],
  { Removal: receivedJobs = [] }: ReceivedTables,
  jobsOfEarlierBatches: readonly string[],
): Promise<ReadonlySet<unknown>> {
  const storedJobs = await database.q({ table: 'Removal', fields: ['tableID', 'rnumber'], db });
  const storedIds = new Set<unknown>(storedJobs.map(({ tableID }) => tableID));
  const storedNumbers = new Set<unknown>(storedJobs.map(({ rnumber }) => rnumber));

  // Operations without a type request the updates of jobs that were on the device.
  const requestedNumbers = requestedOperations.filter(({ Type }) => !Type).map(({ Rpid: jobNumber }) => jobNumber);
  // A received job with a `tableID` was sent by this device, so it was stored here at that time.
  const removedJobs = receivedJobs.filter(({ tableID }) => tableID && !storedIds.has(Number(tableID)));
  return new Set([
    ...[...requestedNumbers, ...jobsOfEarlierBatches].filter((jobNumber) => !storedNumbers.has(jobNumber)),
    ...removedJobs.map(({ rnumber }) => rnumber),
  ]);
}

/** Another customer's job may have the same number as a new job of this device. */
const isOfOtherCustomer = (
  serverTable: string,
  row: ReceivedRow,
  unacknowledgedJobs: ReadonlyMap<unknown, boolean>,
): boolean => !row.tableID && unacknowledgedJobs.has(jobNumberOf(serverTable, row));

/**
 * If the new job was sent before, the received job may be this new job itself, because the reply to it may have been
 * lost. So the number of such a job isn't returned.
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

async function classifyRows(run: SyncRun, tableRows: TableRows, incoming: IncomingRows): Promise<void> {
  const { serverTable, rows } = tableRows;
  const table = localTable(serverTable);
  // Select these before the other rows get their row IDs.
  const acknowledgedRows = rows.filter(({ tableID }) => tableID);
  const rowsWithId = mergeCopiesAndAddRowIds(tableRows);
  const rowsToStore = rowsWithId.filter((row) => !isDeletedOnServer(serverTable, row));
  const deletedRows = rowsWithId.filter((row) => isDeletedOnServer(serverTable, row) && row.tableID);
  // In this column, the device notes what it still has to do after a message was sent. The server's value is ignored.
  if (serverTable === 'Chat') for (const row of rowsToStore) delete row.chhistory;
  addRows(incoming.acknowledgedRows, serverTable, acknowledgedRows);
  addRows(incoming.rowsToStore, table, rowsToStore);
  addRows(incoming.deletedRows, table, deletedRows);
  incoming.obsoleteChangeIds.push(...(await readObsoleteResendIds(run, table, rowsToStore)));
  const belongsToJobs = !!syncTables[serverTable]!.fk;
  for (const { rpidnumber } of rowsToStore)
    if (belongsToJobs && isJobNumber(rpidnumber)) incoming.jobNumbers.push(rpidnumber);
}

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
    // On this device, one table has all lines of a job. "Y" marks the items of the inventory.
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

/** Returns numbers such as `{ R10234: { Reminvent: 12, Diary: 1 } }`. The tables have the server's names. */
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
