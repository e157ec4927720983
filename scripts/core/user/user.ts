import { storage } from '#device/storage';
import { isDeviceHandedToCustomer } from '#session/access/handOver';
import { getUser, knownUserNames, setUser } from '#session/access/userData';
import { getSetting } from '#session/codes';
import { normalizeUserName } from './credentials';
import { storePassword } from './newPassword';
import { needsSignIn } from './restoreSession';
import { endSession, enqueueSessionChange, storeUserCodes } from './session';
import { type LoginFields, login } from './signIn';
import { externalApi } from './user.external';

/** Returns the first content of the login page: the last login, if that user wanted to be remembered. */
function initLogin(): LoginFields {
  const remember = storage.get('loginRemember') === 'true';
  if (!remember) return { username: '', password: '', vehicle: '', remember };
  const username = storage.get('loginUsername') ?? '';
  const vehicle = getSetting('VehicleLogin').check('Yes') ? (storage.get('loginVehicle') ?? '') : '';
  return { username, password: '', vehicle, remember };
}

/**
 * Returns the encrypted password of the remembered user, who doesn't have to type it. Returns an empty text for all
 * others, and if the phone was left with a customer.
 */
function rememberedPassword(typedName: string): string {
  const username = normalizeUserName(typedName);
  const isRemembered = storage.get('loginRemember') === 'true' && storage.get('loginUsername') === username;
  return isRemembered && !isDeviceHandedToCustomer() ? (getUser(username).password ?? '') : '';
}

/** Signs users in and out, and stores what the device remembers of each of them. */
export const user = {
  login,
  logout: (): Promise<void> => enqueueSessionChange(endSession),
  needsSignIn, // whether the app has to start with the login page
  initLogin, // returns the first content of the login page
  rememberedPassword, // returns the encrypted password of a user who has ticked "Remember"
  storePassword, // stores a new password that the server has accepted
  setUser, // stores what the device remembers of a user
  knownUserNames, // returns the names of all users who have signed in on this device
  storeUserCodes, // stores the user's settings and menus for their next login

  ...externalApi, // functions that the app itself doesn't use
};
