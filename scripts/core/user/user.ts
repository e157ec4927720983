import { cancelRuns } from '#core/sync/engine/queue';
import { getUser, getUserCodes, knownNames, setUser, setUserCodes } from '#core/sync/engine/userData';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { file } from '#records/files/file';
import { isHandedOver } from '#session/access/handOver';
import { isLoggedIn } from '#session/access/login';
import { getSetting } from '#session/codes';
import { blankUser } from '#session/current';
import { userName } from './credentials';
import { takePassword } from './newPassword';
import { catchUp } from './receive';
import { applyUserCodes, endSession, inTurn, keepUserCodes, setSessionUser, settle } from './session';
import { type LoginFields, login } from './signIn';

/** Who signed in today and wants to be remembered goes straight to work. Known before the databases are open; who need not may still have to. */
const mustSignIn = (): boolean =>
  storage.get('loginRemember') !== 'true' || !isLoggedIn(storage.get('loginDate') ?? '');

/**
 * Goes on with the session of the remembered user; without one, ends whatever there is. Nobody's session may live on
 * behind the login page: a notice of new messages would open them to whoever holds the phone.
 */
export async function restoreSession(): Promise<void> {
  const name = storage.get('loginUsername') ?? '';
  const { password } = getUser(name);
  if (mustSignIn() || !sync.hasSynced() || isHandedOver() || !password) return endSession();
  await database.openUser(name);
  await setSessionUser(name, password, storage.get('loginVehicle') ?? '');
  await settle();
  catchUp();
}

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

/** Forgets the last login, and makes somebody the user without his password: the office can't be asked in his name. */
async function save(name: string): Promise<void> {
  for (const key of ['loginUsername', 'loginVehicle', 'loginRemember']) storage.remove(key);
  await inTurn(async () => {
    await applyUserCodes(name);
    await setSessionUser(name, '', '');
    await settle();
  });
}

/** Empties the device but for the company's logos, and signs out. */
async function forceLogoutDelete(): Promise<void> {
  const logos = await file.getLogos();
  // An answer still on its way would fill the device again.
  cancelRuns();
  await database.deleteData(true);
  const rows = logos.map((logo) => ({ ...logo, tableID: undefined }));
  if (rows.length) await database.save('File', rows, { bypass: true });
  await inTurn(endSession);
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

  // Offered by name; the app itself has no caller.
  load: (): Promise<void> => inTurn(restoreSession),
  save,
  forceLogoutDelete,
  blank: blankUser,
  getUser,
  getUserCodes,
  setUserCodes,
};
