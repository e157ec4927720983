import { database } from '#database/database';
import { http } from '#device/http';
import { storage } from '#device/storage';
import { getUser, setUser } from '#session/access/userData';
import { plainDates } from '#values/time/dates';
import type { SyncRun } from '../run/run';

/*
 * A sync token is the time from which the next request asks for updates, such as "261226080000000". Each job has a
 * token in its own row. This file stores the tokens for messages and for the device. A token is stored after the rows
 * that came with it. If the app ends in between, the server sends these rows once more.
 */

const DEVICE_TOKEN = 'lastBackgroundSync';

const messageTokenKey = (username: string): string => `messages-${username}`;

const hasRequestedMessages = (requestedOperations: readonly object[]): boolean =>
  requestedOperations.some(
    (operation) => 'Type' in operation && (operation.Type === 'ChatSync' || operation.Type === 'BackgroundSync'),
  );

/**
 * The token uses the server's clock. If the device's clock is 5 minutes ahead, the updates of these 5 minutes would
 * otherwise never be requested.
 */
export const syncTokenAt = (moment?: number): string => plainDates.toToken(http.serverTime(moment));

/**
 * A token in the future was stored while a clock was wrong. With such a token, no updates would arrive until that time.
 * So it is replaced by an empty text, which requests all updates.
 */
export const ignoreFutureToken = (token: string): string => (token > syncTokenAt() ? '' : token);

/** Returns an empty text if the device has no messages and needs all of them. */
export async function readMessagesToken({ username, db }: SyncRun): Promise<string> {
  const token = ignoreFutureToken(storage.get(messageTokenKey(username)) ?? '');
  const query = "SELECT tableID FROM Chat WHERE mid != '' LIMIT 1";
  return token && (await database.qp({ query, db })).length ? token : '';
}

export const hasReceivedMessages = (username: string): boolean => !!storage.get(messageTokenKey(username));

/** When the last successful run of any user has ended. */
export const lastSyncToken = (): string => storage.get(DEVICE_TOKEN) ?? '';

export const lastSyncTokenOf = (username: string): string => getUser(username, true).last ?? '';

/** Call this after a successful run. `endToken` is the time at which it has ended. */
export function saveSyncTokens(run: SyncRun, requestedOperations: readonly object[], endToken: string): void {
  storage.set(DEVICE_TOKEN, endToken);
  if (hasRequestedMessages(requestedOperations)) storage.set(messageTokenKey(run.username), run.nextSyncToken);
  // A successful request shows that the server still accepts the user. For some days, they can then work offline.
  const { username, password } = run.request;
  if (!run.isForAllUsers) setUser(username && password ? username : run.username, { last: endToken });
}
