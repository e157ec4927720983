import { database } from '#database/database';
import { isCodeTable } from '#database/files/files';
import { syncTables } from '#database/map/syncTables';
import { IS_RESTORE_LOG } from '#database/writing/changeLog';
import type { AppEvents } from '#session/events';
import { isDayKey } from '#values/time/dayKey';
import { isFullDownload } from '../run/kinds';
import { isSyncAllowed, type SyncRun } from '../run/run';
import type { ReceivedRow, ReceivedTables } from '../wire/reply';
import type { RequestEntry } from '../wire/request';
import { isBlankKey, localTable, OfficeKeyMap } from './keys';
import { matchUnknownRows, readStoredRowIds } from './matchRows';
import { readUnacknowledgedJobs } from './newJobs';
import { type UndeletedRow, undeleteChangedRows } from './undeletedRows';

/** The rows of one reply, by local table, on their way into the database. */
export interface IncomingRows {
  /** Rows with their local row id, where they have a copy here. */
  rowsToStore: Record<string, ReceivedRow[]>;
  /** Rows that the office deleted. */
  deletedRows: Record<string, ReceivedRow[]>;
  /** Rows that answer a sent one, by the office's names: they carried their row id back. */
  acknowledgedRows: Record<string, ReceivedRow[]>;
  /** The jobs that rows came for, their own rows apart. */
  jobs: string[];
  /** What was deleted here and comes back, by local table. */
  undeletedRows: Record<string, UndeletedRow[]>;
  /** Row ids of the change-log rows that the office has heard of. */
  settledChanges: number[];
  /** Numbers of jobs that other customers have as well as a new job of this device. */
  conflictingJobNumbers: string[];
  /** What the user has to read when the rows are stored. */
  notices: AppEvents['notice'][];
}

/** Keys of days and the like stand where others have a job's number: "2026-03-01". */
const isJob = (number: unknown): number is string => !isBlankKey(number) && !isDayKey(String(number));

const isStored = (name: string): boolean => Object.hasOwn(syncTables, name) && database.hasTable(localTable(name));

/**
 * A device that only sends takes codes and messages, but no news of jobs. Answers to sent rows always count: without
 * the office's key the next edit would make a second record there.
 */
function wanted(run: SyncRun, name: string, row: ReceivedRow, copy?: number): boolean {
  // A full download says what there is, and need not say what is gone.
  if (isFullDownload(run.kind) && row[syncTables[name]!.status] === 'D') return false;
  if (row.tableID || isCodeTable(name) || name === 'Chat' || isSyncAllowed(run, 'Receive')) return true;
  return !!run.recordsToSend?.has(`${localTable(name)}/${copy}`);
}

/** Gives each row the id of its local copy. The same row may come twice: as an answer, and among the updates of its job. */
function match(name: string, rows: ReceivedRow[], copies: OfficeKeyMap<number>): ReceivedRow[] {
  const known = new OfficeKeyMap<ReceivedRow>(name);
  const matched = rows.filter(({ tableID }) => tableID);
  for (const row of matched) known.add(row, row);
  for (const row of rows.filter(({ tableID }) => !tableID)) {
    const earlier = known.find(row);
    if (earlier) {
      Object.assign(earlier, row, { tableID: earlier.tableID });
      continue;
    }
    row.tableID = copies.find(row) ?? null;
    known.add(row, row);
    matched.push(row);
  }
  return matched;
}

/** The entries with which these rows would go whole, as the office had deleted them: it has them again. */
async function readRestored({ db }: SyncRun, table: string, rows: readonly ReceivedRow[]): Promise<number[]> {
  const entries = await database.qp<{ tableID: number }>({
    query: `SELECT tableID FROM Sync WHERE stable = ? AND ${IS_RESTORE_LOG}
      AND CAST(sid AS INTEGER) IN (SELECT value FROM json_each(?))`,
    values: [table, JSON.stringify(rows.map(({ tableID }) => Number(tableID)))],
    db,
  });
  return entries.map(({ tableID }) => tableID);
}

function put(lists: Record<string, ReceivedRow[]>, table: string, rows: ReceivedRow[]): void {
  if (rows.length) lists[table] = [...(lists[table] ?? []), ...rows];
}

/** Jobs that were taken off the device while the office was asked what is new about them: a part must not come back. */
async function removedJobs(
  { db }: SyncRun,
  asked: readonly RequestEntry[],
  { Removal = [] }: ReceivedTables,
  begun: readonly string[],
): Promise<ReadonlySet<unknown>> {
  const stored = await database.q({ table: 'Removal', fields: ['tableID', 'rnumber'], db });
  const here = new Set<unknown>(stored.flatMap(({ tableID, rnumber }) => [tableID, rnumber]));
  return new Set([
    ...asked.flatMap(({ Type, Rpid }) => (Type || here.has(Rpid) ? [] : [Rpid])),
    ...begun.filter((number) => !here.has(number)),
    ...Removal.flatMap(({ tableID, rnumber }) => (tableID && !here.has(Number(tableID)) ? [rnumber] : [])),
  ]);
}

/** Sorts out the reply to a message that asked for this and carried these changes. Of the jobs `begun`, a part is stored. */
export async function classifyIncomingRows(
  run: SyncRun,
  updates: ReceivedTables,
  asked: readonly RequestEntry[],
  sent: readonly number[],
  begun: readonly string[],
): Promise<IncomingRows> {
  const incoming: IncomingRows = {
    rowsToStore: {},
    deletedRows: {},
    acknowledgedRows: {},
    undeletedRows: {},
    jobs: [],
    settledChanges: [...sent],
    conflictingJobNumbers: [],
    notices: [],
  };
  const jobs = new Set<string>();
  const unanswered = await readUnacknowledgedJobs(run.db, sent);
  const removed = await removedJobs(run, asked, updates, begun);
  for (const [name, rows] of Object.entries(updates).filter(([name]) => isStored(name))) {
    const table = localTable(name);
    const { fk, status } = syncTables[name]!;
    const job = fk ?? 'rnumber';
    const isOthers = (row: ReceivedRow) => !row.tableID && unanswered.has(row[job]);
    const all = rows.filter((row) => !isOthers(row));
    if (name === 'Removal') {
      const others = rows.filter(isOthers).map(({ rnumber }) => String(rnumber));
      incoming.conflictingJobNumbers = others.filter((number) => !unanswered.get(number));
    }
    if (name === 'Reminvent') for (const row of all) row.rcinvent ||= 'Y';
    const copies = await readStoredRowIds(run, name, all);
    const strangers = all.filter((row) => !row.tableID && row[status] !== 'D' && !copies.find(row));
    await undeleteChangedRows(run, name, all, strangers, incoming);
    const others = strangers.filter(({ tableID }) => !tableID);
    incoming.settledChanges.push(...(await matchUnknownRows(run, name, others, sent)));
    const received = all.filter(
      (row) => wanted(run, name, row, copies.find(row)) && (row.tableID || !removed.has(row[job])),
    );
    const answers = received.filter(({ tableID }) => tableID);
    const matched = match(name, received, copies);
    const kept = matched.filter((row) => row[status] !== 'D');
    // There the device notes what it still has to do when a message of its own has arrived.
    if (name === 'Chat') for (const row of kept) delete row.chhistory;
    put(incoming.acknowledgedRows, name, answers);
    put(incoming.rowsToStore, table, kept);
    incoming.settledChanges.push(...(await readRestored(run, table, kept)));
    put(
      incoming.deletedRows,
      table,
      matched.filter((row) => row[status] === 'D' && row.tableID),
    );
    for (const { rpidnumber } of kept) if (fk && isJob(rpidnumber)) jobs.add(rpidnumber);
  }
  return { ...incoming, jobs: [...jobs] };
}

/** How many rows came for each job, by the office's names of the tables. */
export function countRowsByJob(updates: ReceivedTables): Record<string, Record<string, number>> {
  const counts = new Map<string, Record<string, number>>();
  for (const [name, rows] of Object.entries(updates)) {
    if (!Object.hasOwn(syncTables, name)) continue;
    for (const { rpidnumber } of rows) {
      if (!rpidnumber) continue;
      const ofJob = counts.get(String(rpidnumber)) ?? {};
      ofJob[name] = (ofJob[name] ?? 0) + 1;
      counts.set(String(rpidnumber), ofJob);
    }
  }
  return Object.fromEntries(counts);
}
