import type { Change } from '#database/writing/loggedChange';
import { timestampOfLastReply } from '#database/writing/save';
import { events } from '#session/events';
import { deriveRun, isUserStillSignedIn, log, type SyncRun } from '../run/run';
import { createSyncResult } from '../run/syncResult';
import { readStillPendingChanges, selectChangesForRun } from '../sending/changes';
import { skipRowsOfNewAppointments } from '../sending/dependencies';
import { fileUpload } from '../sending/fileUpload';
import { describeItems } from '../sending/itemNames';
import { findNeededUpdates } from '../sending/neededUpdates';
import { selectSendableChanges } from '../sending/newRows';
import { groupChangesByArea, splitInHalf } from '../sending/parts';
import { pauseChanges } from '../sending/pausedChanges';
import { createOperationsOfRun, createUpcomingDaysFields } from '../sending/runOperations';
import { isNewJobWithTypedNumber, recordRefusedJob } from '../sending/typedJobs';
import type { RequestedOperation } from '../wire/request';
import { type RunSummary, sendAndApplyReply } from './sendAndApplyReply';

/**
 * Downloads the updates that are needed before these changes are uploaded. Otherwise, the changes could overwrite the
 * work of colleagues. Returns the numbers of the jobs for which the server has sent rows, or undefined if no updates
 * were needed.
 */
async function downloadNeededUpdates(run: SyncRun, changes: readonly Change[]): Promise<string[] | undefined> {
  const updatedJobs: string[] = [];
  const requestedKeys = new Set<unknown>();
  // An operation asks for the updates of a job, a diary entry, or a type of data, such as messages.
  const keyOf = ({ Rpid: jobNumber, Ddid: diaryEntryKey, Type }: RequestedOperation) =>
    jobNumber ?? diaryEntryKey ?? Type;
  // The updates may show that a change now belongs to another job. Then the updates of that job are needed as well. So
  // repeat this until nothing new is needed.
  for (;;) {
    const { operations, rowsWaitingForUpdates } = await findNeededUpdates(run, changes);
    // If a job was deleted on the server, the office may have created it again under another number. So look for it
    // among the jobs of the next days.
    const isJobDeleted = run.syncResult.updates.Removal?.some(({ rsyncstatus: status }) => status === 'D');
    if (isJobDeleted) operations.push({ Type: 'JobSync', ...createUpcomingDaysFields() });
    const newOperations = operations.filter((operation) => !requestedKeys.has(keyOf(operation)));
    if (!newOperations.length) return requestedKeys.size ? updatedJobs : undefined;
    for (const operation of newOperations) requestedKeys.add(keyOf(operation));
    // The updates of the waiting rows are stored even if the office's settings forbid this run to receive updates.
    const summary = await sendAndApplyReply({ ...deriveRun(run), rowsWaitingForUpdates }, [], newOperations);
    updatedJobs.push(...summary.jobNumbers);
    if (run.syncResult.outcome !== 'done') return updatedJobs;
  }
}

/**
 * Uploads changes in one request. If a colleague may have changed the same rows, their updates are downloaded and
 * merged first. `operations` are what the request asks for besides, such as new messages. By default, this depends on
 * the kind of the sync run.
 */
async function sendChanges(
  run: SyncRun,
  changes: readonly Change[],
  operations?: readonly RequestedOperation[],
): Promise<RunSummary> {
  const updatedJobs = await downloadNeededUpdates(run, changes); // undefined if no download was needed
  const hasDownloadFailed = updatedJobs && run.syncResult.outcome !== 'done';
  if (hasDownloadFailed) return { jobNumbers: updatedJobs };
  // The downloaded updates may have shown that the server already has some of the changes.
  const pendingChanges = updatedJobs ? await readStillPendingChanges(run, changes) : changes;
  run.updatesReceivedAt = updatedJobs ? timestampOfLastReply() : '';
  const count = pendingChanges.length;
  if (count) log(run, `Sending ${count} ${count === 1 ? 'record' : 'records'}.`);
  const { jobNumbers, requestedOperations } = await sendAndApplyReply(run, pendingChanges, operations);
  return { jobNumbers: [...new Set([...(updatedJobs ?? []), ...jobNumbers])], requestedOperations };
}

/**
 * Tells the user which changes the server has refused. If they have started the sync run themselves, they read this
 * with the result of the run, otherwise in a notice. Each text in `refusals` names the changes and the reason, such as
 * "R10234, Chair: The text is too long."
 */
function reportRefusedChanges(run: SyncRun, refusals: readonly string[]): void {
  const { userRequestMode, syncResult } = run;
  if (!refusals.length || !isUserStillSignedIn(run)) return;
  const reason = refusals.join('\n');
  const isStartedByUser = !!userRequestMode;
  if (isStartedByUser) {
    Object.assign(syncResult, { outcome: 'refused', reason, isPartlyRefused: true });
  } else {
    const text = 'The office did not take these changes:\n\n%1\n\nThey stay on this device.';
    events.emit('notice', { title: 'Changes Not Sent', text, params: reason, canWait: true });
  }
}

/**
 * When a part of the changes was split into this many groups, it isn't split any further. Otherwise, if the server
 * refused every item of a large inventory, each of them would be sent with a request of its own.
 */
const MAX_GROUPS = 24;

/**
 * Uploads a part of the changes, and finds out which of them the server refuses. If it refuses the whole part, each
 * half is sent separately, and so on, until only the refused rows are left. Their changes are paused, so that the next
 * sync runs leave them out.
 *
 * Returns the numbers of the jobs for which the server has sent rows, the refused changes by the reason that the server
 * has given, and a `failure` if the upload had to stop, for example because the network was lost. If the server has
 * already refused exactly this part, `knownRefusalReason` is the reason, and the part isn't sent again as a whole.
 */
async function sendPart(run: SyncRun, part: readonly Change[], knownRefusalReason?: string) {
  const { sendOnly } = run.request;
  const jobNumbers: string[] = [];
  const refusedChanges = new Map<string, Change[]>();
  const groups = [part];
  // Halves are added to `groups` during the loop, which then sends them as well.
  for (const group of groups) {
    // If the server has already refused this group, it isn't sent again, and this stays its result.
    const groupResult = createSyncResult({ outcome: 'refused', reason: knownRefusalReason });
    const groupRun: SyncRun = { ...deriveRun(run, { silent: true, sendOnly }), syncResult: groupResult };
    const isAlreadyRefused = group === part && knownRefusalReason !== undefined;
    if (!isAlreadyRefused) {
      const changes = await selectSendableChanges(run, await readStillPendingChanges(run, group));
      // Without a job or a day, "JobSync" requests nothing but the reply to the sent changes.
      const summary = await sendChanges(groupRun, changes, [{ Type: 'JobSync' }]);
      jobNumbers.push(...summary.jobNumbers);
    }
    const { outcome, reason } = groupResult;
    if (outcome === 'done') continue;
    if (outcome !== 'refused') return { jobNumbers, refusedChanges, failure: groupResult };
    const halves = groups.length < MAX_GROUPS ? splitInHalf(group) : [];
    groups.push(...halves);
    if (halves.length) continue;
    refusedChanges.set(reason, [...(refusedChanges.get(reason) ?? []), ...group]);
    pauseChanges(run, group);
  }
  return { jobNumbers, refusedChanges };
}

/**
 * Uploads changes in several parts after the server has refused them together. The server stores a request completely
 * or not at all, so a single change may be the reason. All others are then uploaded, and the user reads which changes
 * were refused.
 */
async function sendInParts(run: SyncRun, changes: readonly Change[]): Promise<RunSummary> {
  const { reason: firstReason } = run.syncResult;
  // First send a request without any changes. If the server refuses that as well, the changes aren't the reason.
  const { jobNumbers, requestedOperations } = await sendAndApplyReply(run, [], await createOperationsOfRun(run));
  if (run.syncResult.outcome !== 'done') return { jobNumbers, requestedOperations };
  // Each part has the changes of one area of a job, such as its inventory or its contacts.
  const parts = groupChangesByArea(changes);
  const refusals: string[] = [];
  for (const [areaName, part] of parts) {
    // If there is only one part, it contains exactly the changes that the server has just refused.
    const isOnlyPart = parts.size === 1;
    const knownRefusalReason = isOnlyPart ? firstReason : undefined;
    const { jobNumbers: jobsOfPart, refusedChanges, failure } = await sendPart(run, part, knownRefusalReason);
    jobNumbers.push(...jobsOfPart);
    for (const [reason, refused] of refusedChanges) {
      const description = (await describeItems(run, refused)) || areaName;
      refusals.push(`${description}: ${reason}`);
    }
    if (failure) {
      Object.assign(run.syncResult, { outcome: failure.outcome, reason: failure.reason });
      return { jobNumbers, requestedOperations };
    }
  }
  reportRefusedChanges(run, refusals);
  return { jobNumbers: [...new Set(jobNumbers)], requestedOperations };
}

/**
 * Remembers that the server has refused a file, or a new job with a number that another job already has. Files and such
 * jobs are sent alone, so all other changes can still be sent.
 */
function recordSingleRefusal(run: SyncRun, change: Change): void {
  const { kind, syncResult } = run;
  if (kind === 'FileSync') return void fileUpload.addRefusal(change.rowId, syncResult.reason);
  syncResult.isJobNumberRefused = true;
  recordRefusedJob(change.job, isUserStillSignedIn(run) ? syncResult.reason : undefined);
}

/**
 * Exchanges data with the server for one sync run: uploads the pending changes and downloads updates, in as many
 * requests as it takes. If the server refuses the changes, they are uploaded in parts, to find the one that was the
 * reason.
 */
export async function exchangeWithServer(run: SyncRun): Promise<RunSummary> {
  const { kind, syncResult } = run;
  log(run, `Begin background sync (${kind})`);
  const selectedChanges = await skipRowsOfNewAppointments(run, await selectChangesForRun(run));
  const changes = await selectSendableChanges(run, selectedChanges);
  // "FileSync" sends a file. "ChatSync" also receives messages, but not for a user who has signed out.
  const isOnlyForSending = kind === 'FileSync' || (kind === 'ChatSync' && !isUserStillSignedIn(run));
  if (!changes.length && isOnlyForSending) {
    syncResult.outcome = 'done';
    return { jobNumbers: [] };
  }
  const summary = await sendChanges(run, changes);
  const [firstChange] = changes;
  if (syncResult.outcome !== 'refused' || !firstChange) return summary;
  // Each file is sent alone. So is a new job with a number that the user has typed, because another job may have it.
  const isSentAlone = kind === 'FileSync' || isNewJobWithTypedNumber(firstChange);
  if (!isSentAlone) return sendInParts(run, changes);
  recordSingleRefusal(run, firstChange);
  return summary;
}
