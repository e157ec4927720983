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
import { restoreNewItemValues } from '#session/newItemValues';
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

export interface LoginFields {
  username: string;
  password: string;
  vehicle: string;
  remember: boolean;
}

const isSettingYes = (setting: string): boolean => getSetting(setting).check('Yes');

async function checkVehicle(number: string, isRequired: boolean): Promise<LoginProblem | undefined> {
  if (!number) return isRequired ? { field: 'vehicle', text: 'No vehicle selected.' } : undefined;
  return (await findVehicle(number)) ? undefined : { field: 'vehicle', text: 'Selected Vehicle is invalid.' };
}

/** The logos were downloaded with the reference data, when the user had no database yet, and stored outside of it. */
async function addLogos(): Promise<void> {
  const storedLogos = varcheck.isJSON(storage.get('tavuLogoList'));
  const logos: SaveRow<'File'>[] = Array.isArray(storedLogos) ? (storedLogos as object[]) : [];
  if (!logos.length || (await file.getDetails({ filenamestart: 'logo' })).length) return;
  const newRows = logos.map((logo) => ({ ...logo, tableID: undefined }));
  // With `bypass`, the logos aren't written into the change log, so they aren't sent.
  await database.save('File', newRows, { bypass: true });
}

interface AcceptedLogin extends LoginFields {
  /** The server has accepted the password, so more data can be requested from it. */
  isOnline: boolean;
}

/**
 * The date is stored last. If the app ends before that, it starts with the login page and not with an incomplete
 * session.
 */
function storeLogin({ username, vehicle, remember, isOnline }: AcceptedLogin, encryptedPassword: string): void {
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
 * If the device is full, the user reads a notice and the login continues. Otherwise, they could neither send their
 * changes nor delete old data.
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

async function startSession(login: AcceptedLogin): Promise<void> {
  const { username, vehicle, isOnline } = login;
  if (current.sync.username && current.sync.username !== username) await endSession();
  await database.openUser(username);
  await runOptionalStep(() => applyUserSettings(username));
  const encryptedPassword = cipher.enc(login.password);
  await setSessionUser(username, encryptedPassword, vehicle);
  storeLogin(login, encryptedPassword);
  restoreNewItemValues();
  const hasNewSettings = isOnline && (await receiveUserSettings(username, encryptedPassword));
  if (!hasNewSettings) await refreshStyleAndJobCount();
  await logUserEvent('User Logged In');
  await runOptionalStep(addLogos);
  await runOptionalStep(() => remcost.tasks()); // creates the user's tasks of the day
  // If the user doesn't want to be remembered, wait until the device has stored that. The app may restart at any time.
  if (!login.remember) await storage.flush();
}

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
  const isOnline = verdict === 'welcome';
  const sessionProblem = await startSessionOrDescribeProblem({ ...fields, username, vehicle, isOnline });
  if (!sessionProblem) stopTrackEvent('Tavu-Login', { user: username, timestamp_UTC });
  return sessionProblem;
}
