import { storage } from '#device/storage';
import { isLeftWithCustomer } from '#session/access/handOver';
import { getUser, knownUserNames, setUser } from '#session/access/userData';
import { getSetting } from '#session/codes';
import { normalizeUserName } from './credentials';
import { storePassword } from './newPassword';
import { needsSignIn } from './restoreSession';
import { endSession, enqueueSessionChange, storeUserCodes } from './session';
import { type LoginFields, login } from './signIn';
import { externalApi } from './user.external';

/** What the login page offers: the last login, if its user wanted it remembered. */
function initLogin(): LoginFields {
  const remember = storage.get('loginRemember') === 'true';
  if (!remember) return { username: '', password: '', vehicle: '', remember };
  const username = storage.get('loginUsername') ?? '';
  const vehicle = getSetting('VehicleLogin').check('Yes') ? (storage.get('loginVehicle') ?? '') : '';
  return { username, password: '', vehicle, remember };
}

/** Enciphered, what the remembered user need not type; "" for everybody else, a customer included. */
function rememberedPassword(name: string): string {
  const isHis = storage.get('loginRemember') === 'true' && storage.get('loginUsername') === normalizeUserName(name);
  return isHis && !isLeftWithCustomer() ? (getUser(normalizeUserName(name)).password ?? '') : '';
}

/** Who works on this device, and what it remembers of each user. */
export const user = {
  login,
  logout: (): Promise<void> => enqueueSessionChange(endSession),
  needsSignIn,
  initLogin,
  rememberedPassword,
  storePassword,
  setUser,
  knownNames: knownUserNames,
  storeUserCodes,

  ...externalApi,
};
