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
import { cancelRuns, enqueue, runningKind } from '../engine/queue';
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
    /** The codes are about to be replaced while somebody is signed in: he must be signed out. */
    codesReplacing: undefined;
  }
}

async function perform(request: SyncRequest, mode?: SyncMode): Promise<SyncResult> {
  const { codeSync, loginSync, username = '', password = '' } = request;
  if (loginSync) current.sync = { username, password, salt: passphrase() };
  const run = createRun(runKindOf(request), request, { mode });
  if (!checkNetwork()) return createSyncResult({ outcome: 'offline' });
  // The codes name the company's people and hold its keys: nobody asks for them without saying who he is.
  if (codeSync && !run.login().password) return createSyncResult({ outcome: 'refused' });
  if (codeSync && run.username) events.emit('codesReplacing');
  const answer = await enqueue(run);
  if (codeSync && answer.outcome === 'done') {
    lastSync('now');
    storage.remove('codesSynced');
  }
  return answer;
}

/**
 * Asks the office for something and answers what became of it: it never rejects. With a mode, it is the user's own
 * request, and belongs to the action that he has begun.
 */
export async function sendRequest(given: SyncRequest, mode?: SyncMode): Promise<SyncResult> {
  if (mode) void newSyncID();
  const request = wrapper({ ...given });
  const answer = () =>
    perform(request, mode).catch((error) => {
      database.err('Sync')(error);
      return createSyncResult();
    });
  return request.silent ? answer() : spinner.showDuring(answer);
}

/** The jobs of which some changes have gone and others still wait, because a send was broken off between two bursts. */
export const partlySentJobs = new Set<string>();
events.on('sessionReset', () => partlySentJobs.clear());

/** Sends the new jobs and pieces on which these files hang. Those that the office refuses hold up no others. */
export async function sendRecordsOfFiles(files: readonly (string | number)[], goOn?: () => void): Promise<SyncResult> {
  const keys = new Set((await findFilesOfNewRecords(files)).map(({ key }) => key));
  let last = createSyncResult({ outcome: 'done' });
  for (const rp of [...keys].filter((key) => !isRefusedJob(key))) {
    const answer = await sendAll({ silent: true, userDriven: true, rp }, goOn);
    if (answer.outcome !== 'done') last = answer;
    if (answer.outcome !== 'done' && !answer.isReasonShown && !answer.isPartlyRefused) break;
  }
  return last;
}

async function waitingFiles({ rp }: SyncRequest): Promise<string[]> {
  const ofJob = rp ? [{ name: 'sfk', op: 'key', val: rp } as const] : [];
  const conditions = [{ name: 'stable', op: 'key', val: 'File' } as const, ...ofJob];
  return (await database.q({ table: 'Sync', fields: ['sid'], conditions })).map(({ sid }) => sid);
}

async function sendAll(request: SyncRequest, goOn?: () => void): Promise<SyncResult> {
  const refused: string[] = [];
  let answer: SyncResult;
  do {
    goOn?.();
    answer = await sendRequest(request, 'withChanges');
    if (answer.outcome === 'done') partlySentJobs[answer.needsAnotherRequest ? 'add' : 'delete'](request.rp ?? '');
    if (answer.isPartlyRefused) refused.push(answer.reason);
  } while (
    answer.needsAnotherRequest &&
    (answer.outcome === 'done' || answer.isPartlyRefused || (answer.isReasonShown && !request.rp))
  );
  const isHeldBack = refused.length > 0 && (answer.outcome === 'done' || answer.isPartlyRefused);
  return isHeldBack
    ? { ...answer, outcome: 'refused', reason: refused.join('\n'), isPartlyRefused: isHeldBack }
    : answer;
}

/** Sends the changes that wait in as many bursts as it takes. `goOn` runs before each, and may end it by throwing. */
export async function sendPendingChanges(request: SyncRequest, goOn?: () => void): Promise<SyncResult> {
  if (request.rp && !request.fileSync) resumeChanges(request.rp);
  const owners = request.fileSync ? await sendRecordsOfFiles(await waitingFiles(request), goOn) : undefined;
  const canGoOn = !owners || owners.outcome === 'done' || owners.isReasonShown || owners.isPartlyRefused;
  return canGoOn ? sendAll(request, goOn) : owners;
}

/** Tells the office that a user action is complete. When that fails, the action stays open for the next try. */
export async function finaliseSync(): Promise<boolean> {
  const id = currentSyncID();
  if (!id) return true;
  const request = sendRequest({ type: 'FinaliseSync', silent: true });
  // What the user does meanwhile is an action of its own.
  await newSyncID('STOP');
  const isDone = (await request).outcome === 'done';
  if (!isDone) reopenSyncID(id);
  return isDone;
}

/** Ends a chain: the screen is free again. */
export function catchSync(error?: unknown): void {
  database.logMessage('Catch Sync.');
  if (error) database.logMessage(String(error));
  spinner.spin(false, '', 'syncing');
  spinner.canSpin(true);
}

/** Ends what is under way, and what waits behind it. Between two requests of an action, the log of events says so too. */
export async function syncCancel(): Promise<false> {
  database.logMessage('Cancel Sync Process.');
  trackEvent({ event: '_syncCancel', message: 'Cancel Button Pressed.' });
  database.logMessage('Cancel Button Pressed.');
  if (!runningKind.value) finishRun(createRun('', {}, {}), { jobs: [] });
  fileUpload.end();
  cancelRuns();
  web.cancel();
  return false;
}

effect(() => spinner.setCancelAction(web.hasPendingRequests() ? syncCancel : undefined));
