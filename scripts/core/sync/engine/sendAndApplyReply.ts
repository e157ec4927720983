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
import { combineChangesByRecord } from '../sending/rowsToSend';
import { serializeRequest } from '../sending/writeRequest';
import { addWorker } from '../wire/addWorker';
import { hasRows, parseReplyChunks, type ReceivedTables, type SyncTimes } from '../wire/reply';
import { parseReplyStatus } from '../wire/replyStatus';
import type { RequestEntry } from '../wire/request';
import { postToServer } from '../wire/send';
import { REQUEST_TIMEOUT } from '../wire/web';
import { applyReply } from './apply';
import { FILE_REFUSED_TEXT, recordRefusal } from './refusals';

/** What a sync run has done, besides its result. */
export interface RunSummary {
  /** The numbers of the jobs for which the server has sent rows. */
  jobs: string[];
  /** What the server was asked for. Is missing if no request was needed. */
  entriesInRequest?: readonly RequestEntry[];
}

/** Sends a request and returns the text of the reply. */
function postRequest({ login, signal }: SyncRun, body: Blob): Promise<string> {
  const parameters = { process: 'setsync', company: current.companyCode, ...login() };
  return postToServer(parameters, body, REQUEST_TIMEOUT, signal).catch((error) => {
    // Only log this on the device. The log lines of the run also become an event, which the user can read.
    database.logMessage(`Request failed (${formatErrorForLog(error)})`);
    throw error;
  });
}

/**
 * The next request asks for updates since this long before the current one, in milliseconds. Otherwise it would miss
 * the rows that the server was just storing, and those that were stored by a server whose clock is slow.
 */
const SYNC_TOKEN_MARGIN = 2 * 60_000;

const createSyncTimes = ({ nextSyncToken: token }: SyncRun): SyncTimes => ({
  date: plainDates.toDefault(),
  time: plainDates.toLongTime(),
  token,
});

/**
 * Whether a request has sent a new row, for which the server must return a key. Rows that the user has deleted
 * meanwhile don't count, because they weren't sent.
 */
async function hasSentNewRows({ db }: SyncRun, changes: readonly Change[]): Promise<boolean> {
  const newRows = combineChangesByRecord(changes).filter(({ table, status }) =>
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

/**
 * Parses the server's reply to a request, and returns the received rows. Returns undefined if the server has not stored
 * the uploaded changes. The result of the sync run then says why.
 */
async function parseReply(
  run: SyncRun,
  changes: readonly Change[],
  replyText: string,
  syncTimes: SyncTimes,
): Promise<ReceivedTables | undefined> {
  // A worker thread parses the text, so that the app doesn't freeze.
  const reply = await addWorker('parseServerReply', { text: replyText, syncTimes }, run.signal);
  // This line of the log is about the reply, not the request.
  log(run, `Request received (${reply.result === true ? 'TRUE' : reply.result || 'not by the office'})`);
  // `result` is true, or the text with which the server has refused the request.
  if (reply.result !== true) {
    recordRefusal(run, replyText, reply.result);
    return undefined;
  }
  const updates = await parseReplyChunks(reply);
  const isEmpty = !hasRows(updates);
  const isFileRefused = updates.File?.length === 0 && changes.some(({ table }) => table === 'File');
  const errorText = String(updates.Tavu_Error?.[0]?.Error ?? '');
  const reason = errorText || (isFileRefused ? FILE_REFUSED_TEXT : '');
  // If there are rows besides the error, the server has stored the changes, and the error is only a remark.
  const isRefused = isFileRefused || (!!changes.length && !!reason && isEmpty);
  Object.assign(run.syncResult, isRefused ? { outcome: 'refused', reason } : { reason });
  if (isRefused) return undefined;
  // To a new row, the server replies with its key, or at least with "TRUE". If there is only an empty list, it was
  // probably not the server that has replied, but the login page of a Wi-Fi. Then the changes stay pending.
  const hasNeitherKeywordNorRows = isEmpty && !parseReplyStatus(replyText).keyword;
  const areKeysMissing = hasNeitherKeywordNorRows && (await hasSentNewRows(run, changes));
  if (areKeysMissing) {
    recordRefusal(run, replyText, '');
    return undefined;
  }
  return hasRequiredReferenceData(run, updates) ? updates : undefined;
}

/**
 * Uploads changes in one request, and stores the rows of the reply. The changes stay in the change log until the server
 * has acknowledged them. `requestEntries` are what the server is asked for. If they aren't given, they are created for
 * the sync run.
 */
export async function sendAndApplyReply(
  run: SyncRun,
  changes: readonly Change[],
  requestEntries?: readonly RequestEntry[],
): Promise<RunSummary> {
  const { syncResult } = run;
  Object.assign(syncResult, { outcome: 'unanswered', updates: {}, reason: '' });
  const startedAt = Date.now();
  const { body, entriesInRequest } = await serializeRequest(run, changes, requestEntries);
  log(run, 'Begin Prep Concluded. Sync Continuing.');
  log(run, 'Send request');
  const replyText = await postRequest(run, body).catch(async (error) => {
    // If the server crashes a second time because of the same changes, they count as refused.
    const reason = await recordFailureAndGetRefusalReason(run, changes, error);
    if (!reason) throw error;
    Object.assign(syncResult, { outcome: 'refused', reason });
  });
  throwIfCancelled(run);
  if (replyText === undefined) return { jobs: [], entriesInRequest };
  forgetFailedChanges(run, changes);
  run.nextSyncToken = syncTokenAt(startedAt - SYNC_TOKEN_MARGIN);
  const syncTimes = createSyncTimes(run); // are written into each stored row
  const updates = await parseReply(run, changes, replyText, syncTimes);
  log(run, `Complete started (${updates ? 'TRUE' : 'FALSE'})`); // whether the reply was accepted
  if (!updates) {
    // "FALSE" without a reason isn't a refusal, but the server has not stored the changes either.
    const isNotStored = syncResult.outcome === 'refused' || parseReplyStatus(replyText).keyword === 'FALSE';
    if (isNotStored) await markAsNotSent(run, changes);
    return { jobs: [], entriesInRequest };
  }
  const sentChangeIds = changes.map(({ changeId }) => changeId);
  const jobs = await applyReply({ run, entriesInRequest, sentChangeIds, updates, syncTimes });
  Object.assign(syncResult, { outcome: 'done', updates: updates as Updates });
  return { jobs, entriesInRequest };
}
