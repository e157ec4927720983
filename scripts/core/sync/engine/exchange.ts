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
import { createRunRequestEntries, createUpcomingDaysEntry } from '../sending/runEntries';
import { hasUserChosenNumber, recordRefusedJob } from '../sending/typedJobs';
import type { RequestEntry } from '../wire/request';
import { type RunSummary, sendAndApplyReply } from './sendAndApplyReply';

/**
 * Downloads the updates that are needed before these changes are uploaded, so that the changes don't overwrite the work
 * of colleagues. Returns the numbers of the jobs for which the server has sent rows, or undefined if no updates were
 * needed.
 */
async function downloadNeededUpdates(run: SyncRun, changes: readonly Change[]): Promise<string[] | undefined> {
  const updatedJobs: string[] = [];
  const requestedKeys = new Set<unknown>();
  const keyOf = ({ Rpid: jobNumber, Ddid: diaryEntryKey, Type }: RequestEntry) => jobNumber ?? diaryEntryKey ?? Type;
  // The updates may show that a change now belongs to another job. Then the updates of that job are needed as well. So
  // repeat this until nothing new is needed.
  for (;;) {
    const { requestEntries, recordsWaitingForUpdates } = await findNeededUpdates(run, changes);
    // If a job was deleted on the server, the office may have created it again under another number. So look for it
    // among the jobs of the next days.
    const isJobDeleted = run.syncResult.updates.Removal?.some(({ rsyncstatus: status }) => status === 'D');
    if (isJobDeleted) requestEntries.push({ Type: 'JobSync', ...createUpcomingDaysEntry() });
    const newEntries = requestEntries.filter((entry) => !requestedKeys.has(keyOf(entry)));
    if (!newEntries.length) return requestedKeys.size ? updatedJobs : undefined;
    for (const entry of newEntries) requestedKeys.add(keyOf(entry));
    // The updates of the waiting records are stored even if the office's settings forbid this run to receive updates.
    const summary = await sendAndApplyReply({ ...deriveRun(run), recordsWaitingForUpdates }, [], newEntries);
    updatedJobs.push(...summary.jobs);
    if (run.syncResult.outcome !== 'done') return updatedJobs;
  }
}

/**
 * Uploads changes in one request, after the needed updates were downloaded. `requestEntries` are what the request asks
 * the server for. If they aren't given, they are created for the sync run.
 */
async function sendChanges(
  run: SyncRun,
  changes: readonly Change[],
  requestEntries?: readonly RequestEntry[],
): Promise<RunSummary> {
  const updatedJobs = await downloadNeededUpdates(run, changes);
  const hasDownloadFailed = updatedJobs && run.syncResult.outcome !== 'done';
  if (hasDownloadFailed) return { jobs: updatedJobs };
  // The updates may have shown that the server already has some of the changes.
  const pendingChanges = updatedJobs ? await readStillPendingChanges(run, changes) : changes;
  run.updatesReceivedAt = updatedJobs ? timestampOfLastReply() : '';
  const count = pendingChanges.length;
  if (count) log(run, `Sending ${count} ${count === 1 ? 'record' : 'records'}.`);
  const { jobs, entriesInRequest } = await sendAndApplyReply(run, pendingChanges, requestEntries);
  return { jobs: [...new Set([...(updatedJobs ?? []), ...jobs])], entriesInRequest };
}

/**
 * Tells the user which changes the server has refused. If they have started the sync run themselves, they read this
 * with the result of the run, otherwise in a notice. Each text in `refusals` names the changes and the reason.
 */
function reportRefusedChanges(run: SyncRun, refusals: readonly string[]): void {
  const { mode, syncResult } = run;
  if (!refusals.length || !isSameSession(run)) return;
  const reason = refusals.join('\n');
  const isStartedByUser = !!mode; // runs that a timer starts have no mode
  if (isStartedByUser) {
    Object.assign(syncResult, { outcome: 'refused', reason, isPartlyRefused: true });
  } else {
    const text = 'The office did not take these changes:\n\n%1\n\nThey stay on this device.';
    events.emit('notice', { title: 'Changes Not Sent', text, params: reason, canWait: true });
  }
}

/**
 * The highest number of requests for a part of the changes. The server may refuse every single change of a job, so the
 * part isn't split any further then.
 */
const MAX_GROUPS = 24;

/**
 * Uploads a part of the changes, and finds out which of them the server refuses. If it refuses the whole part, each
 * half is sent separately, and so on, until only the refused records are left. These are paused, so that the next sync
 * runs leave them out.
 *
 * Returns the numbers of the received `jobs`, the refused changes by the reason that the server has given, and a
 * `failure` if the upload had to stop, for example because the network was lost. `knownRefusalReason` is given if the
 * server has already refused exactly this part.
 */
async function sendPart(run: SyncRun, part: readonly Change[], knownRefusalReason?: string) {
  const { sendOnly } = run.request;
  const jobs: string[] = [];
  const refusedChanges = new Map<string, Change[]>();
  const groups = [part];
  // Halves are added to `groups` during the loop, which then sends them as well.
  for (const group of groups) {
    const groupResult = createSyncResult({ outcome: 'refused', reason: knownRefusalReason });
    const groupRun: SyncRun = { ...deriveRun(run, { silent: true, sendOnly }), syncResult: groupResult };
    const isAlreadyRefused = group === part && knownRefusalReason !== undefined;
    if (!isAlreadyRefused) {
      const changes = await selectSendableChanges(run, await readStillPendingChanges(run, group));
      const summary = await sendChanges(groupRun, changes, [{ Type: 'JobSync' }]);
      jobs.push(...summary.jobs);
    }
    const { outcome, reason } = groupResult;
    if (outcome === 'done') continue;
    if (outcome !== 'refused') return { jobs, refusedChanges, failure: groupResult };
    const halves = groups.length < MAX_GROUPS ? splitInHalf(group) : [];
    groups.push(...halves);
    if (halves.length) continue;
    refusedChanges.set(reason, [...(refusedChanges.get(reason) ?? []), ...group]);
    pauseChanges(run, group);
  }
  return { jobs, refusedChanges };
}

/**
 * Uploads changes in several parts after the server has refused them together. The server stores a request completely
 * or not at all, so a single change may be the reason. All others are then uploaded, and the user reads which changes
 * were refused.
 */
async function sendInParts(run: SyncRun, changes: readonly Change[]): Promise<RunSummary> {
  const { reason: firstReason } = run.syncResult;
  // First send a request without any changes. If the server refuses that as well, the changes aren't the reason.
  const { jobs, entriesInRequest } = await sendAndApplyReply(run, [], await createRunRequestEntries(run));
  if (run.syncResult.outcome !== 'done') return { jobs, entriesInRequest };
  // Each part has the changes of one area of a job, such as its inventory or its contacts.
  const parts = groupChangesByArea(changes);
  const refusals: string[] = [];
  for (const [areaName, part] of parts) {
    // If there is only one part, it contains exactly the changes that the server has just refused.
    const isOnlyPart = parts.size === 1;
    const knownRefusalReason = isOnlyPart ? firstReason : undefined;
    const { jobs: jobsOfPart, refusedChanges, failure } = await sendPart(run, part, knownRefusalReason);
    jobs.push(...jobsOfPart);
    for (const [reason, refused] of refusedChanges) {
      const description = (await describeItems(run, refused)) || areaName;
      refusals.push(`${description}: ${reason}`);
    }
    if (failure) {
      Object.assign(run.syncResult, { outcome: failure.outcome, reason: failure.reason });
      return { jobs, entriesInRequest };
    }
  }
  reportRefusedChanges(run, refusals);
  return { jobs: [...new Set(jobs)], entriesInRequest };
}

/**
 * Remembers that the server has refused a file, or a new job whose number another job has. Both are sent alone, so all
 * other changes can still be sent.
 */
function recordSingleRefusal(run: SyncRun, change: Change): void {
  const { kind, syncResult } = run;
  if (kind === 'FileSync') return void fileUpload.addRefusal(change.rowId, syncResult.reason);
  syncResult.isReasonShown = true;
  recordRefusedJob(change.job, isSameSession(run) ? syncResult.reason : undefined);
}

/**
 * Exchanges data with the server for one sync run: uploads the pending changes and downloads updates, in as many
 * requests as it takes. If the server refuses the changes, they are uploaded in parts, to find the one that was the
 * reason.
 */
export async function exchangeWithServer(run: SyncRun): Promise<RunSummary> {
  const { kind, syncResult } = run;
  log(run, `Begin background sync (${kind})`);
  const selectedChanges = await skipRecordsOfNewAppointments(run, await selectChangesForRun(run));
  const changes = await selectSendableChanges(run, selectedChanges);
  const isOnlyForChanges = kind === 'FileSync' || (kind === 'ChatSync' && !isSameSession(run));
  if (!changes.length && isOnlyForChanges) {
    syncResult.outcome = 'done';
    return { jobs: [] };
  }
  const summary = await sendChanges(run, changes);
  const [firstChange] = changes;
  if (syncResult.outcome !== 'refused' || !firstChange) return summary;
  // Each file is sent alone, and so is a new job whose number the user has chosen, because the number may be taken.
  const isSentAlone = kind === 'FileSync' || hasUserChosenNumber(firstChange);
  if (!isSentAlone) return sendInParts(run, changes);
  recordSingleRefusal(run, firstChange);
  return summary;
}
