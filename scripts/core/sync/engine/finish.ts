import { database } from '#database/database';
import { event } from '#records/messages/event';
import { current } from '#session/current';
import { events } from '#session/events';
import { saveSyncTokens, syncTokenAt } from '../receiving/syncTokens';
import { log, type SyncRun } from '../run/run';
import type { RunSummary } from './sendAndApplyReply';

declare module '#session/events' {
  interface AppEvents {
    /** A request has ended, and what it brought is stored: screens that show it can read it anew. */
    syncEnded: { kind: string; result: boolean; jobs: readonly string[]; manual: boolean };
  }
}

/** The user's log says which jobs came, and what went wrong. */
async function record({ user, isAwaited, log: lines, syncResult }: SyncRun, { jobs }: RunSummary): Promise<void> {
  const result = syncResult.outcome === 'done';
  if (result && !jobs.length) return;
  const received = result ? `Jobs Synced:\n\n${jobs.join('\n')}` : '';
  await event.add({
    type: 'Employee',
    number: user.payid,
    rep: user.ccode,
    level: '3',
    brief: result ? 'Sync complete' : 'Sync failed',
    details: [received, ...(isAwaited ? lines : [])].filter(Boolean).join('\n'),
  });
}

/** Without room for the new position, what has just come will come once more. */
function keepPositions(run: SyncRun, { requested }: RunSummary): void {
  try {
    if (run.syncResult.outcome === 'done' && requested) saveSyncTokens(run, requested, syncTokenAt());
  } catch (error) {
    log(run, String(error));
  }
}

/** What follows a request, whatever became of it. None of it can fail. */
export function finishRun(run: SyncRun, outcome: RunSummary): void {
  const { jobs } = outcome;
  const result = run.syncResult.outcome === 'done';
  log(run, `Cleaning up (${String(result).toUpperCase()})`);
  keepPositions(run, outcome);
  if (run.username && run.db === database.getDb()) {
    record(run, outcome).catch(event.err);
    if (jobs.length) void database.recordCount('Removal').then((count) => (current.jobCount = count), event.err);
  }
  events.emit('syncEnded', { kind: run.kind, result, jobs, manual: !!run.mode });
  log(run, 'Background Cleanup Complete');
}
