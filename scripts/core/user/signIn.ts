import { DEVICE_FULL_TEXT, isDeviceFull } from '#core/view/dialogs/attempt';
import { database, type SaveRow } from '#database/database';
import { storage } from '#device/storage';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import { cipher } from '#session/access/cipher';
import { currentWorkingDay } from '#session/access/login';
import { setUser } from '#session/access/userData';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { INVENTORY_MODE_KEY } from '#session/storageKeys';
import { startTrackEvent, stopTrackEvent, trackEvent } from '#session/telemetry';
import { plainDates } from '#values/time/dates';
import { varcheck } from '#values/varcheck';
import { isLoginAccepted, normalizeUserName } from './credentials';
import { identifyUser } from './identify';
import { describeDeviceProblem, findLoginProblem, type LoginProblem, WRONG_LOGIN_TEXT } from './problems';
import { receiveUserSettings } from './receive';
import {
  applyUserSettings,
  endSession,
  enqueueSessionChange,
  findVehicle,
  logUserEvent,
  refreshStyleAndJobCount,
  setSessionUser,
} from './session';

/** What a user enters on the login page. */
export interface LoginFields {
  username: string;
  password: string;
  vehicle: string;
  remember: boolean;
}

const isSettingYes = (setting: string): boolean => getSetting(setting).check('Yes');

/** Returns a problem if the entered vehicle doesn't exist, or if none was entered although the office requires one. */
async function checkVehicle(number: string, isRequired: boolean): Promise<LoginProblem | undefined> {
  if (!number) return isRequired ? { field: 'vehicle', text: 'No vehicle selected.' } : undefined;
  return (await findVehicle(number)) ? undefined : { field: 'vehicle', text: 'Selected Vehicle is invalid.' };
}

/**
 * Copies the company's logos into the database of a new user. They were downloaded with the reference data, when the
 * user had no database yet, and stored outside of it.
 */
async function addLogos(): Promise<void> {
  // `isJSON` returns the parsed list, or false if there is none.
  const storedLogos = varcheck.isJSON(storage.get('tavuLogoList'));
  const logos: SaveRow<'File'>[] = Array.isArray(storedLogos) ? (storedLogos as object[]) : [];
  if (!logos.length || (await file.getDetails({ filenamestart: 'logo' })).length) return;
  const newRows = logos.map((logo) => ({ ...logo, tableID: undefined }));
  // With `bypass`, the logos aren't written into the change log, so they aren't sent.
  await database.save('File', newRows, { bypass: true });
}

/** A login whose password was accepted, either by the server or by the device. */
interface AcceptedLogin extends LoginFields {
  /** The server has replied, so more data can be requested from it. */
  isOnline: boolean;
}

/**
 * Stores who has signed in, so that the session can be restored after a restart of the app. The date is stored last. If
 * the app ends before that, it starts with the login page and not with an incomplete session.
 */
function storeLogin({ username, vehicle, remember, isOnline }: AcceptedLogin, encryptedPassword: string): void {
  // `last` is the time of the last contact with the server. Without a new contact, the password expires after some
  // days.
  setUser(username, { password: encryptedPassword, ...(isOnline && { last: plainDates.toToken() }) });
  storage.set('loginUsername', username);
  storage.set('loginRemember', String(remember));
  storage.set('loginVehicle', vehicle);
  // After a login, the inventory opens in the office's default mode again.
  storage.remove(INVENTORY_MODE_KEY);
  current.loginDate = currentWorkingDay();
  storage.set('loginDate', current.loginDate);
}

/**
 * Runs a step of the login that isn't essential. If the step fails because the device is full, the user reads a notice
 * and the login continues. If the login stopped here, they could neither send their changes nor delete old data.
 */
async function runOptionalStep(step: () => Promise<unknown>): Promise<void> {
  try {
    await step();
  } catch (error) {
    if (!isDeviceFull(error)) throw error;
    database.err('Login')(error);
    events.emit('notice', { title: 'Device Full', text: DEVICE_FULL_TEXT });
  }
}

/**
 * Opens the user's data and starts their session. Call this only after their password was accepted. If another user is
 * still signed in, that user is signed out first.
 */
async function startSession(login: AcceptedLogin): Promise<void> {
  const { username, vehicle, isOnline } = login;
  if (current.sync.username && current.sync.username !== username) await endSession();
  await database.openUser(username);
  await runOptionalStep(() => applyUserSettings(username));
  const encryptedPassword = cipher.enc(login.password);
  await setSessionUser(username, encryptedPassword, vehicle);
  storeLogin(login, encryptedPassword);
  const hasNewSettings = isOnline && (await receiveUserSettings(username, encryptedPassword));
  if (!hasNewSettings) await refreshStyleAndJobCount();
  await logUserEvent('User Logged In');
  await runOptionalStep(addLogos);
  await runOptionalStep(() => remcost.tasks()); // creates the user's tasks of the day
  // If the user doesn't want to be remembered, wait until the device has stored that. The app may restart at any time.
  if (!login.remember) await storage.flush();
}

/**
 * Starts the session of a user whose password was accepted. If that fails because of an error on the device, signs them
 * out again and returns the problem for the login page.
 */
async function startSessionOrDescribeProblem(login: AcceptedLogin): Promise<LoginProblem | undefined> {
  try {
    await enqueueSessionChange(() => startSession(login));
    return undefined;
  } catch (error) {
    database.err('Login')(error);
    await enqueueSessionChange(endSession);
    return describeDeviceProblem(error);
  }
}

function describeUserForLog(username: string): string {
  return storage.get('loginUsername') === username
    ? 'Previous user is logging in'
    : "An existing user who wasn't the previous user is logging in";
}

/**
 * Signs a user in and opens their data. Returns the problem that the login page shows, or undefined after a success.
 * The office's settings say whether users may enter a vehicle and whether they must.
 */
export async function login(fields: LoginFields): Promise<LoginProblem | undefined> {
  const typedName = normalizeUserName(fields.username);
  if (!typedName) return { field: 'username', text: WRONG_LOGIN_TEXT };
  const showVehicle = isSettingYes('VehicleLogin');
  const validateVehicle = isSettingYes('Validate Vehicle on Login'); // a vehicle is required
  const vehicle = showVehicle ? fields.vehicle.trim() : '';
  const vehicleProblem = await checkVehicle(vehicle, showVehicle && validateVehicle);
  if (vehicleProblem) return vehicleProblem;
  trackEvent({ event: '_login', showVehicle, validateVehicle, user: typedName });
  const timestamp_UTC = startTrackEvent('Tavu-Login');
  const { name: username, verdict } = await identifyUser(typedName, fields.password);
  trackEvent({ event: '_loginSync', result: verdict, comments: describeUserForLog(username), user: username });
  if (!isLoginAccepted(verdict)) return findLoginProblem(verdict);
  const isOnline = verdict === 'welcome'; // the server has replied
  const sessionProblem = await startSessionOrDescribeProblem({ ...fields, username, vehicle, isOnline });
  if (!sessionProblem) stopTrackEvent('Tavu-Login', { user: username, timestamp_UTC });
  return sessionProblem;
}
