import type { Change } from '#database/writing/loggedChange';
import { timestampOfLastReply } from '#database/writing/save';
import { events } from '#session/events';
import { deriveRun, isSameSession, log, type SyncRun } from '../run/run';
import { createSyncResult } from '../run/syncResult';
import { chooseChanges, readStillPending } from '../sending/changes';
import { skipRecordsOfNewEntries } from '../sending/dependencies';
import { fileUpload } from '../sending/fileUpload';
import { describeItems } from '../sending/itemNames';
import { findNeededUpdates } from '../sending/neededUpdates';
import { selectSendableChanges } from '../sending/newRows';
import { groupByArea, splitInHalf } from '../sending/parts';
import { pauseChanges } from '../sending/pausedChanges';
import { createRunEntries, nearDaysEntry } from '../sending/runEntries';
import { hasTypedNumber, recordRefusedJob } from '../sending/typedJobs';
import type { RequestEntry } from '../wire/request';
import { type RunSummary, sendAndApplyReply } from './sendAndApplyReply';

/** Hears the updates of what is about to go. They may say that it belongs to other jobs now: then those are asked for too. */
async function hear(run: SyncRun, changes: readonly Change[]): Promise<string[] | undefined> {
  const jobs: string[] = [];
  const known = new Set<unknown>();
  const nameOf = ({ Rpid, Ddid, Type }: RequestEntry) => Rpid ?? Ddid ?? Type;
  for (;;) {
    const { requested, recordsToSend } = await findNeededUpdates(run, changes);
    // Under another number, a job is another one to the office: it is looked for among the work of these days.
    const hasGone = run.syncResult.updates.Removal?.some(({ rsyncstatus }) => rsyncstatus === 'D');
    if (hasGone) requested.push({ Type: 'JobSync', ...nearDaysEntry() });
    const others = requested.filter((entry) => !known.has(nameOf(entry)));
    if (!others.length) return known.size ? jobs : undefined;
    for (const entry of others) known.add(nameOf(entry));
    jobs.push(...(await sendAndApplyReply({ ...deriveRun(run), recordsToSend: recordsToSend }, [], others)).jobs);
    if (run.syncResult.outcome !== 'done') return jobs;
  }
}

/** Sends the changes, after the updates of what they are about, which may settle some. */
async function deliver(run: SyncRun, changes: readonly Change[], asks?: readonly RequestEntry[]): Promise<RunSummary> {
  const heard = await hear(run, changes);
  if (heard && run.syncResult.outcome !== 'done') return { jobs: heard };
  const rows = heard ? await readStillPending(run, changes) : changes;
  run.updatesReceivedAt = heard ? timestampOfLastReply() : '';
  if (rows.length) log(run, `Sending ${rows.length} ${rows.length === 1 ? 'record' : 'records'}.`);
  const { jobs, requested } = await sendAndApplyReply(run, rows, asks);
  return { jobs: [...new Set([...(heard ?? []), ...jobs])], requested };
}

/** Whoever sent his changes hears with his answer which of them the office refused; of others, a notice tells their user. */
function tellRefused(run: SyncRun, refused: readonly string[]): void {
  const { mode, syncResult } = run;
  if (!refused.length || !isSameSession(run)) return;
  const reason = refused.join('\n');
  const text = 'The office did not take these changes:\n\n%1\n\nThey stay on this device.';
  if (mode) Object.assign(syncResult, { outcome: 'refused', reason, isPartlyRefused: true });
  else events.emit('notice', { title: 'Changes Not Sent', text, params: reason, canWait: true });
}

/** So many messages at most: the office may refuse all that is about a job. */
const MOST_GROUPS = 24;

/** Sends a part. Of what is refused each half goes by itself, down to the records that the office does not want. */
async function deliverPart(run: SyncRun, part: readonly Change[], refusal?: string) {
  const { sendOnly } = run.request;
  const jobs: string[] = [];
  const refused = new Map<string, Change[]>();
  const groups = [part];
  // The loop also visits what is added during it.
  for (const group of groups) {
    const answer = createSyncResult({ outcome: 'refused', reason: refusal });
    const alone: SyncRun = { ...deriveRun(run, { silent: true, sendOnly }), syncResult: answer };
    if (group !== part || refusal === undefined) {
      const rows = await selectSendableChanges(run, await readStillPending(run, group));
      const heard = await deliver(alone, rows, [{ Type: 'JobSync' }]);
      jobs.push(...heard.jobs);
    }
    if (answer.outcome === 'done') continue;
    if (answer.outcome !== 'refused') return { jobs, refused, failure: answer };
    const halves = groups.length < MOST_GROUPS ? splitInHalf(group) : [];
    groups.push(...halves);
    if (halves.length) continue;
    refused.set(answer.reason, [...(refused.get(answer.reason) ?? []), ...group]);
    pauseChanges(run, group);
  }
  return { jobs, refused };
}

/** The office takes a message whole or not at all: after a refusal each part goes by itself, and only what is refused stays. */
async function deliverParts(run: SyncRun, rows: readonly Change[]): Promise<RunSummary> {
  const { reason } = run.syncResult;
  // It may be the request itself that is refused, or who asks.
  const { jobs, requested } = await sendAndApplyReply(run, [], await createRunEntries(run));
  if (run.syncResult.outcome !== 'done') return { jobs, requested };
  const parts = groupByArea(rows);
  const lines: string[] = [];
  for (const [name, part] of parts) {
    const { jobs: heard, refused, failure } = await deliverPart(run, part, parts.size > 1 ? undefined : reason);
    jobs.push(...heard);
    for (const [why, those] of refused) lines.push(`${(await describeItems(run, those)) || name}: ${why}`);
    if (failure) {
      Object.assign(run.syncResult, { outcome: failure.outcome, reason: failure.reason });
      return { jobs, requested };
    }
  }
  tellRefused(run, lines);
  return { jobs: [...new Set(jobs)], requested };
}

/** What was refused alone holds up nothing else. */
function noteRefusal(run: SyncRun, row: Change): void {
  const { kind, syncResult } = run;
  if (kind === 'FileSync') return void fileUpload.addRefusal(row.rowId, syncResult.reason);
  syncResult.isReasonShown = true;
  recordRefusedJob(row.job, isSameSession(run) ? syncResult.reason : undefined);
}

/** What the user asked for, and what he changed, in as many messages to the office as it takes. */
export async function exchangeWithOffice(run: SyncRun): Promise<RunSummary> {
  log(run, `Begin background sync (${run.kind})`);
  const rows = await selectSendableChanges(run, await skipRecordsOfNewEntries(run, await chooseChanges(run)));
  if (!rows.length && (run.kind === 'FileSync' || (run.kind === 'ChatSync' && !isSameSession(run)))) {
    run.syncResult.outcome = 'done';
    return { jobs: [] };
  }
  const outcome = await deliver(run, rows);
  const [first] = rows;
  if (run.syncResult.outcome !== 'refused' || !first) return outcome;
  if (run.kind !== 'FileSync' && !hasTypedNumber(first)) return deliverParts(run, rows);
  noteRefusal(run, first);
  return outcome;
}
