import { hasNetwork } from '#core/view/layers/networkCheck';
import { spinner } from '#core/view/layers/spinner';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { passphrase } from '#session/access/cipher';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { events } from '#session/events';
import { trackEvent } from '#session/telemetry';
import type { DateInput } from '#values/time/dates';
import { newSyncID, openSyncID, reopenSyncID, takeFlags } from '../engine/action';
import { finish } from '../engine/finish';
import { kindOf } from '../engine/kinds';
import { cancelRuns, enqueue, runningKind } from '../engine/queue';
import { results } from '../engine/results';
import { createRun } from '../engine/run';
import { lastSync } from '../wire/lastSync';
import { type SyncRequest, wrapper } from '../wire/request';
import { web } from '../wire/web';

declare module '#session/events' {
  interface AppEvents {
    /** The codes are about to be replaced while somebody is signed in: he must be signed out. */
    codesReplacing: undefined;
  }
}

/** Keeps the busy indicator with the engine. */
export const LOCK = 'syncing';

async function perform(request: SyncRequest): Promise<boolean> {
  const { codeSync, loginSync, username = '', password = '' } = request;
  if (loginSync) current.sync = { username, password, salt: passphrase() };
  const run = createRun(kindOf(request), request, takeFlags());
  if (!hasNetwork()) return false;
  // The codes name the company's people and hold its keys: nobody asks for them without saying who he is.
  if (codeSync && !run.login().password) return false;
  if (codeSync && run.username) events.emit('codesReplacing');
  const isDone = await enqueue(run);
  if (codeSync && isDone) {
    lastSync('now');
    storage.remove('codesSynced');
  }
  return isDone;
}

/**
 * Asks the office for something. Answers whether it was done: it never rejects. What came is in `getSyncData`,
 * the office's words about a refusal in `getErrorMessage`.
 */
export async function get(request: SyncRequest): Promise<boolean> {
  bb.del('Sync');
  results.set({ data: undefined, error: '' });
  if (!request.silent) spinner.spin(true, 'Syncing', LOCK);
  try {
    return await perform(request);
  } catch (error) {
    database.err('Sync')(error);
    return false;
  } finally {
    if (!request.silent) spinner.spin(false, 'Syncing', LOCK);
  }
}

/** Receives the work between two dates. */
export const getDates = (start?: DateInput, end?: DateInput): Promise<boolean> =>
  get(wrapper().setStart(start).setEnd(end));

/** Tells the office that a user action is complete. When that fails, the action stays open for the next try. */
export async function finaliseSync(): Promise<boolean> {
  const id = openSyncID();
  if (!id) return true;
  const request = get(wrapper({ type: 'FinaliseSync', silent: true }));
  // What the user does meanwhile is an action of its own.
  await newSyncID('STOP');
  const isDone = await request;
  if (!isDone) reopenSyncID(id);
  return isDone;
}

/** Ends a chain: the screen is free again. */
export function catchSync(error?: unknown): void {
  database.logMessage('Catch Sync.');
  if (error) database.logMessage(String(error));
  spinner.spin(false, '', LOCK);
  spinner.canSpin(true);
}

/** Ends what is under way, and what waits behind it. Between two requests of an action, the log of events says so too. */
export async function syncCancel(): Promise<false> {
  database.logMessage('Cancel Sync Process.');
  trackEvent({ event: '_syncCancel', message: 'Cancel Button Pressed.' });
  database.logMessage('Cancel Button Pressed.');
  if (!runningKind.value) finish(createRun('', {}, takeFlags()), { result: false, jobs: [] });
  cancelRuns();
  web.cancel();
  return false;
}
