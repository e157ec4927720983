import { database, type TableName } from '#database/database';
import { current } from '#session/current';
import { dates } from '#values/time/dates';
import { tokenAt } from '../receiving/positions';
import { hasCodes } from '../receiving/receivedCodes';
import { awaitsKey, type Updates } from '../run/answer';
import { check, failureText, log, type Run } from '../run/run';
import type { ChangeRow } from '../sending/changes';
import { failureOf, forgetFailure } from '../sending/failing';
import { forgetSent } from '../sending/firstSent';
import { writeMessage } from '../sending/message';
import { foldChanges } from '../sending/records';
import { addWorker } from '../wire/addWorker';
import { hasRows, type ReceivedTables, readPieces, type Stamps } from '../wire/reply';
import type { JobsEntry } from '../wire/request';
import { postTo } from '../wire/send';
import { verdictOf } from '../wire/verdict';
import { LONGEST_REQUEST } from '../wire/web';
import { applyReply } from './apply';
import { explainRefusal, NOT_TAKEN } from './refusals';

/** What a run leaves beside its answer. */
export interface Outcome {
  /** The jobs for which rows came. */
  jobs: string[];
  /** What the message asked for; nothing when there was no need to send one. */
  asked?: readonly JobsEntry[];
}

function post({ login, signal }: Run, body: Blob): Promise<string> {
  const request = { process: 'setsync', company: current.companyCode, ...login() };
  return postTo(request, body, LONGEST_REQUEST, signal).catch((error) => {
    // Not among the run's own lines: those are kept with an event that the user reads.
    database.logMessage(`Request failed (${failureText(error)})`);
    throw error;
  });
}

/** What the office was still storing while it was asked, or stamps by a clock that is behind, comes with the next request. */
const MARGIN = 2 * 60_000;

const stampsOf = ({ since: token }: Run): Stamps => ({ date: dates.toDefault(), time: dates.toLongTime(), token });

/** Whether a new row went along that gets a key. Of one that is here no more, nothing went. */
async function awaitsKeys({ db }: Run, rows: readonly ChangeRow[]): Promise<boolean> {
  const added = foldChanges(rows).filter(({ table, status }) => awaitsKey(table, status));
  for (const table of new Set(added.map((change) => change.table))) {
    const val = added.flatMap((change) => (change.table === table ? change.id : []));
    const conditions = [{ name: 'tableID', op: 'in', val }] as const;
    const found = await database.q({ table: table as TableName, fields: ['tableID'], conditions, limit: 1, db });
    if (found.length) return true;
  }
  return false;
}

/** Reads the reply; nothing when the office did not take in what was sent. */
async function read(
  run: Run,
  rows: readonly ChangeRow[],
  text: string,
  stamps: Stamps,
): Promise<ReceivedTables | undefined> {
  const reply = await addWorker('readReply', { text, stamps }, run.signal);
  log(run, `Request received (${reply.result === true ? 'TRUE' : reply.result || 'not by the office'})`);
  if (reply.result !== true) {
    explainRefusal(run, text, reply.result);
    return undefined;
  }
  const updates = await readPieces(reply);
  const isEmpty = !hasRows(updates);
  const isFileRefused = updates.File?.length === 0 && rows.some(({ stable }) => stable === 'File');
  // Errors beside rows are remarks: what was sent is there all the same. Nothing but errors is a refusal.
  const reason = String(updates.Tavu_Error?.[0]?.Error ?? '') || (isFileRefused ? NOT_TAKEN : '');
  const isRefused = isFileRefused || (!!rows.length && !!reason && isEmpty);
  Object.assign(run.answer, isRefused ? { outcome: 'refused', reason } : { reason });
  if (isRefused) return undefined;
  if (isEmpty && !verdictOf(text).word && (await awaitsKeys(run, rows))) {
    explainRefusal(run, text, '');
    return undefined;
  }
  return hasCodes(run, updates) ? updates : undefined;
}

/** One message and its answer. What was sent stays in the change log until the office said yes. */
export async function converse(run: Run, rows: readonly ChangeRow[], asking?: readonly JobsEntry[]): Promise<Outcome> {
  Object.assign(run.answer, { outcome: 'unanswered', updates: {}, reason: '' });
  const moment = Date.now();
  const { body, asked } = await writeMessage(run, rows, asking);
  log(run, 'Begin Prep Concluded. Sync Continuing.');
  log(run, 'Send request');
  const text = await post(run, body).catch(async (error) => {
    const reason = await failureOf(run, rows, error);
    if (!reason) throw error;
    Object.assign(run.answer, { outcome: 'refused', reason });
  });
  check(run);
  if (text === undefined) return { jobs: [], asked };
  forgetFailure(run, rows);
  run.since = tokenAt(moment - MARGIN);
  const stamps = stampsOf(run);
  const updates = await read(run, rows, text, stamps);
  log(run, `Complete started (${updates ? 'TRUE' : 'FALSE'})`);
  if (!updates) {
    // Without a reason, "FALSE" leaves the run unanswered; what was sent may say something else next time all the same.
    if (run.answer.outcome === 'refused' || verdictOf(text).word === 'FALSE') await forgetSent(run, rows);
    return { jobs: [], asked };
  }
  const sent = rows.map(({ tableID }) => tableID);
  const jobs = await applyReply({ run, asked, sent, updates, stamps });
  Object.assign(run.answer, { outcome: 'done', updates: updates as Updates });
  return { jobs, asked };
}
