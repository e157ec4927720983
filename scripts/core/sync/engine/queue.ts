import { signal } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { shell } from '#core/view/shell/shellState';
import { database } from '#database/database';
import { bb } from '#session/bb';
import { events } from '#session/events';
import { CancelledRunError, log, type SyncRun } from '../run/run';
import { createSyncResult, type SyncResult } from '../run/syncResult';
import { REQUEST_TIMEOUT } from '../wire/web';
import { exchangeWithServer } from './exchange';
import { finishRun } from './finish';
import { recordFailure } from './refusals';
import type { RunSummary } from './sendAndApplyReply';

/*
 * Only one sync run exchanges data with the server at a time. All others wait in a queue.
 */

interface QueueEntry {
  run: SyncRun;
  resolve(result: SyncResult): void;
}

const waitingEntries: QueueEntry[] = [];
let currentEntry: QueueEntry | undefined;

/** Is empty if no run is active. */
export const currentRunKind = signal('');

/** In milliseconds. A longer run is cancelled, so that the queue continues. A single request takes less. */
const MAX_RUN_TIME = REQUEST_TIMEOUT + 300_000;

function showRun({ kind }: SyncRun): void {
  currentRunKind.value = kind;
  shell.isSyncing = true;
  bb.set('Syncing', true); // the filter for jobs (`removal.wrapper`) then begins a day earlier
}

function hideRun(): void {
  currentRunKind.value = '';
  shell.isSyncing = false;
  bb.del('Syncing');
}

/** Never rejects. If the run fails, its result says why. */
async function exchangeDataSafely(run: SyncRun): Promise<RunSummary> {
  const watchdog = setTimeout(run.abort, MAX_RUN_TIME);
  try {
    return await exchangeWithServer(run);
  } catch (error) {
    log(run, `Failed background sync (${run.kind})`);
    if (!(error instanceof CancelledRunError)) log(run, String(error));
    recordFailure(run, error);
    return { jobNumbers: [] };
  } finally {
    clearTimeout(watchdog);
  }
}

async function startNextRun(): Promise<void> {
  if (currentEntry) return;
  currentEntry = waitingEntries.shift();
  if (!currentEntry) return;
  const { run, resolve } = currentEntry;
  showRun(run);
  const summary = await exchangeDataSafely(run);
  database.logMessage('Deleting Sync Flag');
  hideRun();
  finishRun(run, summary);
  log(run, `End background sync (${run.kind})`);
  currentEntry = undefined;
  resolve(run.syncResult);
  void startNextRun();
}

/** Never rejects. A cancelled run has an empty result. */
export function enqueue(run: SyncRun): Promise<SyncResult> {
  if (currentEntry) log(run, `Queued background sync (${currentEntry.run.kind} running)`);
  const shouldTellUser = run.request.silent === false;
  if (currentEntry && shouldTellUser) message.popup('Sync in Queue');
  return new Promise((resolve) => {
    waitingEntries.push({ run, resolve });
    void startNextRun();
  });
}

/** The active run counts as well. */
export const isRunQueued = (kind: string): boolean =>
  [currentEntry, ...waitingEntries].some((entry) => entry?.run.kind === kind);

/** The callers get an empty result at once. Changes that weren't sent stay in the change log. */
export function cancelRuns(shouldCancel: (run: SyncRun) => boolean = () => true): void {
  for (const entry of [currentEntry, ...waitingEntries]) {
    if (!entry || !shouldCancel(entry.run)) continue;
    entry.run.abort();
    entry.resolve(createSyncResult());
  }
  const remainingEntries = waitingEntries.filter(({ run }) => !run.signal.aborted);
  waitingEntries.splice(0, waitingEntries.length, ...remainingEntries);
}

// The user signs out. A run that has begun to send changes continues, because the server might store them twice if the
// run was interrupted. Only its caller doesn't wait any longer.
events.on('sessionReset', () => {
  if (currentEntry?.run.syncResult.sentCount && !currentEntry.run.isForAllUsers)
    currentEntry.resolve(createSyncResult());
  cancelRuns(({ isForAllUsers, syncResult }) => !isForAllUsers && !syncResult.sentCount);
});
