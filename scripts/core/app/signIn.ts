import { database, type SaveRow } from '../../database/database';
import { code } from '../../database/records/code';
import { file } from '../../database/records/file';
import { remcost } from '../../database/records/remcost';
import { SqlError } from '../../device/sql/sql';
import { storage } from '../../device/storage';
import { cipher } from '../session/cipher';
import { getSetting } from '../session/codes';
import { current } from '../session/current';
import { startTrackEvent, stopTrackEvent, trackEvent } from '../session/telemetry';
import { translate } from '../session/translation';
import { sync } from '../sync/sync';
import { setUser as remember } from '../sync/userData';
import { dates } from '../values/dates';
import { varcheck } from '../values/varcheck';
import { spinner } from '../view/spinner';
import { checkLogin, isAccepted, userName, type Verdict } from './credentials';
import {
  applyUserCodes,
  endSession,
  findStaff,
  findVehicle,
  inTurn,
  logUserEvent,
  NoStaffError,
  settle,
  setUser,
} from './session';

/** What somebody types in order to come in. */
export interface LoginFields {
  username: string;
  password: string;
  vehicle: string;
  remember: boolean;
}

/** Why somebody can't come in, and the field that it is about; without one, it is about the device or the office. */
export interface LoginProblem {
  field?: 'username' | 'password' | 'vehicle';
  text: string;
}

const INCORRECT = 'The username or password is incorrect.';

/** Where the staff list is here, it tells a wrong name from a wrong password. */
async function refusal(name: string): Promise<LoginProblem> {
  const staff = await code.getUserList();
  if (!staff.length || findStaff(staff, name)) return { field: 'password', text: INCORRECT };
  return { field: 'username', text: `${INCORRECT} ${translate('Your office has nobody called "%1".', name)}` };
}

/** What stands in the way, if anything does. */
export function problemOf(verdict: Verdict, name: string): Promise<LoginProblem> | LoginProblem | undefined {
  if (verdict === 'refused') return refusal(name);
  if (verdict === 'firstLogin') {
    return {
      text: "This is the first login for this user. You must connect to the internet to perform a user's first login.",
    };
  }
  if (verdict !== 'officeDown') return undefined;
  return {
    text: 'Your database is not responding. Please try again in a few minutes. If the problem persists, please contact your system administrator.',
  };
}

/** A vehicle counts where the office asks for one; it may be left out unless the office checks it. */
async function checkVehicle(number: string): Promise<LoginProblem | undefined> {
  const isNeeded = getSetting('VehicleLogin').check('Yes') && getSetting('Validate Vehicle on Login').check('Yes');
  if (!number) return isNeeded ? { field: 'vehicle', text: 'No vehicle selected.' } : undefined;
  return (await findVehicle(number)) ? undefined : { field: 'vehicle', text: 'Selected Vehicle is invalid.' };
}

/** The logos came with the codes, when there was no database yet to keep them in. */
async function addLogos(): Promise<void> {
  const found = varcheck.isJSON(storage.get('tavuLogoList'));
  const logos: SaveRow<'File'>[] = Array.isArray(found) ? (found as object[]) : [];
  if (!logos.length || (await file.getDetails({ filenamestart: 'logo' })).length) return;
  const rows = logos.map((logo) => ({ ...logo, tableID: undefined }));
  await database.save('File', rows, { bypass: true });
}

interface Accepted extends LoginFields {
  /** Whether the office can be asked for more. */
  isOnline: boolean;
}

function keepLogin({ username, vehicle, remember: isRemembered }: Accepted, password: string): void {
  remember(username, { password });
  storage.set('loginUsername', username);
  storage.set('loginRemember', String(isRemembered));
  storage.set('loginVehicle', vehicle);
  current.loginDate = dates.toLong();
  storage.set('loginDate', current.loginDate);
}

/** Nothing of a user is touched before the office, or the device in its place, has accepted him. */
async function startSession(login: Accepted): Promise<void> {
  const { username, vehicle, isOnline } = login;
  if (current.sync.username && current.sync.username !== username) await endSession();
  await database.openUser(username);
  if (username !== storage.get('loginUsername')) await applyUserCodes(username);
  const password = cipher.enc(login.password);
  await setUser(username, password, vehicle);
  // The office's answer stamps the user's record, without which the device would forget the password again.
  if (isOnline) await sync.get(sync.wrapper({ loginSync: true, username, password, silent: true }));
  keepLogin(login, password);
  await settle();
  spinner.lockOrientation();
  await logUserEvent('User Logged In');
  await addLogos();
  await remcost.tasks();
}

function startProblem(error: unknown): LoginProblem {
  database.err('Login')(error);
  if (error instanceof NoStaffError) {
    return {
      text: 'The list of your office’s staff is not on this device yet. Please refresh the codes, then login again.',
    };
  }
  if (error instanceof SqlError && error.cause === 'full') {
    return { text: 'This device is full. Please delete photos or apps that you do not need, then login again.' };
  }
  return { text: 'Your data on this device could not be opened. Please close the app, open it again and login.' };
}

/** Signs in and opens the user's own data; answers what is in the way, if anything. */
export async function login(fields: LoginFields): Promise<LoginProblem | undefined> {
  const username = userName(fields.username);
  if (!username) return { field: 'username', text: INCORRECT };
  const vehicle = getSetting('VehicleLogin').check('Yes') ? fields.vehicle.trim() : '';
  const missing = await checkVehicle(vehicle);
  if (missing) return missing;
  current.loaded = {};
  trackEvent({ event: '_login', user: username });
  const timestamp_UTC = startTrackEvent('Tavu-Login');
  const verdict = await checkLogin(username, fields.password);
  trackEvent({ event: '_loginSync', result: verdict, user: username });
  if (!isAccepted(verdict)) return problemOf(verdict, username);
  try {
    await inTurn(() => startSession({ ...fields, username, vehicle, isOnline: verdict === 'welcome' }));
    stopTrackEvent('Tavu-Login', { user: username, timestamp_UTC });
    return undefined;
  } catch (error) {
    await inTurn(endSession);
    return startProblem(error);
  }
}
