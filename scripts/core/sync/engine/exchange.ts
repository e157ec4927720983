import { heardStamp } from '#database/writing/save';
import { events } from '#session/events';
import { newAnswer } from '../run/answer';
import { beside, isHere, log, type Run } from '../run/run';
import { askedFirst } from '../sending/askedFirst';
import { type ChangeRow, chooseChanges, stillWaiting } from '../sending/changes';
import { asSentFirst } from '../sending/firstSent';
import { inRange, kindEntries } from '../sending/kindEntries';
import { namesOf } from '../sending/lineNames';
import { afterTheirKeys } from '../sending/owners';
import { halvesOf, partsOf } from '../sending/parts';
import { rest } from '../sending/resting';
import { series } from '../sending/series';
import { isTypedJob, refuseJob } from '../sending/typedJobs';
import type { JobsEntry } from '../wire/request';
import { converse, type Outcome } from './converse';

/** Hears the updates of what is about to go. They may say that it belongs to other jobs now: then those are asked for too. */
async function hear(run: Run, changes: readonly ChangeRow[]): Promise<string[] | undefined> {
  const jobs: string[] = [];
  const known = new Set<unknown>();
  const nameOf = ({ Rpid, Ddid, Type }: JobsEntry) => Rpid ?? Ddid ?? Type;
  for (;;) {
    const { asked, edited } = await askedFirst(run, changes);
    // Under another number, a job is another one to the office: it is looked for among the work of these days.
    const hasGone = run.answer.updates.Removal?.some(({ rsyncstatus }) => rsyncstatus === 'D');
    if (hasGone) asked.push({ Type: 'JobSync', ...inRange() });
    const others = asked.filter((entry) => !known.has(nameOf(entry)));
    if (!others.length) return known.size ? jobs : undefined;
    for (const entry of others) known.add(nameOf(entry));
    jobs.push(...(await converse({ ...beside(run), going: edited }, [], others)).jobs);
    if (run.answer.outcome !== 'done') return jobs;
  }
}

/** Sends the changes, after the updates of what they are about, which may settle some. */
async function deliver(run: Run, changes: readonly ChangeRow[], asks?: readonly JobsEntry[]): Promise<Outcome> {
  const heard = await hear(run, changes);
  if (heard && run.answer.outcome !== 'done') return { jobs: heard };
  const rows = heard ? await stillWaiting(run, changes) : changes;
  run.heard = heard ? heardStamp() : '';
  if (rows.length) log(run, `Sending ${rows.length} ${rows.length === 1 ? 'record' : 'records'}.`);
  const { jobs, asked } = await converse(run, rows, asks);
  return { jobs: [...new Set([...(heard ?? []), ...jobs])], asked };
}

/** Whoever sent his changes hears with his answer which of them the office refused; of others, a notice tells their user. */
function tellRefused(run: Run, refused: readonly string[]): void {
  const { mode, answer } = run;
  if (!refused.length || !isHere(run)) return;
  const reason = refused.join('\n');
  const text = 'The office did not take these changes:\n\n%1\n\nThey stay on this device.';
  if (mode) Object.assign(answer, { outcome: 'refused', reason, isHeldBack: true });
  else events.emit('notice', { title: 'Changes Not Sent', text, params: reason, canWait: true });
}

/** So many messages at most: the office may refuse all that is about a job. */
const MOST_GROUPS = 24;

/** Sends a part. Of what is refused each half goes by itself, down to the records that the office does not want. */
async function deliverPart(run: Run, part: readonly ChangeRow[], refusal?: string) {
  const { sendOnly } = run.request;
  const jobs: string[] = [];
  const refused = new Map<string, ChangeRow[]>();
  const groups = [part];
  // The loop also visits what is added during it.
  for (const group of groups) {
    const answer = newAnswer({ outcome: 'refused', reason: refusal });
    const alone: Run = { ...beside(run, { silent: true, sendOnly }), answer };
    if (group !== part || refusal === undefined) {
      const rows = await asSentFirst(run, await stillWaiting(run, group));
      const heard = await deliver(alone, rows, [{ Type: 'JobSync' }]);
      jobs.push(...heard.jobs);
    }
    if (answer.outcome === 'done') continue;
    if (answer.outcome !== 'refused') return { jobs, refused, failure: answer };
    const halves = groups.length < MOST_GROUPS ? halvesOf(group) : [];
    groups.push(...halves);
    if (halves.length) continue;
    refused.set(answer.reason, [...(refused.get(answer.reason) ?? []), ...group]);
    rest(run, group);
  }
  return { jobs, refused };
}

/** The office takes a message whole or not at all: after a refusal each part goes by itself, and only what is refused stays. */
async function deliverParts(run: Run, rows: readonly ChangeRow[]): Promise<Outcome> {
  const { reason } = run.answer;
  // It may be the request itself that is refused, or who asks.
  const { jobs, asked } = await converse(run, [], await kindEntries(run));
  if (run.answer.outcome !== 'done') return { jobs, asked };
  const parts = partsOf(rows);
  const lines: string[] = [];
  for (const [name, part] of parts) {
    const { jobs: heard, refused, failure } = await deliverPart(run, part, parts.size > 1 ? undefined : reason);
    jobs.push(...heard);
    for (const [why, those] of refused) lines.push(`${(await namesOf(run, those)) || name}: ${why}`);
    if (failure) {
      Object.assign(run.answer, { outcome: failure.outcome, reason: failure.reason });
      return { jobs, asked };
    }
  }
  tellRefused(run, lines);
  return { jobs: [...new Set(jobs)], asked };
}

/** What was refused alone holds up nothing else. */
function noteRefusal(run: Run, row: ChangeRow): void {
  const { kind, answer } = run;
  if (kind === 'FileSync') return void series.refuse(row.sid, answer.reason);
  answer.isTold = true;
  refuseJob(row.sfk, isHere(run) ? answer.reason : undefined);
}

/** What the user asked for, and what he changed, in as many messages to the office as it takes. */
export async function exchange(run: Run): Promise<Outcome> {
  log(run, `Begin background sync (${run.kind})`);
  const rows = await asSentFirst(run, await afterTheirKeys(run, await chooseChanges(run)));
  if (!rows.length && (run.kind === 'FileSync' || (run.kind === 'ChatSync' && !isHere(run)))) {
    run.answer.outcome = 'done';
    return { jobs: [] };
  }
  const outcome = await deliver(run, rows);
  const [first] = rows;
  if (run.answer.outcome !== 'refused' || !first) return outcome;
  if (run.kind !== 'FileSync' && !isTypedJob(first)) return deliverParts(run, rows);
  noteRefusal(run, first);
  return outcome;
}
