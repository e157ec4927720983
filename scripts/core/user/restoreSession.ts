import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { isDeviceHandedToCustomer } from '#session/access/handOver';
import { isLoggedIn } from '#session/access/login';
import { getUser } from '#session/access/userData';
import { restoreNewItemValues } from '#session/newItemValues';
import { receiveJobsInBackground } from './receive';
import { endSession, refreshStyleAndJobCount, setSessionUser } from './session';

/** This can be called before the databases are open. `restoreSession` may still find another reason to sign in. */
export function needsSignIn(): boolean {
  const isRemembered = storage.get('loginRemember') === 'true';
  return !isRemembered || !isLoggedIn(storage.get('loginDate') ?? '');
}

/**
 * If the user has to sign in again, the old session is ended. Otherwise, notices of new messages would appear on the
 * login page, and anybody could open them.
 */
export async function restoreSession(): Promise<void> {
  const username = storage.get('loginUsername') ?? '';
  const { password } = getUser(username);
  const canContinue = !needsSignIn() && sync.hasReceivedCodes() && !isDeviceHandedToCustomer();
  if (!canContinue || !password) return endSession();
  await database.openUser(username);
  await setSessionUser(username, password, storage.get('loginVehicle') ?? '');
  restoreNewItemValues();
  await refreshStyleAndJobCount();
  receiveJobsInBackground();
}
