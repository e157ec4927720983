import type { Change } from '#database/writing/loggedChange';
import { events } from '#session/events';
import type { SyncRun } from '../run/run';
import { changeKeyOf, readFailedChanges } from './failedChanges';
import { groupChangesByArea, splitIntoRecords } from './parts';

/*
 * A change that the office has refused is paused, so that all others can be sent. It is sent again when the user has
 * changed the same record, when they send it themselves, or after an hour.
 */

const PAUSE = 3_600_000;

interface PausedChange {
  job: string;
  pausedAt: number;
  /** The ID of the newest change at that time. If the same record has a newer one, the user has changed it since. */
  newestChange: number;
}

/** By the key of the change. */
const pausedChanges = new Map<string, PausedChange>();
events.on('sessionReset', () => pausedChanges.clear());

const findNewestId = (changes: readonly Change[]): number =>
  changes.reduce((newestId, { changeId }) => Math.max(newestId, changeId), 0);

/** The ID of the newest change when the change log was last read. */
let newestChange = 0;

/** Pauses changes that the office has refused. */
export function pauseChanges(run: SyncRun, changes: readonly Change[]): void {
  for (const change of changes)
    pausedChanges.set(changeKeyOf(run, change), { job: change.job, pausedAt: Date.now(), newestChange });
}

/** Ends the pause of a job's changes, or of all changes, because the user sends them themselves. */
export function resumeChanges(job?: string): void {
  for (const [key, pausedChange] of pausedChanges)
    if (job === undefined || pausedChange.job === job) pausedChanges.delete(key);
}

/**
 * Ends the pause of the changes with which the web service has failed, and returns whether there were any. To be called
 * when the user signs out, because they may not return to this device soon.
 */
export function resumeFailedChanges(): boolean {
  return [...readFailedChanges()].filter((key) => pausedChanges.delete(key)).length > 0;
}

/**
 * Leaves out the changes that are paused, because the office has refused them. A change is sent again after an hour, or
 * if the user has changed the same record since.
 */
export function skipPausedChanges(run: SyncRun, changes: readonly Change[]): Change[] {
  newestChange = findNewestId(changes);
  if (!pausedChanges.size) return [...changes];
  const skippedChanges = new Set<Change>();
  const failedChanges = readFailedChanges();
  const getPause = (change: Change) => pausedChanges.get(changeKeyOf(run, change));
  for (const record of [...groupChangesByArea(changes).values()].flatMap(splitIntoRecords)) {
    const newestOfRecord = findNewestId(record);
    const pausedOfRecord = record.filter((change) => Date.now() - (getPause(change)?.pausedAt ?? 0) < PAUSE);
    // If the web service has failed because of a record, it will fail again, whatever was changed in the record since.
    // Such a change can't be sent alone either, because the record may be a new one.
    const hasServiceFailed = pausedOfRecord.some((change) => failedChanges.has(changeKeyOf(run, change)));
    const isUnchanged = (change: Change) => newestOfRecord <= getPause(change)!.newestChange;
    for (const change of hasServiceFailed ? record : pausedOfRecord.filter(isUnchanged)) skippedChanges.add(change);
  }
  return changes.filter((change) => !skippedChanges.has(change));
}
