import { DEVICE_FULL_TEXT, isDeviceFull } from '#core/view/dialogs/attempt';
import { database, type SaveRow } from '#database/database';
import { storage } from '#device/storage';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import { cipher } from '#session/access/cipher';
import { loginDay } from '#session/access/login';
import { setUser } from '#session/access/userData';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { INVENTORY_MODE_KEY } from '#session/storageKeys';
import { startTrackEvent, stopTrackEvent, trackEvent } from '#session/telemetry';
import { plainDates } from '#values/time/dates';
import { varcheck } from '#values/varcheck';
import { isAccepted, normalizeUserName } from './credentials';
import { identifyUser } from './identify';
import { describeDeviceProblem, findLoginProblem, type LoginProblem, WRONG_LOGIN_TEXT } from './problems';
import { receiveSettings } from './receive';
import {
  applyUserCodes,
  endSession,
  enqueueSessionChange,
  findVehicle,
  logUserEvent,
  refreshStyleAndJobCount,
  setSessionUser,
} from './session';

/** What somebody types in order to come in. */
export interface LoginFields {
  username: string;
  password: string;
  vehicle: string;
  remember: boolean;
}

const isOn = (setting: string): boolean => getSetting(setting).check('Yes');

async function checkVehicle(number: string, isNeeded: boolean): Promise<LoginProblem | undefined> {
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

/** The day comes last: an app that is stopped in between opens with the login page, not with half a session. */
function keepLogin({ username, vehicle, remember, isOnline }: Accepted, password: string): void {
  setUser(username, { password, ...(isOnline && { last: plainDates.toToken() }) });
  storage.set('loginUsername', username);
  storage.set('loginRemember', String(remember));
  storage.set('loginVehicle', vehicle);
  // The inventory opens as the office has set it, not as he has left it.
  storage.remove(INVENTORY_MODE_KEY);
  current.loginDate = loginDay();
  storage.set('loginDate', current.loginDate);
}

/** Who has his data on a full device must come to them, to send them and to tidy up: for that, the rest can wait. */
async function ifThereIsRoom(work: () => Promise<unknown>): Promise<void> {
  try {
    await work();
  } catch (error) {
    if (!isDeviceFull(error)) throw error;
    database.err('Login')(error);
    events.emit('notice', { title: 'Device Full', text: DEVICE_FULL_TEXT });
  }
}

/** Nothing of a user is touched before the office, or the device in its place, has accepted him. */
async function startSession(login: Accepted): Promise<void> {
  const { username, vehicle, isOnline } = login;
  if (current.sync.username && current.sync.username !== username) await endSession();
  await database.openUser(username);
  await ifThereIsRoom(() => applyUserCodes(username));
  const password = cipher.enc(login.password);
  await setSessionUser(username, password, vehicle);
  keepLogin(login, password);
  const hasSettings = isOnline && (await receiveSettings(username, password));
  if (!hasSettings) await refreshStyleAndJobCount();
  await logUserEvent('User Logged In');
  await ifThereIsRoom(addLogos);
  await ifThereIsRoom(() => remcost.tasks());
  // Until then, an app that is started anew would still remember who no longer wants that.
  if (!login.remember) await storage.flush();
}

/** Answers what keeps an accepted user out: a full device, say. */
async function enter(login: Accepted): Promise<LoginProblem | undefined> {
  try {
    await enqueueSessionChange(() => startSession(login));
    return undefined;
  } catch (error) {
    database.err('Login')(error);
    await enqueueSessionChange(endSession);
    return describeDeviceProblem(error);
  }
}

const commentOn = (user: string): string =>
  storage.get('loginUsername') === user
    ? 'Previous user is logging in'
    : "An existing user who wasn't the previous user is logging in";

/**
 * Signs in and opens the user's own data; answers what is in the way, if anything. A vehicle counts where the office
 * asks for one; it may be left out unless the office checks it.
 */
export async function login(fields: LoginFields): Promise<LoginProblem | undefined> {
  const typed = normalizeUserName(fields.username);
  if (!typed) return { field: 'username', text: WRONG_LOGIN_TEXT };
  const [showVehicle, validateVehicle] = [isOn('VehicleLogin'), isOn('Validate Vehicle on Login')];
  const vehicle = showVehicle ? fields.vehicle.trim() : '';
  const missing = await checkVehicle(vehicle, showVehicle && validateVehicle);
  if (missing) return missing;
  trackEvent({ event: '_login', showVehicle, validateVehicle, user: typed });
  const timestamp_UTC = startTrackEvent('Tavu-Login');
  const { name: user, verdict } = await identifyUser(typed, fields.password);
  trackEvent({ event: '_loginSync', result: verdict, comments: commentOn(user), user });
  if (!isAccepted(verdict)) return findLoginProblem(verdict);
  const problem = await enter({ ...fields, username: user, vehicle, isOnline: verdict === 'welcome' });
  if (!problem) stopTrackEvent('Tavu-Login', { user, timestamp_UTC });
  return problem;
}
