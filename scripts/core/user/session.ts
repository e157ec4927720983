import { waitForUnfinishedFiles } from '#core/sync/sending/heldFiles';
import { applyStyle } from '#core/view/shell/shellStyle';
import { database } from '#database/database';
import { reserveAccessStatement } from '#database/files/schema';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { loadCodesAll } from '#records/codes/loadCodes';
import { event } from '#records/messages/event';
import { passphrase } from '#session/access/cipher';
import { getDefaultUserCodes, getUserCodes, setUserCodes } from '#session/access/userData';
import { getBufferList } from '#session/codes';
import { blankUser, current, setCurrentDefaults } from '#session/current';
import { events } from '#session/events';
import type { CodeRow } from '#session/rows';
import { trackEvent } from '#session/telemetry';
import { createQueue } from '#values/queue';
import { setStyle } from './settings';

/** The device has no list of staff, so it can't find out who the user is. */
export class NoStaffError extends Error {
  override readonly name = 'NoStaffError';
}

const normalize = (text: string): string => text.trim().toLowerCase();

/** Returns the staff with this name. People sign in with their staff code, their number, or their e-mail address. */
export function findStaffMatches(staff: readonly CodeRow[], name: string): CodeRow[] {
  if (!normalize(name)) return [];
  const columns = name.includes('@') ? (['cemail'] as const) : (['ccode', 'cnumber'] as const);
  return staff.filter((row) => columns.some((column) => normalize(row[column]) === normalize(name)));
}

export const findStaffMember = (staff: readonly CodeRow[], name: string): CodeRow | undefined =>
  findStaffMatches(staff, name)[0];

/** Returns the vehicle with this number, in capitals or not. */
export async function findVehicle(number: string): Promise<CodeRow | undefined> {
  const conditions = [{ name: 'cnumber', op: 'lk', val: number }] as const;
  const vehicles = number ? await code.get({ type: 'Vehicle', conditions }) : [];
  return vehicles.find(({ ccode }) => ccode);
}

/**
 * Applies the settings and menus of a user who signs in. All users share the codes on the device, so these still
 * contain the settings of the last user. A new user gets the settings of the office. Values that the user has changed
 * and that are still pending are on the device already, and stay.
 */
export async function applyUserCodes(username: string): Promise<void> {
  const userCodes = getUserCodes(username);
  const codesToApply = userCodes.length ? userCodes : getDefaultUserCodes();
  const storedIds = await code.findLocalIds(codesToApply.map(({ rowid }) => rowid));
  const storedCodes = codesToApply.flatMap((row) =>
    storedIds.has(row.rowid) ? { ...row, tableID: storedIds.get(row.rowid) as number } : [],
  );
  await database.saveReceived({ Code: storedCodes }, { codeStatementsBefore: [reserveAccessStatement] });
  await loadCodesAll();
}

/**
 * Stores the user's present settings and menus for their next login, because other users of the device have their own.
 */
export function storeUserCodes(): void {
  setUserCodes(current.sync.username, [...getBufferList('Menu'), ...getBufferList('Setting')]);
}

/**
 * Starts the session of a user. Without the `password`, which is encrypted, nothing is sent in their name. The user may
 * be missing in the device's list of staff, because it is older than that of the office.
 */
export async function setSessionUser(username: string, password: string, vehicle: string): Promise<void> {
  const staff = await code.getUserList();
  if (!staff.length) throw new NoStaffError('There are no staff codes on this device.');
  current.user = findStaffMember(staff, username) ?? blankUser();
  current.vehicle = (await findVehicle(vehicle)) ?? blankUser();
  current.sync = password ? { username, password, salt: passphrase() } : { username: '', password: '', salt: '' };
}

/** Applies the user's colours, and counts their jobs. Their language has already been loaded with the codes. */
export async function refreshStyleAndJobCount(): Promise<void> {
  applyStyle();
  current.jobCount = await database.recordCount('Removal');
}

/** Records for the office when somebody has signed in or out. Never rejects, so that an error doesn't prevent that. */
export async function logUserEvent(brief: string): Promise<void> {
  trackEvent({ event: '_userEvent', desc: brief, user: current.user.ccode });
  await event.add({ ...event.wrapper(), brief, level: '1' }).catch(event.err);
}

/**
 * Signs the user out. Their data stays on the device. The date of the login is deleted first, so that the user is also
 * signed out if the app ends in the meantime. PDFs that are still being created are finished, because they need the
 * user's data.
 */
export async function endSession(): Promise<void> {
  storage.remove('loginDate');
  await waitForUnfinishedFiles();
  if (current.user.ccode) await logUserEvent('User Logged Out');
  setCurrentDefaults();
  events.emit('sessionEnded');
  await setStyle();
  // Wait until the device has stored this. Otherwise, the session would be restored if the app restarts now.
  await storage.flush();
}

/**
 * Runs logins and logouts one after the other, so that nobody signs in while the last user is still being signed out.
 */
export const enqueueSessionChange = createQueue();
