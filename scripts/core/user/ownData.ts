import { database } from '#database/database';
import { dataKey } from '#database/files/userFile';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { current } from '#session/current';
import { events } from '#session/events';
import type { CodeRow } from '#session/rows';
import { findStaff } from './session';

/*
 * All that somebody has on this device lies under the name with which he came first. The office may give him another name,
 * or his name to somebody else: who he is, his number on its payroll says.
 */

const ownerKey = (place: string): string => `owner-${place}`;
const ownerOf = (place: string): string => storage.get(ownerKey(place)) ?? '';

/** "" where two people have it. */
function numberOf(staff: readonly CodeRow[], name: string): string {
  const { payid = '' } = findStaff(staff, name) ?? {};
  return staff.filter((person) => person.payid === payid).length === 1 ? payid : '';
}

async function readPlaces(staff: readonly CodeRow[]): Promise<string[]> {
  const places = await database.userNames();
  for (const place of places.filter((one) => !ownerOf(one))) {
    const number = numberOf(staff, place);
    if (number) storage.set(ownerKey(place), number);
  }
  return places;
}

/** Leads somebody whom the office has let in to his own data, and not to that of who had his name before. */
export async function findOwnData(name: string): Promise<void> {
  const staff = await code.getUserList();
  const places = await readPlaces(staff);
  const number = numberOf(staff, name);
  if (!number) return;
  const own = places.filter((place) => ownerOf(place) === number);
  const isOthers = places.includes(name) && !!ownerOf(name) && !own.includes(name);
  const free = isOthers ? `${name} ${number}` : name;
  const place = own.includes(name) ? name : (own[0] ?? free);
  storage.set(ownerKey(place), number);
  storage.set(dataKey(name), place);
}

const LEFT =
  'Somebody who can no longer sign in has entered something on this device that your office has not had:\n\n%1\n\nPlease tell your office. It can be sent when he can sign in here again.';

/** Nobody but its user can send what he has entered: if the office does not know him any more, a colleague has to read of it, once. */
export async function tellOfLeftWork(): Promise<void> {
  const staff = await code.getUserList();
  const lines: string[] = [];
  for (const place of await readPlaces(staff)) {
    const isKnown = findStaff(staff, place) || staff.some(({ payid }) => payid && payid === ownerOf(place));
    const waiting = isKnown ? 0 : await database.countWaiting(place);
    if (waiting) lines.push(`${place}: ${waiting}`);
  }
  const text = lines.join('\n');
  const told = `leftWork ${current.sync.username}`;
  if (!text || storage.get(told) === text) return;
  storage.set(told, text);
  events.emit('notice', { title: 'Not Sent', text: LEFT, params: text, toOffice: text, isNews: true });
}
