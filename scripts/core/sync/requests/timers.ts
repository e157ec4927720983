import { isOffline } from '#core/view/dialogs/networkCheck';
import { network } from '#device/network';
import { isLoggedIn } from '#session/access/login';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { varcheck } from '#values/varcheck';
import { enqueue, isRunQueued } from '../engine/queue';
import { isFullDownload, REGULAR_SYNC, type SyncType } from '../run/kinds';
import { createRun, type SyncRun, type UserRequestMode } from '../run/run';
import type { SyncResult } from '../run/syncResult';
import type { SyncRequest } from '../wire/request';
import { resumeUpload } from './uploadFiles';

/*
 * The regular run ("ChatSync") sends the pending changes and receives messages every few minutes. This file plans when
 * the regular run and others start.
 */

interface PlannedRun {
  timer: ReturnType<typeof setTimeout>;
  startTime: number;
  start(): void;
}

const plannedRuns = new Map<SyncType, PlannedRun>();

const MINUTE = 60_000;
const TEN_MINUTES = 10 * MINUTE;
/** With a longer delay, `setTimeout` would fire at once. */
export const MAX_TIMER_DELAY = 2 ** 31 - 1;

function toMilliseconds(delay: number): number {
  if (!(delay > 0)) return TEN_MINUTES;
  if (delay <= 60) return delay * MINUTE;
  if (delay <= 900) return delay * 1000;
  return delay < MINUTE ? TEN_MINUTES : delay;
}

/** Returns undefined if the setting isn't a number, such as "Disabled". */
function getCheckInterval(): number | undefined {
  const { value: minutes } = getSetting('MessageCheckInterval');
  if (!varcheck.isNum(minutes)) return undefined;
  return Number(minutes) > 0 ? Math.trunc(Number(minutes)) * MINUTE || TEN_MINUTES : TEN_MINUTES;
}

const SOON = 'delay';

/**
 * A short delay is random, because several phones may get their network back at the same time, for example when a truck
 * leaves a tunnel. They shouldn't all send at once.
 */
const MIN_SHORT_DELAY = 10_000;
const MAX_RANDOM_DELAY = 15_000;

/**
 * Many people look at their phone for a few seconds only, and the network comes back a moment after the screen is on.
 * So in the first 5 seconds, runs start sooner.
 */
const WAKE_UP_TIME = 5000;
/**
 * In milliseconds since the app was started. The time of day can't be used, because the phone may correct it just now.
 */
let wakeUpEnd = 0;
const hasJustWokenUp = (): boolean => performance.now() < wakeUpEnd;

function getTimeUntilStart(kind: SyncType, delay?: typeof SOON | number): number | undefined {
  const isBackgroundRun = kind === REGULAR_SYNC || kind === 'BackgroundSync';
  const isDisabled = isBackgroundRun && getSetting('BackgroundSyncMode').check('disabled');
  if (isDisabled) return undefined;
  if (delay === SOON) {
    const isUrgent = isFullDownload(kind) || hasJustWokenUp();
    return isUrgent ? 2000 : MIN_SHORT_DELAY + Math.floor(Math.random() * MAX_RANDOM_DELAY);
  }
  if (delay) return toMilliseconds(delay);
  return kind === REGULAR_SYNC ? getCheckInterval() : undefined;
}

function cancelPlannedRun(kind: SyncType): void {
  clearTimeout(plannedRuns.get(kind)?.timer);
  plannedRuns.delete(kind);
}

function cancelAllPlannedRuns(): void {
  for (const kind of [...plannedRuns.keys()]) cancelPlannedRun(kind);
}

function planNextRun(
  kind: SyncType,
  { outcome, needsAnotherRequest, isServerUnreachable }: Partial<SyncResult> = {},
): void {
  const isSignedIn = !!current.sync.username;
  if (!isSignedIn) return;
  const hasMoreToSend = outcome === 'done' && needsAnotherRequest;
  const isNetworkComingBack = isServerUnreachable && hasJustWokenUp();
  const isRegularRunEnabled = !!getTimeUntilStart(REGULAR_SYNC);
  if ((hasMoreToSend || isNetworkComingBack) && isRegularRunEnabled) void planRun(REGULAR_SYNC, SOON);
  else if (kind === REGULAR_SYNC && !plannedRuns.has(REGULAR_SYNC)) void planRun(REGULAR_SYNC);
}

async function startRun(run: SyncRun): Promise<boolean> {
  const syncResult = await enqueue(run);
  const isDone = syncResult.outcome === 'done';
  if (isDone && !isFullDownload(run.kind)) void resumeUpload();
  planNextRun(run.kind, syncResult);
  return isDone;
}

function startPlannedRun(kind: SyncType, request?: SyncRequest): void {
  cancelPlannedRun(kind);
  if (!current.sync.username || isOffline() || isRunQueued(kind)) planNextRun(kind);
  else void startRun(createRun(kind, request));
}

/**
 * The new run replaces a planned run of the same kind. `startOption` says when the run starts:
 * - "now": as soon as no other run is active. The promise then returns whether the run was successful
 * - "delay": after a short random delay
 * - a number: after this delay. Its unit depends on its size: minutes up to 60, seconds up to 900, and milliseconds
 *   from 60,000. A number between 900 and 60,000 means ten minutes
 * - "stop": never. The planned run is cancelled, or all planned runs if the kind is "ALL"
 * - undefined: the regular run starts after the interval that the office has set, a full download now, and others never
 */
async function planRun(
  kind: SyncType = REGULAR_SYNC,
  startOption?: 'now' | typeof SOON | 'stop' | number,
  request?: SyncRequest,
  mode?: UserRequestMode,
): Promise<boolean> {
  if (kind === 'ALL') cancelAllPlannedRuns();
  else cancelPlannedRun(kind);
  if (kind === 'ALL' || startOption === 'stop') return true;
  if (startOption === 'now' || (!startOption && isFullDownload(kind)))
    return startRun(createRun(kind, request, { mode }));
  const delay = Math.min(getTimeUntilStart(kind, startOption) ?? 0, MAX_TIMER_DELAY);
  const start = () => startPlannedRun(kind, request);
  if (delay) plannedRuns.set(kind, { timer: setTimeout(start, delay), startTime: Date.now() + delay, start });
  return true;
}

export { planRun as syncWorker };

/**
 * Call this when the user has opened the app again, because timers stop while a phone sleeps. Runs that would start
 * within the next seconds also start now: they may have been delayed because the network has come back.
 */
export function runDueTimers(): void {
  wakeUpEnd = performance.now() + WAKE_UP_TIME;
  const endOfShortDelay = Date.now() + MIN_SHORT_DELAY + MAX_RANDOM_DELAY;
  for (const { startTime, start } of [...plannedRuns.values()]) if (startTime <= endOfShortDelay) start();
}

/** Plans the regular run again, because the office's settings may have changed. */
export function resetSyncWorkers(): void {
  if (isLoggedIn()) void planRun(REGULAR_SYNC);
}

events.on('codesLoaded', resetSyncWorkers);
events.on('sessionReset', cancelAllPlannedRuns);

let wasConnected = true;

// The short delay is for a network that comes and goes.
network.state.subscribe(({ connected }) => {
  const isBack = connected && !wasConnected;
  wasConnected = connected;
  if (isBack && plannedRuns.has(REGULAR_SYNC)) void planRun(REGULAR_SYNC, SOON);
});
