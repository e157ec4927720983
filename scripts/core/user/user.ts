/*
 * Bundles what the app needs for signing in, signing out and user data into one object. Its own
 * two functions prepare the login page: initLogin fills in the remembered name and leaves the
 * password empty, and rememberedPassword looks the password up once a name is there.
 */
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

/** Returns the first content of the login page. */
function initLogin(): LoginFields {
  const remember = storage.get('loginRemember') === 'true';
  if (!remember) return { username: '', password: '', vehicle: '', remember };
  const username = storage.get('loginUsername') ?? '';
  const vehicle = getSetting('VehicleLogin').check('Yes') ? (storage.get('loginVehicle') ?? '') : '';
  return { username, password: '', vehicle, remember };
}

/** Returns the encrypted password, or an empty text if the user has to type it. */
function rememberedPassword(typedName: string): string {
  const username = normalizeUserName(typedName);
  // The typed name is normalised first, so a match needs loginUsername to be stored in that same
  // form.
  const isRemembered = storage.get('loginRemember') === 'true' && storage.get('loginUsername') === username;
  return isRemembered && !isDeviceHandedToCustomer() ? (getUser(username).password ?? '') : '';
}

export const user = {
  login,
  // Goes through the queue of session changes, so callers shouldn't run endSession directly.
  logout: (): Promise<void> => enqueueSessionChange(endSession),
  needsSignIn,
  initLogin,
  rememberedPassword,
  storePassword,
  setUser,
  knownUserNames,
  storeUserCodes,

  ...externalApi, // functions that the app itself doesn't use
};
