import { database } from '#database/database';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { events } from '#session/events';
import { saveSyncTokens, syncTokenAt } from '../receiving/syncTokens';
import { log, type SyncRun } from '../run/run';
import type { RunSummary } from './sendAndApplyReply';

declare module '#session/events' {
  interface AppEvents {
    /** A run has ended, and the received rows are stored. Screens that show such rows can read them again. */
    syncEnded: { kind: string; isSuccessful: boolean; jobs: readonly string[]; isStartedByUser: boolean };
  }
}

/** Adds an event to the user's log that says which jobs were received, or that the run has failed. */
async function logRunAsEvent(run: SyncRun, { jobs }: RunSummary): Promise<void> {
  const isDone = run.syncResult.outcome === 'done';
  if (isDone && !jobs.length) return;
  const receivedJobs = isDone ? `Jobs Synced:\n\n${jobs.join('\n')}` : '';
  const logLines = run.isAwaited ? run.logLines : [];
  await event.add({
    type: 'Employee',
    number: run.user.payid,
    rep: run.user.ccode,
    level: '3',
    brief: isDone ? 'Sync complete' : 'Sync failed',
    details: [receivedJobs, ...logLines].filter(Boolean).join('\n'),
  });
}

/** Stores the time from which the next run has to ask for updates. */
function storeSyncTokens(run: SyncRun, { entriesInRequest }: RunSummary): void {
  try {
    if (run.syncResult.outcome === 'done' && entriesInRequest) saveSyncTokens(run, entriesInRequest, syncTokenAt());
  } catch (error) {
    // If the device is full, the next run receives the same updates once more.
    log(run, String(error));
  }
}

/** Does what has to follow each run, whatever its result is. Never throws an error. */
export function finishRun(run: SyncRun, summary: RunSummary): void {
  const { jobs } = summary;
  const isDone = run.syncResult.outcome === 'done';
  log(run, `Cleaning up (${String(isDone).toUpperCase()})`);
  storeSyncTokens(run, summary);
  if (run.username && run.db === database.getDb()) {
    logRunAsEvent(run, summary).catch(event.err);
    if (jobs.length) void database.recordCount('Removal').then((count) => (current.jobCount = count), event.err);
  }
  events.emit('syncEnded', { kind: run.kind, isSuccessful: isDone, jobs, isStartedByUser: !!run.mode });
  log(run, 'Background Cleanup Complete');
}
