import { database } from '#database/database';
import { isCodeTable } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import { IS_RESEND_ENTRY } from '#database/writing/changeLog';
import type { AppEvents } from '#session/events';
import { isDayKey } from '#values/time/dayKey';
import { isFullDownload } from '../run/kinds';
import { isSyncAllowed, type SyncRun } from '../run/run';
import type { ReceivedRow, ReceivedTables } from '../wire/reply';
import type { RequestEntry } from '../wire/request';
import { isBlankOrTemporary, localTable, ServerKeyMap } from './keys';
import { matchUnknownRows, readStoredRowIds } from './matchRows';
import { readUnacknowledgedJobs } from './newJobs';
import { type UndeletedRow, undeleteChangedRows } from './undeletedRows';

/** What a reply of the office contains, sorted by what has to be done with it. The tables have their local names. */
export interface IncomingRows {
  /** Rows that are stored. A row that is already on this device has its local row ID (`tableID`). */
  rowsToStore: Record<string, ReceivedRow[]>;
  /** Rows that the office has deleted and that are on this device. */
  deletedRows: Record<string, ReceivedRow[]>;
  /** Replies to rows that this device has sent. They carry the row ID. These tables have the office's names. */
  acknowledgedRows: Record<string, ReceivedRow[]>;
  /** The numbers of the jobs to which the rows belong. */
  jobs: string[];
  /** Rows that were deleted here and come back, because a colleague has changed them. */
  undeletedRows: Record<string, UndeletedRow[]>;
  /** The row IDs of the entries of the change log that are no longer pending. */
  settledChangeIds: number[];
  /** Numbers of new jobs of this device under which the office has another customer's job. */
  conflictingJobNumbers: string[];
  /** What the user has to read after the rows are stored. */
  notices: AppEvents['notice'][];
}

/** Whether a value is the number of a job. Rows without a job may have a day instead, such as "2026-03-01". */
const isJobNumber = (value: unknown): value is string => !isBlankOrTemporary(value) && !isDayKey(String(value));

const isStoredTable = (officeTable: string): boolean =>
  Object.hasOwn(syncTables, officeTable) && database.hasTable(localTable(officeTable));

/**
 * Whether a received row is stored. If the office's settings forbid this run to receive, updates of jobs are ignored.
 * But three kinds of rows are always stored: codes and messages, replies to rows that this device has sent, and updates
 * of records that it is about to send. `storedId` is the row ID if the row is already on this device.
 */
function shouldStore(run: SyncRun, officeTable: string, row: ReceivedRow, storedId?: number): boolean {
  // A full download replaces the whole table, so deletions in it mean nothing.
  if (isFullDownload(run.kind) && row[syncTables[officeTable]!.status] === 'D') return false;
  const isReplyToSentRow = !!row.tableID;
  if (isReplyToSentRow || isCodeTable(officeTable) || officeTable === 'Chat' || isSyncAllowed(run, 'Receive'))
    return true;
  return !!run.recordsToSend?.has(`${localTable(officeTable)}/${storedId}`);
}

/**
 * Gives each row its local row ID, if it is already on this device. A reply may contain the same row twice: as the
 * reply to a sent row, and with the updates of its job. Such rows are merged into one.
 */
function addRowIds(officeTable: string, rows: ReceivedRow[], storedIds: ServerKeyMap<number>): ReceivedRow[] {
  const rowsByKey = new ServerKeyMap<ReceivedRow>(officeTable);
  const rowsWithId = rows.filter(({ tableID }) => tableID);
  for (const row of rowsWithId) rowsByKey.add(row, row);
  for (const row of rows.filter(({ tableID }) => !tableID)) {
    const sameRow = rowsByKey.find(row);
    if (sameRow) {
      Object.assign(sameRow, row, { tableID: sameRow.tableID });
      continue;
    }
    row.tableID = storedIds.find(row) ?? null;
    rowsByKey.add(row, row);
    rowsWithId.push(row);
  }
  return rowsWithId;
}

/**
 * Returns the entries of the change log that would send these rows as a whole, because the office had deleted them.
 * They are no longer needed, because the office has the rows again.
 */
async function readSettledRestores(
  { db }: SyncRun,
  table: string,
  receivedRows: readonly ReceivedRow[],
): Promise<number[]> {
  const entries = await database.qp<{ tableID: number }>({
    query: `SELECT tableID FROM Sync WHERE stable = ? AND ${IS_RESEND_ENTRY}
      AND CAST(sid AS INTEGER) IN (SELECT value FROM json_each(?))`,
    values: [table, JSON.stringify(receivedRows.map(({ tableID }) => Number(tableID)))],
    db,
  });
  return entries.map(({ tableID }) => tableID);
}

function addRows(rowsByTable: Record<string, ReceivedRow[]>, table: string, rows: ReceivedRow[]): void {
  if (rows.length) rowsByTable[table] = [...(rowsByTable[table] ?? []), ...rows];
}

/**
 * Returns the jobs that the user has removed from the device since the request was sent. The reply still contains their
 * updates. If those were stored, a part of the job would come back.
 */
async function findRemovedJobs(
  { db }: SyncRun,
  requestEntries: readonly RequestEntry[],
  { Removal: receivedJobs = [] }: ReceivedTables,
  jobsOfEarlierBatches: readonly string[],
): Promise<ReadonlySet<unknown>> {
  const storedJobs = await database.q({ table: 'Removal', fields: ['tableID', 'rnumber'], db });
  const storedIdsAndNumbers = new Set<unknown>(storedJobs.flatMap(({ tableID, rnumber }) => [tableID, rnumber]));
  return new Set([
    // Entries without a type request the updates of jobs that were on the device.
    ...requestEntries.flatMap(({ Type, Rpid }) => (Type || storedIdsAndNumbers.has(Rpid) ? [] : [Rpid])),
    ...jobsOfEarlierBatches.filter((jobNumber) => !storedIdsAndNumbers.has(jobNumber)),
    ...receivedJobs.flatMap(({ tableID, rnumber }) =>
      tableID && !storedIdsAndNumbers.has(Number(tableID)) ? [rnumber] : [],
    ),
  ]);
}

/**
 * Sorts the rows of a reply by what has to be done with them: store, delete or ignore. Also finds out which of them are
 * already on this device. `requestEntries` and `sentChanges` are what the request contained. A long reply is stored in
 * several batches, and `jobsOfEarlierBatches` are the jobs that are already stored.
 */
export async function classifyIncomingRows(
  run: SyncRun,
  receivedTables: ReceivedTables,
  requestEntries: readonly RequestEntry[],
  sentChanges: readonly number[],
  jobsOfEarlierBatches: readonly string[],
): Promise<IncomingRows> {
  const incoming: IncomingRows = {
    rowsToStore: {},
    deletedRows: {},
    acknowledgedRows: {},
    undeletedRows: {},
    jobs: [],
    settledChangeIds: [...sentChanges],
    conflictingJobNumbers: [],
    notices: [],
  };
  const jobNumbers = new Set<string>();
  const unacknowledgedJobs = await readUnacknowledgedJobs(run.db, sentChanges);
  const removedJobs = await findRemovedJobs(run, requestEntries, receivedTables, jobsOfEarlierBatches);
  for (const [officeTable, allRows] of Object.entries(receivedTables).filter(([name]) => isStoredTable(name))) {
    const table = localTable(officeTable);
    const { fk, status } = syncTables[officeTable]!;
    const jobColumn = fk ?? 'rnumber';

    // A new job of this device may have the same number as another customer's job, whose rows must not get into it.
    const isOfOtherCustomer = (row: ReceivedRow) => !row.tableID && unacknowledgedJobs.has(row[jobColumn]);
    const rows = allRows.filter((row) => !isOfOtherCustomer(row));
    if (officeTable === 'Removal') {
      const otherJobs = allRows.filter(isOfOtherCustomer).map(({ rnumber }) => String(rnumber));
      // If the new job was sent before, this may be the job itself, whose reply was lost.
      incoming.conflictingJobNumbers = otherJobs.filter((jobNumber) => !unacknowledgedJobs.get(jobNumber));
    }
    if (officeTable === 'Reminvent') for (const row of rows) row.rcinvent ||= 'Y';

    // Rows that seem to be new may have been deleted or created on this device.
    const storedIds = await readStoredRowIds(run, officeTable, rows);
    const unknownRows = rows.filter((row) => !row.tableID && row[status] !== 'D' && !storedIds.find(row));
    await undeleteChangedRows(run, officeTable, rows, unknownRows, incoming);
    const stillUnknownRows = unknownRows.filter(({ tableID }) => !tableID);
    incoming.settledChangeIds.push(...(await matchUnknownRows(run, officeTable, stillUnknownRows, sentChanges)));

    const receivedRows = rows.filter(
      (row) =>
        shouldStore(run, officeTable, row, storedIds.find(row)) && (row.tableID || !removedJobs.has(row[jobColumn])),
    );
    const acknowledgedRows = receivedRows.filter(({ tableID }) => tableID);
    const matchedRows = addRowIds(officeTable, receivedRows, storedIds);
    const rowsToStore = matchedRows.filter((row) => row[status] !== 'D');
    // In this column, the device notes what it still has to do after a message was sent. The office's value is ignored.
    if (officeTable === 'Chat') for (const row of rowsToStore) delete row.chhistory;
    addRows(incoming.acknowledgedRows, officeTable, acknowledgedRows);
    addRows(incoming.rowsToStore, table, rowsToStore);
    incoming.settledChangeIds.push(...(await readSettledRestores(run, table, rowsToStore)));
    addRows(
      incoming.deletedRows,
      table,
      matchedRows.filter((row) => row[status] === 'D' && row.tableID),
    );
    for (const { rpidnumber } of rowsToStore) if (fk && isJobNumber(rpidnumber)) jobNumbers.add(rpidnumber);
  }
  return { ...incoming, jobs: [...jobNumbers] };
}

/**
 * Returns how many rows a reply contains for each job, such as `{ R10234: { Reminvent: 12, Diary: 1 } }`. The tables
 * have the office's names.
 */
export function countRowsByJob(receivedTables: ReceivedTables): Record<string, Record<string, number>> {
  const countsByJob = new Map<string, Record<string, number>>();
  for (const [officeTable, rows] of Object.entries(receivedTables)) {
    if (!Object.hasOwn(syncTables, officeTable)) continue;
    for (const { rpidnumber } of rows) {
      if (!rpidnumber) continue;
      const jobCounts = countsByJob.get(String(rpidnumber)) ?? {};
      jobCounts[officeTable] = (jobCounts[officeTable] ?? 0) + 1;
      countsByJob.set(String(rpidnumber), jobCounts);
    }
  }
  return Object.fromEntries(countsByJob);
}
