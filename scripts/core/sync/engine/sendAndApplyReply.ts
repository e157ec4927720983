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
import { foldChanges } from '../sending/records';
import { writeRequest } from '../sending/writeRequest';
import { addWorker } from '../wire/addWorker';
import { hasRows, type ReceivedTables, readChunks, type SyncStamps } from '../wire/reply';
import { parseReplyStatus } from '../wire/replyStatus';
import type { RequestEntry } from '../wire/request';
import { postToOffice } from '../wire/send';
import { REQUEST_TIMEOUT } from '../wire/web';
import { applyReply } from './apply';
import { FILE_REFUSED_TEXT, recordRefusal } from './refusals';

/** What a run leaves beside its answer. */
export interface RunSummary {
  /** The jobs for which rows came. */
  jobs: string[];
  /** What the message asked for; nothing when there was no need to send one. */
  requested?: readonly RequestEntry[];
}

function post({ login, signal }: SyncRun, body: Blob): Promise<string> {
  const request = { process: 'setsync', company: current.companyCode, ...login() };
  return postToOffice(request, body, REQUEST_TIMEOUT, signal).catch((error) => {
    // Not among the run's own lines: those are kept with an event that the user reads.
    database.logMessage(`Request failed (${formatErrorForLog(error)})`);
    throw error;
  });
}

/** What the office was still storing while it was asked, or stamps by a clock that is behind, comes with the next request. */
const MARGIN = 2 * 60_000;

const stampsOf = ({ nextSyncToken: token }: SyncRun): SyncStamps => ({
  date: plainDates.toDefault(),
  time: plainDates.toLongTime(),
  token,
});

/** Whether a new row went along that gets a key. Of one that is here no more, nothing went. */
async function awaitsKeys({ db }: SyncRun, rows: readonly Change[]): Promise<boolean> {
  const added = foldChanges(rows).filter(({ table, status }) => needsKeyInReply(table, statusLetters[status]));
  for (const table of new Set(added.map((change) => change.table))) {
    const val = added.flatMap((change) => (change.table === table ? change.rowId : []));
    const conditions = [{ name: 'tableID', op: 'in', val }] as const;
    const found = await database.q({ table: table as TableName, fields: ['tableID'], conditions, limit: 1, db });
    if (found.length) return true;
  }
  return false;
}

/** Reads the reply; nothing when the office did not take in what was sent. */
async function read(
  run: SyncRun,
  rows: readonly Change[],
  text: string,
  stamps: SyncStamps,
): Promise<ReceivedTables | undefined> {
  const reply = await addWorker('readReply', { text, stamps }, run.signal);
  log(run, `Request received (${reply.result === true ? 'TRUE' : reply.result || 'not by the office'})`);
  if (reply.result !== true) {
    recordRefusal(run, text, reply.result);
    return undefined;
  }
  const updates = await readChunks(reply);
  const isEmpty = !hasRows(updates);
  const isFileRefused = updates.File?.length === 0 && rows.some(({ table }) => table === 'File');
  // Errors beside rows are remarks: what was sent is there all the same. Nothing but errors is a refusal.
  const reason = String(updates.Tavu_Error?.[0]?.Error ?? '') || (isFileRefused ? FILE_REFUSED_TEXT : '');
  const isRefused = isFileRefused || (!!rows.length && !!reason && isEmpty);
  Object.assign(run.syncResult, isRefused ? { outcome: 'refused', reason } : { reason });
  if (isRefused) return undefined;
  if (isEmpty && !parseReplyStatus(text).keyword && (await awaitsKeys(run, rows))) {
    recordRefusal(run, text, '');
    return undefined;
  }
  return hasRequiredCodes(run, updates) ? updates : undefined;
}

/** One message and its answer. What was sent stays in the change log until the office said yes. */
export async function sendAndApplyReply(
  run: SyncRun,
  rows: readonly Change[],
  asking?: readonly RequestEntry[],
): Promise<RunSummary> {
  Object.assign(run.syncResult, { outcome: 'unanswered', updates: {}, reason: '' });
  const moment = Date.now();
  const { body, requested } = await writeRequest(run, rows, asking);
  log(run, 'Begin Prep Concluded. Sync Continuing.');
  log(run, 'Send request');
  const text = await post(run, body).catch(async (error) => {
    const reason = await recordFailedChanges(run, rows, error);
    if (!reason) throw error;
    Object.assign(run.syncResult, { outcome: 'refused', reason });
  });
  throwIfCancelled(run);
  if (text === undefined) return { jobs: [], requested };
  forgetFailedChanges(run, rows);
  run.nextSyncToken = syncTokenAt(moment - MARGIN);
  const stamps = stampsOf(run);
  const updates = await read(run, rows, text, stamps);
  log(run, `Complete started (${updates ? 'TRUE' : 'FALSE'})`);
  if (!updates) {
    // Without a reason, "FALSE" leaves the run unanswered; what was sent may say something else next time all the same.
    if (run.syncResult.outcome === 'refused' || parseReplyStatus(text).keyword === 'FALSE')
      await markAsNotSent(run, rows);
    return { jobs: [], requested };
  }
  const sent = rows.map(({ entryId }) => entryId);
  const jobs = await applyReply({ run, requested, sent, updates, stamps });
  Object.assign(run.syncResult, { outcome: 'done', updates: updates as Updates });
  return { jobs, requested };
}
