import type { Change } from '#database/writing/loggedChange';
import { timestampOfLastReply } from '#database/writing/save';
import { events } from '#session/events';
import { deriveRun, isSameSession, log, type SyncRun } from '../run/run';
import { createSyncResult } from '../run/syncResult';
import { readStillPendingChanges, selectChangesForRun } from '../sending/changes';
import { skipRecordsOfNewAppointments } from '../sending/dependencies';
import { fileUpload } from '../sending/fileUpload';
import { describeItems } from '../sending/itemNames';
import { findNeededUpdates } from '../sending/neededUpdates';
import { selectSendableChanges } from '../sending/newRows';
import { groupChangesByArea, splitInHalf } from '../sending/parts';
import { pauseChanges } from '../sending/pausedChanges';
import { createRunRequestEntries, nearDaysRequestEntry } from '../sending/runEntries';
import { hasUserChosenNumber, recordRefusedJob } from '../sending/typedJobs';
import type { RequestEntry } from '../wire/request';
import { type RunSummary, sendAndApplyReply } from './sendAndApplyReply';

/**
 * Requests the updates that are needed before these changes are sent, so that the changes don't overwrite the work of
 * colleagues. Returns the jobs for which updates have come, or undefined if no updates were needed.
 */
async function receiveNeededUpdates(run: SyncRun, changes: readonly Change[]): Promise<string[] | undefined> {
  const jobs: string[] = [];
  const requestedKeys = new Set<unknown>();
  const keyOf = ({ Rpid: jobNumber, Ddid: entryId, Type }: RequestEntry) => jobNumber ?? entryId ?? Type;
  // The updates may show that a change now belongs to another job. Then the updates of that job are needed, too.
  for (;;) {
    const { requestEntries, recordsToSend } = await findNeededUpdates(run, changes);
    // If the office has deleted a job, it may have created it again under another number. So it is looked for among the
    // jobs of the next days.
    const isJobDeleted = run.syncResult.updates.Removal?.some(({ rsyncstatus }) => rsyncstatus === 'D');
    if (isJobDeleted) requestEntries.push({ Type: 'JobSync', ...nearDaysRequestEntry() });
    const newEntries = requestEntries.filter((entry) => !requestedKeys.has(keyOf(entry)));
    if (!newEntries.length) return requestedKeys.size ? jobs : undefined;
    for (const entry of newEntries) requestedKeys.add(keyOf(entry));
    const summary = await sendAndApplyReply({ ...deriveRun(run), recordsToSend }, [], newEntries);
    jobs.push(...summary.jobs);
    if (run.syncResult.outcome !== 'done') return jobs;
  }
}

/**
 * Sends changes in one request, after the updates that are needed for them. `requestEntries` are what the request asks
 * for. If they aren't given, they are created for the run.
 */
async function sendChanges(
  run: SyncRun,
  changes: readonly Change[],
  requestEntries?: readonly RequestEntry[],
): Promise<RunSummary> {
  const updatedJobs = await receiveNeededUpdates(run, changes);
  if (updatedJobs && run.syncResult.outcome !== 'done') return { jobs: updatedJobs };
  // The updates may have shown that the office already has some of the changes.
  const pendingChanges = updatedJobs ? await readStillPendingChanges(run, changes) : changes;
  run.updatesReceivedAt = updatedJobs ? timestampOfLastReply() : '';
  const count = pendingChanges.length;
  if (count) log(run, `Sending ${count} ${count === 1 ? 'record' : 'records'}.`);
  const { jobs, entriesInRequest } = await sendAndApplyReply(run, pendingChanges, requestEntries);
  return { jobs: [...new Set([...(updatedJobs ?? []), ...jobs])], entriesInRequest };
}

/**
 * Tells the user which changes the office has refused. If they have started the run themselves, they read it with the
 * result of the run, otherwise in a notice.
 */
function reportRefusedChanges(run: SyncRun, refusedChanges: readonly string[]): void {
  const { mode, syncResult } = run;
  if (!refusedChanges.length || !isSameSession(run)) return;
  const reason = refusedChanges.join('\n');
  const text = 'The office did not take these changes:\n\n%1\n\nThey stay on this device.';
  if (mode) Object.assign(syncResult, { outcome: 'refused', reason, isPartlyRefused: true });
  else events.emit('notice', { title: 'Changes Not Sent', text, params: reason, canWait: true });
}

/**
 * The office may refuse every single change of a job. So a part isn't split further when it has led to this many
 * requests.
 */
const MAX_GROUPS = 24;

/**
 * Sends a part of the changes. If the office refuses it, each half is sent separately, and so on, until only the
 * refused records are left. These are paused. `knownRefusal` is given if the office has already refused exactly this
 * part.
 */
async function sendPart(run: SyncRun, part: readonly Change[], knownRefusal?: string) {
  const { sendOnly } = run.request;
  const jobs: string[] = [];
  const refusedChanges = new Map<string, Change[]>();
  const groups = [part];
  // Halves are added to `groups` during the loop, which then sends them as well.
  for (const group of groups) {
    const groupResult = createSyncResult({ outcome: 'refused', reason: knownRefusal });
    const groupRun: SyncRun = { ...deriveRun(run, { silent: true, sendOnly }), syncResult: groupResult };
    const isAlreadyRefused = group === part && knownRefusal !== undefined;
    if (!isAlreadyRefused) {
      const changes = await selectSendableChanges(run, await readStillPendingChanges(run, group));
      const summary = await sendChanges(groupRun, changes, [{ Type: 'JobSync' }]);
      jobs.push(...summary.jobs);
    }
    if (groupResult.outcome === 'done') continue;
    if (groupResult.outcome !== 'refused') return { jobs, refusedChanges, failure: groupResult };
    const halves = groups.length < MAX_GROUPS ? splitInHalf(group) : [];
    groups.push(...halves);
    if (halves.length) continue;
    refusedChanges.set(groupResult.reason, [...(refusedChanges.get(groupResult.reason) ?? []), ...group]);
    pauseChanges(run, group);
  }
  return { jobs, refusedChanges };
}

/**
 * Sends changes in several parts after the office has refused them together. The office stores a request completely or
 * not at all, so a single change may be the reason.
 */
async function sendInParts(run: SyncRun, changes: readonly Change[]): Promise<RunSummary> {
  const { reason } = run.syncResult;
  // First a request without any changes. If it is refused, too, the changes weren't the reason.
  const { jobs, entriesInRequest } = await sendAndApplyReply(run, [], await createRunRequestEntries(run));
  if (run.syncResult.outcome !== 'done') return { jobs, entriesInRequest };
  const parts = groupChangesByArea(changes);
  const refusals: string[] = [];
  for (const [name, part] of parts) {
    const knownRefusal = parts.size > 1 ? undefined : reason;
    const { jobs: jobsOfPart, refusedChanges, failure } = await sendPart(run, part, knownRefusal);
    jobs.push(...jobsOfPart);
    for (const [refusalReason, refused] of refusedChanges)
      refusals.push(`${(await describeItems(run, refused)) || name}: ${refusalReason}`);
    if (failure) {
      Object.assign(run.syncResult, { outcome: failure.outcome, reason: failure.reason });
      return { jobs, entriesInRequest };
    }
  }
  reportRefusedChanges(run, refusals);
  return { jobs: [...new Set(jobs)], entriesInRequest };
}

/**
 * Notes that the office has refused a file, or a new job because of its number. These are sent alone, so all others can
 * be sent.
 */
function recordSingleRefusal(run: SyncRun, change: Change): void {
  const { kind, syncResult } = run;
  if (kind === 'FileSync') return void fileUpload.addRefusal(change.rowId, syncResult.reason);
  syncResult.isReasonShown = true;
  recordRefusedJob(change.job, isSameSession(run) ? syncResult.reason : undefined);
}

/**
 * Does everything that a run has to do: sends the pending changes and requests updates, in as many requests as it
 * takes.
 */
export async function exchangeWithServer(run: SyncRun): Promise<RunSummary> {
  log(run, `Begin background sync (${run.kind})`);
  const chosenChanges = await skipRecordsOfNewAppointments(run, await selectChangesForRun(run));
  const changes = await selectSendableChanges(run, chosenChanges);
  const isOnlyForChanges = run.kind === 'FileSync' || (run.kind === 'ChatSync' && !isSameSession(run));
  if (!changes.length && isOnlyForChanges) {
    run.syncResult.outcome = 'done';
    return { jobs: [] };
  }
  const summary = await sendChanges(run, changes);
  const [firstChange] = changes;
  if (run.syncResult.outcome !== 'refused' || !firstChange) return summary;
  if (run.kind !== 'FileSync' && !hasUserChosenNumber(firstChange)) return sendInParts(run, changes);
  recordSingleRefusal(run, firstChange);
  return summary;
}
