import { database } from '#database/database';
import { copied } from '#database/writing/changeLog';
import { current } from '#session/current';
import { dates } from '#values/time/dates';
import { noteRefused } from '../merging/memory';
import { applyReply } from '../receiving/apply';
import { forgetOthersIds } from '../receiving/othersIds';
import { hasCodes } from '../receiving/receivedCodes';
import { findRenamed, underNewNumber } from '../receiving/renamedJobs';
import { type ReceivedTables, readPieces, type Stamps } from '../receiving/reply';
import type { ChangeRow } from '../sending/changes';
import { forgetSent } from '../sending/firstSent';
import { writeMessage } from '../sending/message';
import { addWorker } from '../wire/addWorker';
import type { JobsEntry } from '../wire/request';
import { postTo } from '../wire/send';
import { verdictOf } from '../wire/verdict';
import { LONGEST_REQUEST } from '../wire/web';
import { isAccepted, isOffice, saysNothing } from './accepted';
import { newAnswer, type Updates } from './answer';
import { tokenAt } from './positions';
import { explainRefusal, NOT_TAKEN, UNCONFIRMED } from './refusals';
import { beside, check, failureText, log, type Run } from './run';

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

/** Its token is the moment of asking: what the office learnt while it answered comes with the next request. */
const stampsOf = ({ since: token }: Run): Stamps => ({ date: dates.toDefault(), time: dates.toLongTime(), token });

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
  // Errors beside rows are remarks: what was sent is there all the same.
  run.answer.reason = String(updates.Tavu_Error?.[0]?.Error ?? '');
  if (updates.File?.length === 0) explainRefusal(run, '', run.answer.reason || NOT_TAKEN);
  if (rows.length && !isAccepted(rows, text, updates)) {
    Object.assign(run.answer, { outcome: 'refused', reason: run.answer.reason || UNCONFIRMED });
    return undefined;
  }
  if (rows.length && saysNothing(text, updates) && !(await isOffice())) return void explainRefusal(run, '', '');
  return updates.File?.length === 0 || !hasCodes(run, updates) ? undefined : updates;
}

/**
 * Brings the jobs that come as deleted, and live on under another number, to that number with all that waits in them. What
 * has just gone under the old one goes once more.
 */
async function followRenamed(
  run: Run,
  rows: readonly ChangeRow[],
  updates: ReceivedTables,
  stamps: Stamps,
): Promise<void> {
  const alone: Run = { ...beside(run), answer: newAnswer() };
  const ask = async (entries: readonly JobsEntry[]) => {
    const { body } = await writeMessage(alone, [], entries);
    const text = await post(alone, body);
    check(run);
    return (await read(alone, [], text, stamps)) ?? {};
  };
  for (const { from, to, updates: received } of await findRenamed(run, updates, ask)) {
    await applyReply({ run: alone, asked: [], sent: [], updates: received, stamps });
    underNewNumber(updates, from, to);
    const late = rows.filter(({ sfk, sstatus }) => sfk === from && sstatus !== 'D');
    if (late.length) run.answer.isCut = true;
    await database.delm({
      // The office goes on to name the old number until it has them again.
      statements: late.flatMap((row) =>
        ['', 'rpidnumber'].map((sdata) => copied({ ...row, sfk: to, sstatus: 'M', sdata })),
      ),
      db: run.db,
    });
  }
}

/** One message and its answer. What was sent stays in the change log until the office said yes. */
export async function converse(run: Run, rows: readonly ChangeRow[], asking?: readonly JobsEntry[]): Promise<Outcome> {
  Object.assign(run.answer, { outcome: 'unanswered', updates: {}, reason: '' });
  const moment = Date.now();
  const { body, asked } = await writeMessage(run, rows, asking);
  log(run, 'Begin Prep Concluded. Sync Continuing.');
  log(run, 'Send request');
  const text = await post(run, body);
  check(run);
  run.since = tokenAt(moment);
  const stamps = stampsOf(run);
  const updates = await read(run, rows, text, stamps);
  log(run, `Complete started (${updates ? 'TRUE' : 'FALSE'})`);
  if (!updates) {
    if (verdictOf(text).word === 'FALSE') await Promise.all([forgetSent(run, rows), noteRefused(run, rows)]);
    return { jobs: [], asked };
  }
  await forgetOthersIds(run, rows, updates);
  await followRenamed(run, rows, updates, stamps);
  const sent = rows.map(({ tableID }) => tableID);
  const jobs = await applyReply({ run, asked, sent, updates, stamps });
  Object.assign(run.answer, { outcome: 'done', updates: updates as Updates });
  return { jobs, asked };
}
