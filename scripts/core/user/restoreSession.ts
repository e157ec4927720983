import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { isLeftWithCustomer } from '#session/access/handOver';
import { isLoggedIn } from '#session/access/login';
import { getUser } from '#session/access/userData';
import { receiveInBackground } from './receive';
import { endSession, refreshStyleAndJobCount, setSessionUser } from './session';

/** Who signed in today and wants to be remembered goes straight to work. Known before the databases are open; who need not may still have to. */
export const needsSignIn = (): boolean =>
  storage.get('loginRemember') !== 'true' || !isLoggedIn(storage.get('loginDate') ?? '');

/**
 * Goes on with the session of the remembered user; without one, ends whatever there is. Nobody's session may live on
 * behind the login page: a notice of new messages would open them to whoever holds the phone.
 */
export async function restoreSession(): Promise<void> {
  const name = storage.get('loginUsername') ?? '';
  const { password } = getUser(name);
  if (needsSignIn() || !sync.hasReceivedCodes() || isLeftWithCustomer() || !password) return endSession();
  await database.openUser(name);
  await setSessionUser(name, password, storage.get('loginVehicle') ?? '');
  await refreshStyleAndJobCount();
  receiveInBackground();
}
