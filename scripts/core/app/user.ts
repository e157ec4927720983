import { database } from '../../database/database';
import { file } from '../../database/records/file';
import { network } from '../../device/network';
import { storage } from '../../device/storage';
import { cipher } from '../session/cipher';
import { getBufferList, getSetting } from '../session/codes';
import { blankUser, current } from '../session/current';
import { isLoggedIn } from '../session/login';
import { syncWorker } from '../sync/timers';
import { getUser, getUserCodes, setUserCodes, setUser as setUserData } from '../sync/userData';
import { endSession, inTurn, settle, setUser } from './session';
import { type LoginFields, login } from './signIn';

/** Brings in what the office has learnt since; without a network there is nobody to ask. */
function catchUp(): void {
  if (network.state.value.connected) void syncWorker('BackgroundSync', 'now');
}

/** Goes on with the session of a user who signed in today; without one, ends whatever there is. */
export async function restoreSession(): Promise<void> {
  const name = storage.get('loginUsername') ?? '';
  const { password } = getUser(name);
  if (!isLoggedIn() || !password) return endSession();
  await database.openUser(name);
  await setUser(name, password, storage.get('loginVehicle') ?? '');
  await settle();
  catchUp();
}

/** What the login page offers: the last login, if its user wanted it remembered. */
function initLogin(): LoginFields {
  const remember = storage.get('loginRemember') === 'true';
  if (!remember) return { username: '', password: '', vehicle: '', remember };
  const username = storage.get('loginUsername') ?? '';
  const vehicle = getSetting('VehicleLogin').check('Yes') ? (storage.get('loginVehicle') ?? '') : '';
  return { username, password: cipher.dec(getUser(username).password ?? ''), vehicle, remember };
}

async function save(name: string): Promise<void> {
  for (const key of ['loginUsername', 'loginVehicle', 'loginRemember']) storage.remove(key);
  if (name) await inTurn(() => setUser(name, '', '').then(settle));
}

/** Empties the device but for the company's logos, and signs out. */
async function forceLogoutDelete(): Promise<void> {
  const logos = await file.getLogos();
  await database.deleteData(true);
  const rows = logos.map((logo) => ({ ...logo, tableID: undefined }));
  if (rows.length) await database.save('File', rows, { bypass: true });
  await inTurn(endSession);
}

/** Keeps the settings and menus as the user now has them, for his next login. */
function keepUserCodes(): void {
  setUserCodes(current.sync.username, [...getBufferList('Menu'), ...getBufferList('Setting')]);
}

/** Who works on this device, and what it remembers of each user. */
export const user = {
  login,
  load: (): Promise<void> => inTurn(restoreSession),
  logout: (): Promise<void> => inTurn(endSession),
  initLogin,
  save,
  forceLogoutDelete,
  blank: blankUser,
  getUser,
  setUser: setUserData,
  getUserCodes,
  setUserCodes,
  keepUserCodes,
};
