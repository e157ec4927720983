import { getUser } from '#core/sync/engine/userData';
import { database } from '#database/database';
import { dataKey } from '#database/files/userFile';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { current } from '#session/current';
import { events } from '#session/events';
import type { CodeRow } from '#session/rows';
import { dates } from '#values/time/dates';
import { findStaff } from './session';

/*
 * All that somebody has on this device lies under the name with which he came first. The office may give him another name: who
 * he is, his number on its payroll says.
 */

const numberKey = (place: string): string => `payid-${place}`;
/** Under which name somebody goes on with what lies here. */
const heirKey = (place: string): string => `heir-${place}`;
const heirOf = (place: string): string => storage.get(heirKey(place)) ?? place;

/** "" where two people have it. */
function numberOf(staff: readonly CodeRow[], name: string): string {
  const { payid = '' } = findStaff(staff, name) ?? {};
  return staff.filter((person) => person.payid === payid).length === 1 ? payid : '';
}

/** Whose number is known will be known again under another name. */
async function readPlaces(staff: readonly CodeRow[]): Promise<string[]> {
  const places = await database.userNames();
  for (const place of places) {
    const number = numberOf(staff, heirOf(place));
    if (number) storage.set(numberKey(place), number);
  }
  return places;
}

/** Leads somebody whom the office has let in to what he has entered under another name. */
export async function findOwnData(name: string): Promise<void> {
  const staff = await code.getUserList();
  const places = await readPlaces(staff);
  const number = numberOf(staff, name);
  if (!number || storage.get(dataKey(name))) return;
  // His name may have been that of somebody who goes on with his data under another one.
  const own = heirOf(name) === name ? name : `${name} ${number}`;
  const place = places.includes(own) ? own : (places.find((one) => storage.get(numberKey(one)) === number) ?? own);
  if (place === name) return;
  storage.set(dataKey(name), place);
  storage.set(heirKey(place), name);
}

const LEFT =
  'Changes on this device that your office has not had:\n\n%1\n\nThey can be sent when their user logs in here again. Please tell him, or your office.';

/** In this time, who shares the device with others may come back to it. */
const SHIFT = 8 * 3_600_000;

/** Nobody but its user can send what he has entered, and tomorrow the device may be another crew's: they read of it, once. */
export async function tellOfLeftWork(): Promise<void> {
  const since = dates.toToken(new Date(Date.now() - SHIFT));
  const lines: string[] = [];
  for (const place of await readPlaces(await code.getUserList())) {
    const name = heirOf(place);
    const isHere = name === current.sync.username || (getUser(name, true).last ?? '') > since;
    const waiting = isHere ? 0 : await database.countWaiting(place);
    if (waiting) lines.push(`${name}: ${waiting}`);
  }
  const text = lines.join('\n');
  const told = `leftWork ${current.sync.username}`;
  if (!text || storage.get(told) === text) return;
  storage.set(told, text);
  events.emit('notice', { title: 'Not Sent', text: LEFT, params: text, toOffice: text, isNews: true });
}
