import type { Answer } from '#core/sync/engine/answer';
import { enqueue } from '#core/sync/engine/queue';
import { createRun } from '#core/sync/engine/run';
import { getUser } from '#core/sync/engine/userData';
import { ask } from '#core/sync/requests/ask';
import { database } from '#database/database';
import { dataKey } from '#database/files/userFile';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { cipher } from '#session/access/cipher';
import { blankUser, current } from '#session/current';
import { events } from '#session/events';
import type { CodeRow } from '#session/rows';
import { shared } from '#values/turns';
import { checkLogin } from './credentials';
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

/** Who of those that do not work now has entered what the office has not had, and how many changes these are. */
export async function leftWork(): Promise<{ name: string; waiting: number }[]> {
  const left = [];
  for (const name of (await readPlaces(await code.getUserList())).map(heirOf)) {
    const waiting = name === current.sync.username ? 0 : await database.countWaiting(name);
    if (waiting) left.push({ name, waiting });
  }
  return left;
}

/** Sends it in his own name, for the office decides whether he still may. Answers the jobs that it is about. */
async function sendFor(name: string): Promise<string[]> {
  const password = cipher.dec(getUser(name, true).password ?? '');
  if (!password) return [];
  const db = database.getDb(name);
  const query = "SELECT DISTINCT sfk FROM Sync WHERE stable NOT IN ('File', 'Code', 'Event')";
  const jobs = await database.qp<{ sfk: string }>({ query, db });
  if (!jobs.length) return [];
  const user = findStaff(await code.getUserList(), name) ?? blankUser();
  const login = () => ({ username: name, password });
  let answer: Answer;
  do answer = await enqueue({ ...createRun('ChatSync', { updatesOf: [] }), username: name, user, db, login });
  while (answer.outcome === 'done' && answer.isCut);
  // The office may know him by another password now: with the old one nobody is to ask again.
  if (answer.outcome === 'refused' && !answer.isHeldBack) await checkLogin(name, password);
  return answer.sent ? jobs.map(({ sfk }) => sfk) : [];
}

/** Who works now may go on with what his colleague has begun: he hears of it as soon as the office has it. */
export const sendLeftWork = shared(async (): Promise<void> => {
  const jobs: string[] = [];
  for (const { name } of await leftWork()) jobs.push(...(await sendFor(name)));
  if (jobs.length && current.sync.username) await ask({ updatesOf: jobs, silent: true }, 'alone');
});

events.on('syncEnded', ({ kind, result }) => {
  if (kind === 'ChatSync' && result && current.sync.username) void sendLeftWork().catch(database.err('Sync'));
});
