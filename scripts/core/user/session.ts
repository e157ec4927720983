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
import { forgetNewItemValues } from '#session/newItemValues';
import type { ReferenceRow } from '#session/rows';
import { trackEvent } from '#session/telemetry';
import { createQueue } from '#values/queue';
import { setStyle } from './settings';

/** The device has no list of staff, so it can't find out who the user is. */
export class NoStaffError extends Error {
  override readonly name = 'NoStaffError';
}

const normalize = (text: string): string => text.trim().toLowerCase();

/** People sign in with their initials, their number, or their e-mail address. */
export function findStaffMatches(staff: readonly ReferenceRow[], name: string): ReferenceRow[] {
  if (!normalize(name)) return [];
  const columns = name.includes('@') ? (['cemail'] as const) : (['ccode', 'cnumber'] as const);
  return staff.filter((row) => columns.some((column) => normalize(row[column]) === normalize(name)));
}

export const findStaffMember = (staff: readonly ReferenceRow[], name: string): ReferenceRow | undefined =>
  findStaffMatches(staff, name)[0];

export async function findVehicle(number: string): Promise<ReferenceRow | undefined> {
  const conditions = [{ name: 'cnumber', op: 'lk', val: number }] as const; // "lk" ignores capitals
  const vehicles = number ? await code.get({ type: 'Vehicle', conditions }) : [];
  return vehicles.find(({ ccode }) => ccode);
}

/**
 * All users of the device share the reference data, so it still contains the settings and menus of the last user. They
 * are replaced by those that this user had in their last session. A new user gets the office's default settings.
 */
export async function applyUserSettings(username: string): Promise<void> {
  const lastSettings = getUserCodes(username);
  const settingsToApply = lastSettings.length ? lastSettings : getDefaultUserCodes();
  const storedIds = await code.findLocalIds(settingsToApply.map(({ rowid: key }) => key));
  const rowsToStore = settingsToApply.flatMap((row) =>
    storedIds.has(row.rowid) ? { ...row, tableID: storedIds.get(row.rowid) as number } : [],
  );
  // Values that this user has changed and not sent yet are already on the device, and stay. The additional statement
  // lets the user sign in even if the device is full.
  await database.saveReceived({ Code: rowsToStore }, { codeStatementsBefore: [reserveAccessStatement] });
  await loadCodesAll();
}

/** Stores the user's settings and menus for their next login, because other users of the device replace them. */
export function storeUserCodes(): void {
  setUserCodes(current.sync.username, [...getBufferList('Menu'), ...getBufferList('Setting')]);
}

/**
 * Without the encrypted `password`, nothing is sent in the user's name. The user may be missing in the device's list of
 * staff, because the server has a newer list.
 */
export async function setSessionUser(username: string, password: string, vehicle: string): Promise<void> {
  const staff = await code.getUserList();
  if (!staff.length) throw new NoStaffError('There are no staff codes on this device.');
  current.user = findStaffMember(staff, username) ?? blankUser();
  current.vehicle = (await findVehicle(vehicle)) ?? blankUser();
  current.sync = password ? { username, password, salt: passphrase() } : { username: '', password: '', salt: '' };
}

/** The user's language was already loaded with the reference data. */
export async function refreshStyleAndJobCount(): Promise<void> {
  applyStyle();
  current.jobCount = await database.recordCount('Removal');
}

/** Never rejects, because users must be able to sign in and out even if the event can't be stored. */
export async function logUserEvent(brief: string): Promise<void> {
  trackEvent({ event: '_userEvent', desc: brief, user: current.user.ccode });
  // The level "1" also sends the message that the office has configured for this event.
  await event.add({ ...event.wrapper(), brief, level: '1' }).catch(event.err);
}

/** The user's data and their pending changes stay on the device. */
export async function endSession(): Promise<void> {
  // Without this date, the user is also signed out if the app ends in the meantime.
  storage.remove('loginDate');
  // PDFs that are still being created need the user's data.
  await waitForUnfinishedFiles();
  if (current.user.ccode) await logUserEvent('User Logged Out');
  // If the app has ended and the user has to sign in again, they haven't signed out.
  if (current.sync.username) forgetNewItemValues();
  setCurrentDefaults(); // resets the current user, job and diary entry
  events.emit('sessionEnded');
  await setStyle();
  // Wait until the storage is written. Otherwise, the session would be restored if the app restarts now.
  await storage.flush();
}

/** Nobody can sign in while the last user is still being signed out. */
export const enqueueSessionChange = createQueue();
