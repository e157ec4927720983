import { storage } from '#device/storage';
import { isHandedOver } from '#session/access/handOver';
import { getUser, knownNames, setUser } from '#session/access/userData';
import { getSetting } from '#session/codes';
import { userName } from './credentials';
import { takePassword } from './newPassword';
import { mustSignIn } from './restoreSession';
import { endSession, inTurn, keepUserCodes } from './session';
import { type LoginFields, login } from './signIn';
import { offered } from './user.offered';

/** What the login page offers: the last login, if its user wanted it remembered. */
function initLogin(): LoginFields {
  const remember = storage.get('loginRemember') === 'true';
  if (!remember) return { username: '', password: '', vehicle: '', remember };
  const username = storage.get('loginUsername') ?? '';
  const vehicle = getSetting('VehicleLogin').check('Yes') ? (storage.get('loginVehicle') ?? '') : '';
  return { username, password: '', vehicle, remember };
}

/** Enciphered, what the remembered user need not type; "" for everybody else, a customer included. */
function keptPassword(name: string): string {
  const isHis = storage.get('loginRemember') === 'true' && storage.get('loginUsername') === userName(name);
  return isHis && !isHandedOver() ? (getUser(userName(name)).password ?? '') : '';
}

/** Who works on this device, and what it remembers of each user. */
export const user = {
  login,
  logout: (): Promise<void> => inTurn(endSession),
  mustSignIn,
  initLogin,
  keptPassword,
  takePassword,
  setUser,
  knownNames,
  keepUserCodes,

  ...offered,
};
