import { database } from '#database/database';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { events } from '#session/events';
import { saveSyncTokens, syncTokenAt } from '../receiving/syncTokens';
import { log, type SyncRun } from '../run/run';
import type { RunSummary } from './sendAndApplyReply';

declare module '#session/events' {
  interface AppEvents {
    /** A sync run has ended, and the received rows are stored. Screens that show such rows can read them again. */
    syncEnded: { kind: string; isSuccessful: boolean; jobs: readonly string[]; isStartedByUser: boolean };
  }
}

/**
 * Adds an entry to the user's event log that says which jobs a sync run has received, or that the run has failed. A
 * successful run without any jobs isn't logged.
 */
async function logRunAsEvent(run: SyncRun, { jobs }: RunSummary): Promise<void> {
  const isDone = run.syncResult.outcome === 'done';
  if (isDone && !jobs.length) return;
  const receivedJobs = isDone ? `Jobs Synced:\n\n${jobs.join('\n')}` : '';
  // Runs that a timer has started are logged without their log lines.
  const logLines = run.hasWaitingCaller ? run.logLines : [];
  await event.add({
    type: 'Employee',
    number: run.user.payid,
    rep: run.user.ccode,
    level: '3',
    brief: isDone ? 'Sync complete' : 'Sync failed',
    details: [receivedJobs, ...logLines].filter(Boolean).join('\n'),
  });
}

/** Stores the time since which the next sync run has to request updates. */
function storeSyncTokens(run: SyncRun, { entriesInRequest }: RunSummary): void {
  try {
    if (run.syncResult.outcome === 'done' && entriesInRequest) saveSyncTokens(run, entriesInRequest, syncTokenAt());
  } catch (error) {
    // If the device is full, the next run receives the same updates once more.
    log(run, String(error));
  }
}

/**
 * Cleans up after a sync run, whether it has succeeded or not: stores the sync tokens, logs the run, counts the jobs on
 * the device, and tells the rest of the app that the run has ended. Never throws an error.
 */
export function finishRun(run: SyncRun, summary: RunSummary): void {
  const { jobs } = summary;
  const isSuccessful = run.syncResult.outcome === 'done';
  log(run, `Cleaning up (${String(isSuccessful).toUpperCase()})`);
  storeSyncTokens(run, summary);
  const isUserDatabaseOpen = run.username && run.db === database.getDb();
  if (isUserDatabaseOpen) {
    logRunAsEvent(run, summary).catch(event.err); // `event.err` logs the error
    if (jobs.length) void database.recordCount('Removal').then((jobCount) => (current.jobCount = jobCount), event.err);
  }
  const isStartedByUser = !!run.mode; // runs that a timer starts have no mode
  events.emit('syncEnded', { kind: run.kind, isSuccessful, jobs, isStartedByUser });
  log(run, 'Background Cleanup Complete');
}
