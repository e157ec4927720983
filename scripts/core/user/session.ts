import { waitForFiles } from '#core/sync/sending/heldFiles';
import { applyStyle } from '#core/view/shell/shellStyle';
import { database } from '#database/database';
import { reserveAccessStatement } from '#database/files/schema';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { loadCodesAll } from '#records/codes/loadCodes';
import { event } from '#records/messages/event';
import { passphrase } from '#session/access/cipher';
import { getOfficeCodes, getUserCodes, setUserCodes } from '#session/access/userData';
import { getBufferList } from '#session/codes';
import { blankUser, current, setCurrentDefaults } from '#session/current';
import { events } from '#session/events';
import type { CodeRow } from '#session/rows';
import { trackEvent } from '#session/telemetry';
import { createQueue } from '#values/queue';
import { setStyle } from './settings';

/** Without the list of staff nobody can be told who he is. */
export class NoStaffError extends Error {
  override readonly name = 'NoStaffError';
}

const fold = (text: string): string => text.trim().toLowerCase();

/** People sign in with their staff code, their number, or their e-mail address. */
export function findStaffMatches(staff: readonly CodeRow[], name: string): CodeRow[] {
  if (!fold(name)) return [];
  const columns = name.includes('@') ? (['cemail'] as const) : (['ccode', 'cnumber'] as const);
  return staff.filter((row) => columns.some((column) => fold(row[column]) === fold(name)));
}

export const findStaff = (staff: readonly CodeRow[], name: string): CodeRow | undefined =>
  findStaffMatches(staff, name)[0];

export async function findVehicle(number: string): Promise<CodeRow | undefined> {
  const conditions = [{ name: 'cnumber', op: 'lk', val: number }] as const;
  const found = number ? await code.get({ type: 'Vehicle', conditions }) : [];
  return found.find(({ ccode }) => ccode);
}

/**
 * Brings back the settings and menus that this user left on the device, or those of the office where he has none yet:
 * another one's stand in their place. What he has changed and not sent is there already, and stays.
 */
export async function applyUserCodes(name: string): Promise<void> {
  const own = getUserCodes(name);
  const wanted = own.length ? own : getOfficeCodes();
  const ids = await code.findLocalIds(wanted.map(({ rowid }) => rowid));
  const known = wanted.flatMap((row) => (ids.has(row.rowid) ? { ...row, tableID: ids.get(row.rowid) as number } : []));
  await database.saveReceived({ Code: known }, { codeStatementsBefore: [reserveAccessStatement] });
  await loadCodesAll();
}

/** Keeps the settings and menus as the user now has them: who else signs in here brings his own. */
export function storeUserCodes(): void {
  setUserCodes(current.sync.username, [...getBufferList('Menu'), ...getBufferList('Setting')]);
}

/**
 * Makes somebody the user of the session; without his password, nothing is sent in his name. The office may know people
 * whom the list of staff does not name yet.
 */
export async function setSessionUser(username: string, password: string, vehicle: string): Promise<void> {
  const staff = await code.getUserList();
  if (!staff.length) throw new NoStaffError('There are no staff codes on this device.');
  current.user = findStaff(staff, username) ?? blankUser();
  current.vehicle = (await findVehicle(vehicle)) ?? blankUser();
  current.sync = password ? { username, password, salt: passphrase() } : { username: '', password: '', salt: '' };
}

/** Draws the app as this user likes it. Translations are read with the codes. */
export async function refreshStyleAndJobCount(): Promise<void> {
  applyStyle();
  current.jobCount = await database.recordCount('Removal');
}

/** Stands in the log of who worked when; it never holds anybody up. */
export async function logUserEvent(brief: string): Promise<void> {
  trackEvent({ event: '_userEvent', desc: brief, user: current.user.ccode });
  await event.add({ ...event.wrapper(), brief, level: '1' }).catch(event.err);
}

/** Ends the session, also should the app be stopped on the way. The user's data, and what the device knows of him, stay. */
export async function endSession(): Promise<void> {
  storage.remove('loginDate');
  await waitForFiles();
  if (current.user.ccode) await logUserEvent('User Logged Out');
  setCurrentDefaults();
  events.emit('sessionEnded');
  await setStyle();
  // Until then, an app that is started anew would open with his session.
  await storage.flush();
}

/** One after the other: nobody signs in while the last one is on his way out. */
export const enqueueSessionChange = createQueue();
