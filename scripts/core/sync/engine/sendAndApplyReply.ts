import { database, type TableName } from '#database/database';
import { type Change, statusLetters } from '#database/writing/loggedChange';
import { current } from '#session/current';
import { plainDates } from '#values/time/dates';
import { hasRequiredReferenceData } from '../receiving/receivedCodes';
import { syncTokenAt } from '../receiving/syncTokens';
import { formatErrorForLog, log, type SyncRun, throwIfCancelled } from '../run/run';
import { needsKeyInReply, type Updates } from '../run/syncResult';
import { forgetFailedChanges, recordFailureAndGetRefusalReason } from '../sending/failedChanges';
import { markAsNotSent } from '../sending/newRows';
import { combineChangesByRow } from '../sending/rowsToSend';
import { serializeRequest } from '../sending/writeRequest';
import { addWorker } from '../wire/addWorker';
import { hasRows, parseReplyChunks, type ReceivedTables, type SyncTimes } from '../wire/reply';
import { parseReplyStatus } from '../wire/replyStatus';
import type { RequestedOperation } from '../wire/request';
import { postToServer } from '../wire/send';
import { REQUEST_TIMEOUT } from '../wire/web';
import { applyReply } from './apply';
import { FILE_REFUSED_TEXT, NOT_FROM_SERVER, recordRefusal } from './refusals';

export interface RunSummary {
  /** The numbers of the jobs for which the server has sent rows. */
  jobNumbers: string[];
  /** Is missing if no request was needed, and after some failures. */
  requestedOperations?: readonly RequestedOperation[];
}

function postRequest({ login, signal }: SyncRun, body: Blob): Promise<string> {
  const parameters = { process: 'setsync', company: current.companyCode, ...login() };
  return postToServer(parameters, body, REQUEST_TIMEOUT, signal).catch((error) => {
    // Only log this on the device. The log lines of the run also become an event, which the user can read.
    database.logMessage(`Request failed (${formatErrorForLog(error)})`);
    throw error;
  });
}

/**
 * In milliseconds. Each request asks for what has changed since two minutes before the last request. Otherwise the
 * reply would lack rows that the server was just storing at that time, or that a server with a slow clock has stored.
 */
const SYNC_TOKEN_MARGIN = 2 * 60_000;

const createSyncTimes = ({ nextSyncToken: token }: SyncRun): SyncTimes => ({
  date: plainDates.toDefault(),
  time: plainDates.toLongTime(),
  token,
});

/** Rows that are no longer on this device don't count, because the user may have deleted them before they were sent. */
async function hasSentNewRows({ db }: SyncRun, changes: readonly Change[]): Promise<boolean> {
  const newRows = combineChangesByRow(changes).filter(({ table, status }) =>
    needsKeyInReply(table, statusLetters[status]),
  );
  for (const table of new Set(newRows.map((change) => change.table))) {
    const rowIds = newRows.filter((change) => change.table === table).map(({ rowId }) => rowId);
    const conditions = [{ name: 'tableID', op: 'in', val: rowIds }] as const;
    const storedRows = await database.q({ table: table as TableName, fields: ['tableID'], conditions, limit: 1, db });
    if (storedRows.length) return true;
  }
  return false;
}

function findRefusal(updates: ReceivedTables, changes: readonly Change[]): { isRefused: boolean; reason: string } {
  // If the server refuses a file, it replies with an empty list of files.
  const isFileRefused = updates.File?.length === 0 && changes.some(({ table }) => table === 'File');
  const errorText = String(updates.Tavu_Error?.[0]?.Error ?? '');
  const reason = errorText || (isFileRefused ? FILE_REFUSED_TEXT : '');
  // An error without any rows means that the server has refused the changes. If there are rows as well, the server has
  // stored the changes, and the error is only a remark.
  const isOnlyError = !!reason && !hasRows(updates);
  return { isRefused: isFileRefused || (!!changes.length && isOnlyError), reason };
}

/** Returns undefined if the reply isn't a success. `run.syncResult` then has the reason, if it is known. */
async function parseReply(
  run: SyncRun,
  changes: readonly Change[],
  replyText: string,
  syncTimes: SyncTimes,
): Promise<ReceivedTables | undefined> {
  const reply = await addWorker('parseServerReply', { text: replyText, syncTimes }, run.signal);
  // This is about the reply. "not by the office" means that something else has replied, such as a Wi-Fi's login page.
  log(run, `Request received (${reply.result === true ? 'TRUE' : reply.result || 'not by the office'})`);
  if (reply.result !== true) {
    recordRefusal(run, replyText, reply.result);
    return undefined;
  }
  const updates = await parseReplyChunks(reply);
  const { isRefused, reason } = findRefusal(updates, changes);
  Object.assign(run.syncResult, isRefused ? { outcome: 'refused', reason } : { reason });
  if (isRefused) return undefined;
  // To a new row, the server replies with the row and its key, or at least with "TRUE". Without either of them, the
  // reply probably comes from the login page of a Wi-Fi.
  const hasRowsOrKeyword = hasRows(updates) || !!parseReplyStatus(replyText).keyword;
  if (!hasRowsOrKeyword && (await hasSentNewRows(run, changes))) {
    recordRefusal(run, replyText, NOT_FROM_SERVER);
    return undefined;
  }
  return hasRequiredReferenceData(run, updates) ? updates : undefined;
}

/** Returns undefined if the server has crashed for the second time because of these changes. They count as refused. */
const postAndCountServerCrashes = (run: SyncRun, changes: readonly Change[], body: Blob): Promise<string | undefined> =>
  postRequest(run, body).catch(async (error) => {
    const reason = await recordFailureAndGetRefusalReason(run, changes, error);
    if (!reason) throw error;
    Object.assign(run.syncResult, { outcome: 'refused', reason });
    return undefined;
  });

async function handleReply(
  run: SyncRun,
  changes: readonly Change[],
  requestedOperations: readonly RequestedOperation[],
  replyText: string,
): Promise<string[]> {
  const { syncResult } = run;
  const syncTimes = createSyncTimes(run);
  const updates = await parseReply(run, changes, replyText, syncTimes);
  log(run, `Complete started (${updates ? 'TRUE' : 'FALSE'})`); // whether the reply was accepted
  if (!updates) {
    // "FALSE" without a reason isn't a refusal, but the server has not stored the changes either.
    const isNotStored = syncResult.outcome === 'refused' || parseReplyStatus(replyText).keyword === 'FALSE';
    if (isNotStored) await markAsNotSent(run, changes);
    return [];
  }
  const acknowledgedChangeIds = changes.map(({ changeId }) => changeId);
  const jobNumbers = await applyReply({ run, requestedOperations, acknowledgedChangeIds, updates, syncTimes });
  Object.assign(syncResult, { outcome: 'done', updates: updates as Updates });
  return jobNumbers;
}

/** `operations` are what the request asks for. By default, they depend on the kind of the run and on the changes. */
export async function sendAndApplyReply(
  run: SyncRun,
  changes: readonly Change[],
  operations?: readonly RequestedOperation[],
): Promise<RunSummary> {
  Object.assign(run.syncResult, { outcome: 'unanswered', updates: {}, reason: '' });
  const startedAt = Date.now();
  const { body, requestedOperations } = await serializeRequest(run, changes, operations);
  log(run, 'Begin Prep Concluded. Sync Continuing.');
  log(run, 'Send request');
  const replyText = await postAndCountServerCrashes(run, changes, body);
  throwIfCancelled(run);
  if (replyText === undefined) return { jobNumbers: [], requestedOperations };
  forgetFailedChanges(run, changes);
  run.nextSyncToken = syncTokenAt(startedAt - SYNC_TOKEN_MARGIN);
  const jobNumbers = await handleReply(run, changes, requestedOperations, replyText);
  return { jobNumbers, requestedOperations };
}
