import { database } from '#database/database';
import { http } from '#device/http';
import { storage } from '#device/storage';
import { getUser, setUser } from '#session/access/userData';
import { plainDates } from '#values/time/dates';
import type { SyncRun } from '../run/run';

/*
 * How far this device has heard from the office. Jobs carry their position in their own row; these are the others.
 * Each is written after the rows it stands for: should the app be stopped in between, they come once more.
 */

const LAST_RUN = 'lastBackgroundSync';

const messageKey = (username: string): string => `messages-${username}`;

const wantsMessages = (jobs: readonly object[]): boolean =>
  jobs.some((entry) => 'Type' in entry && (entry.Type === 'ChatSync' || entry.Type === 'BackgroundSync'));

/** By the office's clock: what it learns in the minutes by which the device's is ahead would never come. */
export const syncTokenAt = (moment?: number): string => plainDates.toToken(http.serverTime(moment));

/** A clock that was ahead for a while would hide all that the office learns until then. */
export const ignoreFutureToken = (token: string): string => (token > syncTokenAt() ? '' : token);

/** From when the user's next messages are wanted; "" asks for all, also when the device has lost them. */
export async function readMessagesToken({ username, db }: SyncRun): Promise<string> {
  const since = ignoreFutureToken(storage.get(messageKey(username)) ?? '');
  const query = "SELECT tableID FROM Chat WHERE mid != '' LIMIT 1";
  return since && (await database.qp({ query, db })).length ? since : '';
}

/** Whether the user's messages have ever come to this device. */
export const hasReceivedMessages = (username: string): boolean => !!storage.get(messageKey(username));

export const lastSyncToken = (): string => storage.get(LAST_RUN) ?? '';

export const lastSyncTokenOf = (username: string): string => getUser(username, true).last ?? '';

/** After a good run: `now` is when it ended, `run.since` when it asked. */
export function saveSyncTokens(run: SyncRun, jobs: readonly object[], now: string): void {
  storage.set(LAST_RUN, now);
  if (wantsMessages(jobs)) storage.set(messageKey(run.username), run.nextSyncToken);
  // Whatever was asked, the office has let him in: that counts for the days on which he can work without it.
  const { username, password } = run.request;
  if (!run.isForDevice) setUser(username && password ? username : run.username, { last: now });
}
