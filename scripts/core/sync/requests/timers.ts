import { isOffline } from '#core/view/dialogs/networkCheck';
import { network } from '#device/network';
import { isLoggedIn } from '#session/access/login';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { varcheck } from '#values/varcheck';
import { enqueue, isQueued } from '../engine/queue';
import { isFullDownload, type SyncType } from '../run/kinds';
import { createRun, type SyncMode, type SyncRun } from '../run/run';
import type { SyncResult } from '../run/syncResult';
import type { SyncRequest } from '../wire/request';
import { resumeUpload } from './uploadFiles';

interface Planned {
  timer: ReturnType<typeof setTimeout>;
  /** When it is due by the clock. */
  due: number;
  begin(): void;
}

const timers = new Map<SyncType, Planned>();

const MINUTE = 60_000;
const TEN_MINUTES = 10 * MINUTE;
/** A timer with a longer time would go off at once. */
export const MAX_TIMER_DELAY = 2 ** 31 - 1;

/** Small numbers are minutes, larger ones seconds, the largest milliseconds. */
function inMilliseconds(time: number): number {
  if (!(time > 0)) return TEN_MINUTES;
  if (time <= 60) return time * MINUTE;
  if (time <= 900) return time * 1000;
  return time < MINUTE ? TEN_MINUTES : time;
}

/** How often the office wants messages to be looked for, and changes to go; its setting is in minutes. Without a figure, never. */
function checkInterval(): number | undefined {
  const { value } = getSetting('MessageCheckInterval');
  if (!varcheck.isNum(value)) return undefined;
  return Number(value) > 0 ? Math.trunc(Number(value)) * MINUTE || TEN_MINUTES : TEN_MINUTES;
}

/** Phones that get the network back together don't all send at the same moment. */
const SPREAD = 15_000;
const SHORTEST_DELAY = 10_000;

/** Many a device is looked at for some seconds only, and its network comes a moment after the screen. */
const LOOK = 5000;
/** By the time since the start: the clock may be set in that very moment. */
let lookEnds = 0;
const isJustTakenOut = (): boolean => performance.now() < lookEnds;

/** Nothing when the kind does not run by itself. */
function delayOf(kind: SyncType, time?: 'delay' | number): number | undefined {
  const isPeriodic = kind === 'ChatSync' || kind === 'BackgroundSync';
  if (isPeriodic && getSetting('BackgroundSyncMode').check('disabled')) return undefined;
  if (time === 'delay' && (isFullDownload(kind) || isJustTakenOut())) return 2000;
  if (time === 'delay') return SHORTEST_DELAY + Math.floor(Math.random() * SPREAD);
  if (time) return inMilliseconds(time);
  return kind === 'ChatSync' ? checkInterval() : undefined;
}

function stop(kind: SyncType): void {
  clearTimeout(timers.get(kind)?.timer);
  timers.delete(kind);
}

function stopAll(): void {
  for (const kind of [...timers.keys()]) stop(kind);
}

/** What follows from a colleague's changes need not wait for the next regular check: his phone may go on in the same. */
function repeat(kind: SyncType, { outcome, needsAnotherRequest, isOfficeUnreachable }: Partial<SyncResult> = {}): void {
  if (!current.sync.username) return;
  const goesOn = (outcome === 'done' && needsAnotherRequest) || (isOfficeUnreachable && isJustTakenOut());
  if (goesOn && delayOf('ChatSync')) void syncWorker('ChatSync', 'delay');
  else if (kind === 'ChatSync' && !timers.has(kind)) void syncWorker(kind);
}

async function perform(run: SyncRun): Promise<boolean> {
  const answer = await enqueue(run);
  const result = answer.outcome === 'done';
  if (result && !isFullDownload(run.kind)) void resumeUpload();
  repeat(run.kind, answer);
  return result;
}

/** Without a network there is nobody to ask; a check that still waits for its turn needs no second one. */
function onTimer(kind: SyncType, request?: SyncRequest): void {
  stop(kind);
  if (!current.sync.username || isOffline() || isQueued(kind)) repeat(kind);
  else void perform(createRun(kind, request));
}

/**
 * Plans a run of a kind, in place of the one planned before. With "now", and for kinds that end in "_ALL", it
 * begins as soon as no other is under way, and its result is answered. Without a time, the settings say when.
 */
export async function syncWorker(
  kind: SyncType = 'ChatSync',
  time?: 'now' | 'delay' | 'stop' | number,
  request?: SyncRequest,
  mode?: SyncMode,
): Promise<boolean> {
  if (kind === 'ALL') stopAll();
  else stop(kind);
  if (kind === 'ALL' || time === 'stop') return true;
  if (time === 'now' || (!time && isFullDownload(kind))) return perform(createRun(kind, request, { mode }));
  const delay = Math.min(delayOf(kind, time) ?? 0, MAX_TIMER_DELAY);
  const begin = () => onTimer(kind, request);
  if (delay) timers.set(kind, { timer: setTimeout(begin, delay), due: Date.now() + delay, begin });
  return true;
}

/**
 * In a pocket the timers stand still: whoever takes the app out again need not wait for what was due meanwhile, nor for
 * what a network that came before the screen has just put off.
 */
export function runDueTimers(): void {
  lookEnds = performance.now() + LOOK;
  const soon = Date.now() + SHORTEST_DELAY + SPREAD;
  for (const { due, begin } of [...timers.values()]) if (due <= soon) begin();
}

/** Starts the regular check for messages anew, as the settings now say. What waits for its turn is not touched. */
export function resetSyncWorkers(): void {
  if (isLoggedIn()) void syncWorker('ChatSync');
}

events.on('codesLoaded', resetSyncWorkers);
events.on('sessionReset', stopAll);

let wasConnected = true;

/** What was done without a network need not wait for the next regular check; one that flickers is given some seconds. */
network.state.subscribe(({ connected }) => {
  const isBack = connected && !wasConnected;
  wasConnected = connected;
  if (isBack && timers.has('ChatSync')) void syncWorker('ChatSync', 'delay');
});
