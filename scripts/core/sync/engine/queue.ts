import { signal } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { shell } from '#core/view/shell/shellState';
import { database } from '#database/database';
import { bb } from '#session/bb';
import { events } from '#session/events';
import { AbandonedError, log, type SyncRun } from '../run/run';
import { createSyncResult, type SyncResult } from '../run/syncResult';
import { REQUEST_TIMEOUT } from '../wire/web';
import { exchangeWithOffice } from './exchange';
import { finishRun } from './finish';
import { recordFailure } from './refusals';
import type { RunSummary } from './sendAndApplyReply';

interface Entry {
  run: SyncRun;
  settle(answer: SyncResult): void;
}

const waiting: Entry[] = [];
let running: Entry | undefined;

/** The kind of the request under way; "" when there is none. Read inside an `effect`, it follows. */
export const runningKind = signal('');

/** Longer than any request. A run that takes longer ends at its next step; a step that the device never ends holds up the queue. */
const LONGEST_RUN = REQUEST_TIMEOUT + 300_000;

function mark({ kind }: SyncRun): void {
  runningKind.value = kind;
  shell.syncing = true;
  bb.set('Syncing', true);
}

function unmark(): void {
  runningKind.value = '';
  shell.syncing = false;
  bb.del('Syncing');
}

async function perform(run: SyncRun): Promise<RunSummary> {
  const watchdog = setTimeout(run.abort, LONGEST_RUN);
  try {
    return await exchangeWithOffice(run);
  } catch (error) {
    log(run, `Failed background sync (${run.kind})`);
    if (!(error instanceof AbandonedError)) log(run, String(error));
    recordFailure(run, error);
    return { jobs: [] };
  } finally {
    clearTimeout(watchdog);
  }
}

async function next(): Promise<void> {
  if (running) return;
  running = waiting.shift();
  if (!running) return;
  const { run, settle } = running;
  mark(run);
  const outcome = await perform(run);
  database.logMessage('Deleting Sync Flag');
  unmark();
  finishRun(run, outcome);
  log(run, `End background sync (${run.kind})`);
  running = undefined;
  settle(run.syncResult);
  void next();
}

/** One request at a time, each with its own answer: what is asked during another waits for its turn. */
export function enqueue(run: SyncRun): Promise<SyncResult> {
  if (running) log(run, `Queued background sync (${running.run.kind} running)`);
  if (running && run.request.silent === false) message.popup('Sync in Queue');
  return new Promise((settle) => {
    waiting.push({ run, settle });
    void next();
  });
}

export const isQueued = (kind: string): boolean => [running, ...waiting].some((entry) => entry?.run.kind === kind);

/** Ends requests at once, for whoever waits too. What they should have sent stays in the change log. */
export function cancelRuns(which: (run: SyncRun) => boolean = () => true): void {
  for (const entry of [running, ...waiting].filter((one) => one && which(one.run))) {
    entry!.run.abort();
    entry!.settle(createSyncResult());
  }
  waiting.splice(0, waiting.length, ...waiting.filter(({ run }) => !run.signal.aborted));
}

/** What is on its way with changes goes on without its user: cut off, they might stand at the office twice. */
events.on('sessionReset', () => {
  if (running?.run.syncResult.sent && !running.run.isForDevice) running.settle(createSyncResult());
  cancelRuns(({ isForDevice, syncResult }) => !isForDevice && !syncResult.sent);
});
