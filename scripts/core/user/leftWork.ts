import { enqueue } from '#core/sync/engine/queue';
import { ask } from '#core/sync/requests/ask';
import type { Answer } from '#core/sync/run/answer';
import { createRun } from '#core/sync/run/run';
import type { Login } from '#core/sync/wire/request';
import { type Db, database } from '#database/database';
import { code } from '#records/codes/code';
import { cipher } from '#session/access/cipher';
import { getUser } from '#session/access/userData';
import { blankUser, current } from '#session/current';
import type { CodeRow } from '#session/rows';
import { shared } from '#values/turns';
import { checkLogin } from './credentials';
import { findStaff } from './session';

/** Who of those that do not work now has entered what the office has not had, and how many changes these are. */
export async function leftWork(): Promise<{ name: string; waiting: number }[]> {
  const left = [];
  for (const name of await database.userNames()) {
    const waiting = name === current.sync.username ? 0 : await database.countWaiting(name);
    if (waiting) left.push({ name, waiting });
  }
  return left;
}

/** Somebody who does not work now, as the office has to know him: it decides whether he still may send. */
export interface Leaver {
  username: string;
  user: CodeRow;
  db: Db;
  login(): Login;
}

/** Those whose password is known here. */
export async function leavers(): Promise<Leaver[]> {
  const staff = await code.getUserList();
  return (await leftWork()).flatMap(({ name: username }) => {
    const password = cipher.dec(getUser(username, true).password ?? '');
    const user = findStaff(staff, username) ?? blankUser();
    return password ? { username, user, db: database.getDb(username), login: () => ({ username, password }) } : [];
  });
}

/** Sends it in his own name. Answers the jobs that it is about. */
async function sendFor(leaver: Leaver): Promise<string[]> {
  const { username, db, login } = leaver;
  const query = "SELECT DISTINCT sfk FROM Sync WHERE stable NOT IN ('File', 'Code', 'Event')";
  const jobs = await database.qp<{ sfk: string }>({ query, db });
  if (!jobs.length) return [];
  let answer: Answer;
  do answer = await enqueue({ ...createRun('ChatSync', { updatesOf: [] }), ...leaver });
  while (answer.outcome === 'done' && answer.isCut);
  // The office may know him by another password now: with the old one nobody is to ask again.
  if (answer.outcome === 'refused' && !answer.isHeldBack) await checkLogin(username, login().password);
  return answer.sent ? jobs.map(({ sfk }) => sfk) : [];
}

/** Who works now may go on with what his colleague has begun: he hears of it as soon as the office has it. */
export const sendLeftWork = shared(async (): Promise<void> => {
  const jobs: string[] = [];
  for (const leaver of await leavers()) jobs.push(...(await sendFor(leaver)));
  if (jobs.length && current.sync.username) await ask({ updatesOf: jobs, silent: true }, 'alone');
});
