import { database } from '#database/database';
import { current } from '#session/current';
import { dates } from '#values/time/dates';
import { applyReply } from '../receiving/apply';
import { hasCodes } from '../receiving/codeNews';
import { type ReceivedTables, readPieces, type Stamps } from '../receiving/reply';
import { chooseChanges } from '../sending/changes';
import { writeMessage } from '../sending/message';
import { addWorker } from '../wire/addWorker';
import type { JobsEntry } from '../wire/request';
import { LONGEST_REQUEST, web } from '../wire/web';
import { explainRefusal } from './refusals';
import { results, type SyncResponse, type Updates } from './results';
import { check, failureText, log, type Run } from './run';

export interface Outcome {
  result: boolean;
  /** The jobs for which rows came. */
  jobs: string[];
  /** What the message asked for; nothing when there was no need to send one. */
  asked?: readonly JobsEntry[];
}

function post({ login, signal }: Run, body: Blob): Promise<string> {
  const url = web.getSyncURL({ process: 'setsync', company: current.companyCode, ...login(), param1: 'Tavu' });
  return web.post(url, body, LONGEST_REQUEST, signal).catch((error) => {
    // Not among the run's own lines: those are kept with an event that the user reads.
    database.logMessage(`Request failed (${failureText(error)})`);
    throw error;
  });
}

/** Its token is the moment of asking: what the office learnt while it answered comes with the next request. */
const stampsOf = ({ since: token }: Run): Stamps => ({ date: dates.toDefault(), time: dates.toLongTime(), token });

/** The office's own errors beside its rows are remarks: what was sent is there all the same. */
function keepErrors({ Tavu_Error: errors = [] }: ReceivedTables): void {
  const list = errors.map((entry) => ({ Error: String(entry.Error ?? '') }));
  if (list[0]) results.set({ errors: list, error: list[0].Error });
}

function responseOf({ Tavu_Error: _, ...updates }: ReceivedTables, tidList: number[]): SyncResponse {
  return { result: true, updates: updates as Updates, sync: tidList.length > 0 && { tidList } };
}

/** Reads the reply; nothing when the office did not take in what was sent. */
async function read(run: Run, text: string, stamps: Stamps): Promise<ReceivedTables | undefined> {
  const reply = await addWorker('readReply', { text, stamps }, run.signal);
  log(run, `Request received (${reply.result === true ? 'TRUE' : reply.result || 'not by the office'})`);
  if (reply.result !== true) {
    explainRefusal(run, text, reply.result);
    return undefined;
  }
  const updates = await readPieces(reply);
  if (run.isAwaited) keepErrors(updates);
  // A file that the office did not take is answered with an empty list of files.
  return updates.File?.length === 0 || !hasCodes(run, updates) ? undefined : updates;
}

/** One message to the office, and what comes of its answer. What was sent stays in the change log until it said yes. */
export async function exchange(run: Run): Promise<Outcome> {
  run.since = dates.toToken();
  log(run, `Begin background sync (${run.kind})`);
  const rows = await chooseChanges(run);
  if (run.kind === 'FileSync' && !rows.length) return { result: true, jobs: [] };
  if (rows.length) log(run, `Sending ${rows.length} ${rows.length === 1 ? 'record' : 'records'}.`);
  const { body, asked } = await writeMessage(run, rows);
  log(run, 'Begin Prep Concluded. Sync Continuing.');
  log(run, 'Send request');
  const text = await post(run, body);
  check(run);
  const stamps = stampsOf(run);
  const updates = await read(run, text, stamps);
  log(run, `Complete started (${updates ? 'TRUE' : 'FALSE'})`);
  if (!updates) return { result: false, jobs: [], asked };
  const sent = rows.map(({ tableID }) => tableID);
  const jobs = await applyReply({ run, asked, sent, updates, stamps });
  if (run.isAwaited) results.set({ data: responseOf(updates, sent) });
  return { result: true, jobs, asked };
}
