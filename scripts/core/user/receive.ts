import { syncWorker } from '#core/sync/requests/timers';
import { getNearDays } from '#core/sync/sending/runEntries';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { network } from '#device/network';
import { withTimeout } from '#device/timing';
import { code } from '#records/codes/code';
import { getUser, getUserCodes, setUser } from '#session/access/userData';
import { current } from '#session/current';
import { events } from '#session/events';
import { findStaff, refreshStyleAndJobCount, storeUserCodes } from './session';

/*
 * What the office has for somebody who signs in. It may come later than he is ready to wait: then it comes while he works.
 */

/** Who has worked on this device before has all he needs; a new user has nothing yet. */
const PATIENCE = { known: 5000, newSettings: 15_000, newJobs: 120_000 };

const inGoodTime = (work: Promise<boolean>, time: number): Promise<boolean> => withTimeout(time, work, false);

/** The office may have let in somebody whom the device's list of staff does not name yet. */
async function meetUser(username: string): Promise<void> {
  if (current.user.ccode) return;
  for (const codetype of ['Payemp', 'Labour'])
    await sync.sendRequest({ type: 'GetCode', codetype, codecode: '', codefilter: true, pageIndex: 0, silent: true });
  const known = findStaff(await code.getUserList(), username);
  if (known && current.sync.username === username) current.user = known;
}

async function takeSettings(username: string, password: string): Promise<boolean> {
  await meetUser(username);
  const { outcome } = await sync.sendRequest({ loginSync: true, username, password, silent: true });
  if (outcome !== 'done' || current.sync.username !== username) return false;
  storeUserCodes();
  await refreshStyleAndJobCount();
  return true;
}

/** Receives the user's own settings and menus, and draws the app with them. Answers whether that was done in good time. */
export const receiveSettings = (username: string, password: string): Promise<boolean> =>
  inGoodTime(takeSettings(username, password), getUserCodes(username).length ? PATIENCE.known : PATIENCE.newSettings);

/** Whether the user has begun without the work of these days: it comes as soon as the office answers. */
let isBehind = false;

/** A user works with what he has, whatever became of the rest. */
function whatIsMissing(): string {
  if (!current.jobCount)
    return 'Your jobs have not arrived yet. Sync receives them as soon as the office can be reached.';
  return isOffline()
    ? 'No internet connection. You can work with the jobs on this device.'
    : 'Your jobs could not be updated yet. You can work with those on this device.';
}

/** A phone may be started many times in a row. */
const FRESH = 15 * 60_000;

const isFresh = (username: string): boolean =>
  !!current.jobCount && Math.abs(Date.now() - (getUser(username).daysCame ?? 0)) < FRESH;

const noteDays = (username: string): void => setUser(username, { daysCame: Date.now() });

async function askForJobs(): Promise<boolean> {
  const { username } = current.sync;
  const [start, end] = getNearDays();
  const { outcome } = await sync.sendRequest({ start, end, silent: true }, 'alone');
  isBehind = outcome !== 'done';
  if (isBehind) return false;
  noteDays(username);
  return true;
}

/** Receives the user's jobs of these days. Where that takes too long, he reads that he begins without them. */
export async function receiveJobs(): Promise<void> {
  isBehind = isOffline();
  const run = !isBehind && askForJobs();
  // From now on the engine looks for messages by itself, as often as the office wants.
  if (run) void syncWorker('ChatSync', 'now');
  const isHere = run && (await inGoodTime(run, current.jobCount ? PATIENCE.known : PATIENCE.newJobs));
  if (!isHere) message.popup(whatIsMissing(), 'long');
}

/**
 * Brings in what the office has learnt since, and the user's settings if they never came; nobody waits for it. He has
 * opened the app: his work comes whatever the office lets devices do by themselves, and what he has not sent follows.
 */
export function receiveInBackground(): void {
  isBehind = isOffline();
  if (isBehind) return;
  const { username, password } = current.sync;
  if (!getUserCodes(username).length || !current.user.ccode) void receiveSettings(username, password);
  if (!isFresh(username)) {
    const run = syncWorker('BackgroundSync', 'now', {}, 'alone');
    void run.then((isDone) => isDone && noteDays(username));
  }
  void syncWorker('ChatSync', 'now');
}

network.state.subscribe(() => {
  if (isBehind) receiveInBackground();
});
events.on('syncEnded', ({ kind, result }) => {
  if (isBehind && result && kind === 'ChatSync') receiveInBackground();
});
events.on('sessionReset', () => {
  isBehind = false;
});
