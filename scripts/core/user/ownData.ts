import { getUser, setUser } from '#core/sync/engine/userData';
import { sendBeforeLeaving } from '#core/sync/requests/leaving';
import { filesAreFinished } from '#core/sync/sending/unfinished';
import { database } from '#database/database';
import { dataKey } from '#database/files/userFile';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { loginDay } from '#session/access/login';
import { current, setCurrentDefaults } from '#session/current';
import { events } from '#session/events';
import type { CodeRow } from '#session/rows';
import { dates } from '#values/time/dates';
import { applyUserCodes, findStaff, setSessionUser } from './session';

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

/** After this time nobody else's changes go before who signs in now: they go at the next sign-in. */
const PATIENCE = 15_000;

/** Those of the wanted users whose changes the office has not had, and how many these are. */
async function leftWork(isWanted: (name: string) => boolean): Promise<{ name: string; waiting: number }[]> {
  const left = [];
  for (const place of await readPlaces(await code.getUserList())) {
    const name = heirOf(place);
    const waiting = isWanted(name) ? await database.countWaiting(place) : 0;
    if (waiting) left.push({ name, waiting });
  }
  return left;
}

/**
 * Who has left without a network may have begun what his colleague goes on with. So his changes go before somebody else
 * begins: in his own name, for the office decides whether he still may.
 */
export async function sendLeftWork(username: string): Promise<void> {
  const until = Date.now() + PATIENCE;
  for (const { name } of await leftWork((other) => other !== username && !!getUser(other).password)) {
    if (Date.now() > until) return;
    const { password = '', last } = getUser(name);
    try {
      await database.openUser(name);
      await applyUserCodes(name);
      await setSessionUser(name, password, '');
      // Nobody is to be asked who he is.
      current.loginDate = loginDay();
      await sendBeforeLeaving();
      await filesAreFinished();
    } finally {
      setCurrentDefaults();
      // He was not here himself.
      setUser(name, { last });
    }
  }
}

/** What could not be sent for its user may lie here when the device is another crew's: they read of it, once. */
export async function tellOfLeftWork(): Promise<void> {
  const since = dates.toToken(new Date(Date.now() - SHIFT));
  const left = await leftWork((name) => name !== current.sync.username && (getUser(name, true).last ?? '') <= since);
  const text = left.map(({ name, waiting }) => `${name}: ${waiting}`).join('\n');
  const told = `leftWork ${current.sync.username}`;
  if (!text || storage.get(told) === text) return;
  storage.set(told, text);
  events.emit('notice', { title: 'Not Sent', text: LEFT, params: text, toOffice: text, isNews: true });
}
