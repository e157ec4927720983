import type { Change } from '#database/writing/loggedChange';
import { events } from '#session/events';
import type { SyncRun } from '../run/run';
import { changeKeyOf, readFailedChanges } from './failedChanges';
import { groupChangesByArea, splitIntoSmallestGroups } from './parts';

/*
 * If the server has refused a change, the change is paused, so that all others can be sent. The pause ends:
 * - after an hour
 * - when the user explicitly sends the change
 * - when the user has edited the same row. But if the server has crashed because of the row, it would crash again, so
 *   all changes of the row stay paused
 * - when the session is reset, for example because the user signs out. Before that, changes with which the server has
 *   crashed are sent once more (`sendBeforeSignOut`)
 */

const PAUSE = 3_600_000;

interface PausedChange {
  job: string;
  pausedAt: number;
  /** The highest ID in the change log at that time. If the same row has a newer change, the user has edited it. */
  newestChangeId: number;
}

/** By the key of the change. */
const pausedChanges = new Map<string, PausedChange>();
events.on('sessionReset', () => pausedChanges.clear());

const findNewestId = (changes: readonly Change[]): number =>
  changes.reduce((newestId, { changeId }) => Math.max(newestId, changeId), 0);

/** The highest ID in the change log when it was last read. */
let newestChangeId = 0;

export function pauseChanges(run: SyncRun, changes: readonly Change[]): void {
  for (const change of changes)
    pausedChanges.set(changeKeyOf(run, change), { job: change.job, pausedAt: Date.now(), newestChangeId });
}

export function resumeChanges(job?: string): void {
  for (const [key, pausedChange] of pausedChanges)
    if (job === undefined || pausedChange.job === job) pausedChanges.delete(key);
}

/** Ends the pause of the changes with which the server has crashed. Returns whether there were any. */
export function resumeFailedChanges(): boolean {
  const resumedChanges = [...readFailedChanges()].filter((key) => pausedChanges.delete(key));
  return resumedChanges.length > 0;
}

function findPausedChanges(
  run: SyncRun,
  group: readonly Change[],
  changesThatCrashedServer: ReadonlySet<string>,
): readonly Change[] {
  const newestIdOfGroup = findNewestId(group);
  const getPause = (change: Change) => pausedChanges.get(changeKeyOf(run, change));
  const changesWithinPause = group.filter((change) => {
    const pausedAt = getPause(change)?.pausedAt ?? 0;
    return Date.now() - pausedAt < PAUSE;
  });
  const hasServerCrashed = changesWithinPause.some((change) => changesThatCrashedServer.has(changeKeyOf(run, change)));
  const isUnedited = (change: Change) => newestIdOfGroup <= getPause(change)!.newestChangeId;
  return hasServerCrashed ? group : changesWithinPause.filter(isUnedited);
}

export function skipPausedChanges(run: SyncRun, changes: readonly Change[]): Change[] {
  newestChangeId = findNewestId(changes);
  if (!pausedChanges.size) return [...changes];
  const changesThatCrashedServer = readFailedChanges();
  const groups = [...groupChangesByArea(changes).values()].flatMap(splitIntoSmallestGroups);
  const changesToSkip = new Set(groups.flatMap((group) => findPausedChanges(run, group, changesThatCrashedServer)));
  return changes.filter((change) => !changesToSkip.has(change));
}
