import { database, type TableName } from '#database/database';
import { type Change, statusLetters } from '#database/writing/loggedChange';
import { current } from '#session/current';
import { plainDates } from '#values/time/dates';
import { hasRequiredCodes } from '../receiving/receivedCodes';
import { syncTokenAt } from '../receiving/syncTokens';
import { formatErrorForLog, log, type SyncRun, throwIfCancelled } from '../run/run';
import { needsKeyInReply, type Updates } from '../run/syncResult';
import { forgetFailedChanges, recordFailedChanges } from '../sending/failedChanges';
import { markAsNotSent } from '../sending/newRows';
import { combineChangesByRecord } from '../sending/records';
import { serializeRequest } from '../sending/writeRequest';
import { addWorker } from '../wire/addWorker';
import { hasRows, parseReplyChunks, type ReceivedTables, type SyncStamps } from '../wire/reply';
import { parseReplyStatus } from '../wire/replyStatus';
import type { RequestEntry } from '../wire/request';
import { postToServer } from '../wire/send';
import { REQUEST_TIMEOUT } from '../wire/web';
import { applyReply } from './apply';
import { FILE_REFUSED_TEXT, recordRefusal } from './refusals';

/** What a run has done, besides its result. */
export interface RunSummary {
  /** The jobs for which rows have come. */
  jobs: string[];
  /** What the office was asked for. Is missing if no request was needed. */
  entriesInRequest?: readonly RequestEntry[];
}

/** Sends a request and returns the text of the reply. */
function postRequest({ login, signal }: SyncRun, body: Blob): Promise<string> {
  const parameters = { process: 'setsync', company: current.companyCode, ...login() };
  return postToServer(parameters, body, REQUEST_TIMEOUT, signal).catch((error) => {
    // This isn't added to the lines of the run, because the user can read those in an event.
    database.logMessage(`Request failed (${formatErrorForLog(error)})`);
    throw error;
  });
}

/**
 * The next request asks for updates from this long before the present one, in milliseconds. Otherwise it would miss
 * what the office was just storing, and what was stored by a server whose clock is slow.
 */
const SYNC_TOKEN_MARGIN = 2 * 60_000;

const createStamps = ({ nextSyncToken: token }: SyncRun): SyncStamps => ({
  date: plainDates.toDefault(),
  time: plainDates.toLongTime(),
  token,
});

/**
 * Whether a request has sent a new row, for which the office must return a key. Rows that the user has deleted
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
 * Parses a reply and returns the received rows. Returns undefined if the office has not stored the sent changes. The
 * result of the run then says why.
 */
async function parseReply(
  run: SyncRun,
  changes: readonly Change[],
  replyText: string,
  stamps: SyncStamps,
): Promise<ReceivedTables | undefined> {
  const reply = await addWorker('parseServerReply', { text: replyText, stamps }, run.signal);
  log(run, `Request received (${reply.result === true ? 'TRUE' : reply.result || 'not by the office'})`);
  if (reply.result !== true) {
    recordRefusal(run, replyText, reply.result);
    return undefined;
  }
  const updates = await parseReplyChunks(reply);
  const isEmpty = !hasRows(updates);
  const isFileRefused = updates.File?.length === 0 && changes.some(({ table }) => table === 'File');
  const reason = String(updates.Tavu_Error?.[0]?.Error ?? '') || (isFileRefused ? FILE_REFUSED_TEXT : '');
  // If there are rows besides the error, the office has stored the changes, and the error is only a remark.
  const isRefused = isFileRefused || (!!changes.length && !!reason && isEmpty);
  Object.assign(run.syncResult, isRefused ? { outcome: 'refused', reason } : { reason });
  if (isRefused) return undefined;
  const hasNoKeys = isEmpty && !parseReplyStatus(replyText).keyword && (await hasSentNewRows(run, changes));
  if (hasNoKeys) {
    // Without any key for the new rows, the reply doesn't come from the office.
    recordRefusal(run, replyText, '');
    return undefined;
  }
  return hasRequiredCodes(run, updates) ? updates : undefined;
}

/**
 * Sends changes to the office in one request, and stores the reply. The changes stay in the change log until the office
 * has acknowledged them. `requestEntries` are what the office is asked for. If they aren't given, they are created for
 * the run.
 */
export async function sendAndApplyReply(
  run: SyncRun,
  changes: readonly Change[],
  requestEntries?: readonly RequestEntry[],
): Promise<RunSummary> {
  Object.assign(run.syncResult, { outcome: 'unanswered', updates: {}, reason: '' });
  const startedAt = Date.now();
  const { body, entriesInRequest } = await serializeRequest(run, changes, requestEntries);
  log(run, 'Begin Prep Concluded. Sync Continuing.');
  log(run, 'Send request');
  const replyText = await postRequest(run, body).catch(async (error) => {
    const reason = await recordFailedChanges(run, changes, error);
    if (!reason) throw error;
    Object.assign(run.syncResult, { outcome: 'refused', reason });
  });
  throwIfCancelled(run);
  if (replyText === undefined) return { jobs: [], entriesInRequest };
  forgetFailedChanges(run, changes);
  run.nextSyncToken = syncTokenAt(startedAt - SYNC_TOKEN_MARGIN);
  const stamps = createStamps(run);
  const updates = await parseReply(run, changes, replyText, stamps);
  log(run, `Complete started (${updates ? 'TRUE' : 'FALSE'})`);
  if (!updates) {
    // "FALSE" without a reason isn't a refusal, but the office has not stored the changes either.
    const isNotStored = run.syncResult.outcome === 'refused' || parseReplyStatus(replyText).keyword === 'FALSE';
    if (isNotStored) await markAsNotSent(run, changes);
    return { jobs: [], entriesInRequest };
  }
  const sent = changes.map(({ changeId }) => changeId);
  const jobs = await applyReply({ run, entriesInRequest, sentChangeIds: sent, updates, stamps });
  Object.assign(run.syncResult, { outcome: 'done', updates: updates as Updates });
  return { jobs, entriesInRequest };
}
