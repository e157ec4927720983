import type { Change } from '#database/writing/loggedChange';
import { events } from '#session/events';
import type { SyncRun } from '../run/run';
import { changeKeyOf, readFailedChanges } from './failedChanges';
import { groupChangesByArea, splitIntoRecords } from './parts';

/*
 * If the server has refused a change, the change is paused, so that all others can be sent. It is sent again when the
 * user has changed the same record, when they send it themselves, or after an hour.
 */

/** How long a refused change is paused, in milliseconds. */
const PAUSE = 3_600_000;

interface PausedChange {
  job: string;
  pausedAt: number;
  /** The highest ID in the change log at that time. If the same record has a newer change, the user has edited it. */
  newestChangeId: number;
}

/** By the key of the change. */
const pausedChanges = new Map<string, PausedChange>();
events.on('sessionReset', () => pausedChanges.clear());

const findNewestId = (changes: readonly Change[]): number =>
  changes.reduce((newestId, { changeId }) => Math.max(newestId, changeId), 0);

/** The highest ID in the change log when it was last read. */
let newestChangeId = 0;

/** Pauses changes that the server has refused. */
export function pauseChanges(run: SyncRun, changes: readonly Change[]): void {
  for (const change of changes)
    pausedChanges.set(changeKeyOf(run, change), { job: change.job, pausedAt: Date.now(), newestChangeId });
}

/** Ends the pause of a job's changes, or of all changes, because the user sends them themselves. */
export function resumeChanges(job?: string): void {
  for (const [key, pausedChange] of pausedChanges)
    if (job === undefined || pausedChange.job === job) pausedChanges.delete(key);
}

/**
 * Ends the pause of the changes with which the server has crashed, and returns whether there were any. Call this when
 * the user signs out, because they may not return to this device soon.
 */
export function resumeFailedChanges(): boolean {
  const resumedChanges = [...readFailedChanges()].filter((key) => pausedChanges.delete(key));
  return resumedChanges.length > 0;
}

/**
 * Leaves out the changes that are paused, because the server has refused them. A change is sent again after an hour, or
 * if the user has edited the same record since.
 */
export function skipPausedChanges(run: SyncRun, changes: readonly Change[]): Change[] {
  newestChangeId = findNewestId(changes);
  if (!pausedChanges.size) return [...changes];
  const skippedChanges = new Set<Change>();
  const changesThatCrashedServer = readFailedChanges();
  const getPause = (change: Change) => pausedChanges.get(changeKeyOf(run, change));
  const changesByRecord = [...groupChangesByArea(changes).values()].flatMap(splitIntoRecords);
  for (const changesOfRecord of changesByRecord) {
    const newestIdOfRecord = findNewestId(changesOfRecord);
    const pausedOfRecord = changesOfRecord.filter((change) => {
      const pausedAt = getPause(change)?.pausedAt ?? 0;
      return Date.now() - pausedAt < PAUSE;
    });
    // If the server has crashed because of a record, it will crash again, even if the user has edited the record since.
    // So all changes of the record are skipped.
    const hasServerCrashed = pausedOfRecord.some((change) => changesThatCrashedServer.has(changeKeyOf(run, change)));
    const isUnedited = (change: Change) => newestIdOfRecord <= getPause(change)!.newestChangeId;
    const changesToSkip = hasServerCrashed ? changesOfRecord : pausedOfRecord.filter(isUnedited);
    for (const change of changesToSkip) skippedChanges.add(change);
  }
  return changes.filter((change) => !skippedChanges.has(change));
}
