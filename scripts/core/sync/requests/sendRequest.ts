import { effect } from '@preact/signals-core';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { passphrase } from '#session/access/cipher';
import { current } from '#session/current';
import { events } from '#session/events';
import { trackEvent } from '#session/telemetry';
import { finishRun } from '../engine/finish';
import { cancelRuns, currentRunKind, enqueue } from '../engine/queue';
import { runKindOf } from '../run/kinds';
import { createRun, type SyncMode } from '../run/run';
import { currentSyncID, newSyncID, reopenSyncID } from '../run/syncID';
import { createSyncResult, type SyncResult } from '../run/syncResult';
import { findFilesOfNewRecords } from '../sending/dependencies';
import { fileUpload } from '../sending/fileUpload';
import { resumeChanges } from '../sending/pausedChanges';
import { isRefusedJob } from '../sending/typedJobs';
import { lastSync } from '../wire/lastSync';
import { type SyncRequest, wrapper } from '../wire/request';
import { web } from '../wire/web';

declare module '#session/events' {
  interface AppEvents {
    /** All codes are about to be downloaded and replaced, so the signed-in user has to be signed out. */
    codesReplacing: undefined;
  }
}

/** Runs a request as soon as no other one is running, and returns its result. */
async function runRequest(request: SyncRequest, mode?: SyncMode): Promise<SyncResult> {
  const { codeSync, loginSync, username = '', password = '' } = request;
  if (loginSync) current.sync = { username, password, salt: passphrase() };
  const run = createRun(runKindOf(request), request, { mode });
  if (!checkNetwork()) return createSyncResult({ outcome: 'offline' });
  // The codes contain the names of the company's staff and its access keys. So they aren't requested without a
  // password.
  if (codeSync && !run.login().password) return createSyncResult({ outcome: 'refused' });
  if (codeSync && run.username) events.emit('codesReplacing');
  const result = await enqueue(run);
  if (codeSync && result.outcome === 'done') {
    lastSync('now');
    storage.remove('codesSynced');
  }
  return result;
}

/**
 * Sends a request to the office and returns its result. Never rejects. If the user has started the request, the `mode`
 * says whether their pending changes are sent with it ("withChanges") or not ("alone").
 */
export async function sendRequest(givenRequest: SyncRequest, mode?: SyncMode): Promise<SyncResult> {
  if (mode) void newSyncID();
  const request = wrapper({ ...givenRequest });
  const runSafely = () =>
    runRequest(request, mode).catch((error) => {
      database.err('Sync')(error);
      return createSyncResult();
    });
  return request.silent ? runSafely() : spinner.showDuring(runSafely);
}

/**
 * The jobs of which some changes were sent while others are still pending, because sending was interrupted between two
 * requests. The empty text stands for a request that sends the changes of all jobs.
 */
export const partlySentJobs = new Set<string>();
events.on('sessionReset', () => partlySentJobs.clear());

/**
 * Sends the new jobs and items to which these files belong, because the office can't store a photo of an item that it
 * doesn't know. If the office refuses one job, the others are sent all the same. Returns the last result that wasn't a
 * success.
 */
export async function sendRecordsOfFiles(
  fileIds: readonly (string | number)[],
  onBeforeRequest?: () => void,
): Promise<SyncResult> {
  const jobsToSend = new Set((await findFilesOfNewRecords(fileIds)).map(({ key }) => key));
  let lastResult = createSyncResult({ outcome: 'done' });
  for (const rp of [...jobsToSend].filter((job) => !isRefusedJob(job))) {
    const result = await sendAllChanges({ silent: true, userDriven: true, rp }, onBeforeRequest);
    if (result.outcome === 'done') continue;
    lastResult = result;
    const isOnlyRefused = result.isReasonShown || result.isPartlyRefused;
    if (!isOnlyRefused) break;
  }
  return lastResult;
}

/** Returns the row IDs of the files that haven't been sent yet: those of one job, or all. */
async function readPendingFileIds({ rp }: SyncRequest): Promise<string[]> {
  const jobCondition = rp ? [{ name: 'sfk', op: 'key', val: rp } as const] : [];
  const conditions = [{ name: 'stable', op: 'key', val: 'File' } as const, ...jobCondition];
  return (await database.q({ table: 'Sync', fields: ['sid'], conditions })).map(({ sid }) => sid);
}

/**
 * Whether to send the next part of the changes after this result. A refusal of some changes doesn't stop the others. If
 * the number of a new job was refused, the user reads that elsewhere, and the changes of the other jobs are still sent.
 */
const shouldSendNextPart = (result: SyncResult, { rp: onlyJob }: SyncRequest): boolean =>
  result.needsAnotherRequest &&
  (result.outcome === 'done' || result.isPartlyRefused || (result.isReasonShown && !onlyJob));

/** Sends changes in as many requests as it takes. The result has the reasons of all refusals. */
async function sendAllChanges(request: SyncRequest, onBeforeRequest?: () => void): Promise<SyncResult> {
  const refusalReasons: string[] = [];
  let result: SyncResult;
  do {
    onBeforeRequest?.();
    result = await sendRequest(request, 'withChanges');
    if (result.outcome === 'done') partlySentJobs[result.needsAnotherRequest ? 'add' : 'delete'](request.rp ?? '');
    if (result.isPartlyRefused) refusalReasons.push(result.reason);
  } while (shouldSendNextPart(result, request));
  const isPartlyRefused = refusalReasons.length > 0 && (result.outcome === 'done' || result.isPartlyRefused);
  return isPartlyRefused
    ? { ...result, outcome: 'refused', reason: refusalReasons.join('\n'), isPartlyRefused }
    : result;
}

/**
 * Sends the pending changes in as many requests as it takes. `onBeforeRequest` is called before each request, and can
 * end the exchange by throwing an error. Before files, the new jobs and items to which they belong are sent.
 */
export async function sendPendingChanges(request: SyncRequest, onBeforeRequest?: () => void): Promise<SyncResult> {
  // Changes that the office has refused are sent again if the user sends this very job.
  if (request.rp && !request.fileSync) resumeChanges(request.rp);
  const recordsResult = request.fileSync
    ? await sendRecordsOfFiles(await readPendingFileIds(request), onBeforeRequest)
    : undefined;
  const canContinue =
    !recordsResult || recordsResult.outcome === 'done' || recordsResult.isReasonShown || recordsResult.isPartlyRefused;
  return canContinue ? sendAllChanges(request, onBeforeRequest) : recordsResult;
}

/**
 * Tells the office that an action of the user is complete. If that fails, the action continues, and the next try ends
 * it.
 */
export async function finaliseSync(): Promise<boolean> {
  const syncID = currentSyncID();
  if (!syncID) return true;
  const request = sendRequest({ type: 'FinaliseSync', silent: true });
  // What the user does from now on belongs to another action.
  await newSyncID('STOP');
  const isDone = (await request).outcome === 'done';
  if (!isDone) reopenSyncID(syncID);
  return isDone;
}

/** Ends a chain of promises after an error: logs it and hides the busy indicator, so that the user can continue. */
export function catchSync(error?: unknown): void {
  database.logMessage('Catch Sync.');
  if (error) database.logMessage(String(error));
  spinner.spin(false, '', 'syncing');
  spinner.canSpin(true);
}

/**
 * Cancels the running request and all that wait for it. Is called by the "Cancel" button below the busy indicator.
 * Changes that weren't sent stay pending.
 */
export async function syncCancel(): Promise<false> {
  database.logMessage('Cancel Sync Process.');
  trackEvent({ event: '_syncCancel', message: 'Cancel Button Pressed.' });
  database.logMessage('Cancel Button Pressed.');
  // Between two requests of an action, no run is active. An empty one is finished, so that the cancellation is
  // recorded.
  if (!currentRunKind.value) finishRun(createRun('', {}, {}), { jobs: [] });
  fileUpload.end();
  cancelRuns();
  web.cancel();
  return false;
}

effect(() => spinner.setCancelAction(web.hasPendingRequests() ? syncCancel : undefined));
