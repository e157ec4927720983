import { database } from '#database/database';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { events } from '#session/events';
import { saveSyncTokens, syncTokenAt } from '../receiving/syncTokens';
import { log, type SyncRun } from '../run/run';
import type { RunSummary } from './sendAndApplyReply';

declare module '#session/events' {
  interface AppEvents {
    /** The received rows are stored, so screens can read them again. */
    syncEnded: { kind: string; isSuccessful: boolean; jobs: readonly string[]; isStartedByUser: boolean };
  }
}

async function logRunAsEvent(run: SyncRun, { jobNumbers }: RunSummary): Promise<void> {
  const isDone = run.syncResult.outcome === 'done';
  if (isDone && !jobNumbers.length) return;
  const receivedJobs = isDone ? `Jobs Synced:\n\n${jobNumbers.join('\n')}` : '';
  const logLines = run.hasWaitingCaller ? run.logLines : [];
  await event.add({
    type: 'Employee',
    number: run.user.payid, // the employee whom the event is about
    rep: run.user.ccode, // the user who has caused the event
    level: '3', // low, so the event stays on the device
    brief: isDone ? 'Sync complete' : 'Sync failed',
    details: [receivedJobs, ...logLines].filter(Boolean).join('\n'),
  });
}

function storeSyncTokens(run: SyncRun, { requestedOperations }: RunSummary): void {
  try {
    if (run.syncResult.outcome === 'done' && requestedOperations)
      saveSyncTokens(run, requestedOperations, syncTokenAt());
  } catch (error) {
    // If the device is full, the next run receives the same updates once more.
    log(run, String(error));
  }
}

/** Never throws an error. */
export function finishRun(run: SyncRun, summary: RunSummary): void {
  const { jobNumbers } = summary;
  const isSuccessful = run.syncResult.outcome === 'done';
  log(run, `Cleaning up (${String(isSuccessful).toUpperCase()})`);
  storeSyncTokens(run, summary);
  const isUserDatabaseOpen = run.username && run.db === database.getDb();
  if (isUserDatabaseOpen) {
    logRunAsEvent(run, summary).catch(event.err);
    if (jobNumbers.length)
      void database.recordCount('Removal').then((jobCount) => (current.jobCount = jobCount), event.err);
  }
  const isStartedByUser = !!run.userRequestMode;
  events.emit('syncEnded', { kind: run.kind, isSuccessful, jobs: jobNumbers, isStartedByUser });
  log(run, 'Background Cleanup Complete');
}
