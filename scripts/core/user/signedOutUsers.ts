import { enqueue } from '#core/sync/engine/queue';
import { sendRequest } from '#core/sync/requests/sendRequest';
import { createRun } from '#core/sync/run/run';
import type { SyncResult } from '#core/sync/run/syncResult';
import type { Login } from '#core/sync/wire/request';
import { type Db, database } from '#database/database';
import { code } from '#records/codes/code';
import { cipher } from '#session/access/cipher';
import { getUser } from '#session/access/userData';
import { blankUser, current } from '#session/current';
import type { CodeRow } from '#session/rows';
import { shareRunningCall } from '#values/queue';
import { checkLogin } from './credentials';
import { findStaff } from './session';

/** Who of those that do not work now has entered what the office has not had, and how many changes these are. */
export async function countPendingByUser(): Promise<{ name: string; pendingChanges: number }[]> {
  const left = [];
  for (const name of await database.userNames()) {
    const pendingChanges = name === current.sync.username ? 0 : await database.countPendingChanges(name);
    if (pendingChanges) left.push({ name, pendingChanges });
  }
  return left;
}

/** Somebody who does not work now, as the office has to know him: it decides whether he still may send. */
export interface SignedOutUser {
  username: string;
  user: CodeRow;
  db: Db;
  login(): Login;
}

/** Those whose password is known here. */
export async function findSignedOutUsers(): Promise<SignedOutUser[]> {
  const staff = await code.getUserList();
  return (await countPendingByUser()).flatMap(({ name: username }) => {
    const password = cipher.dec(getUser(username, true).password ?? '');
    const user = findStaff(staff, username) ?? blankUser();
    return password ? { username, user, db: database.getDb(username), login: () => ({ username, password }) } : [];
  });
}

/** Sends it in his own name. Answers the jobs that it is about. */
async function sendFor(leaver: SignedOutUser): Promise<string[]> {
  const { username, db, login } = leaver;
  const query = "SELECT DISTINCT sfk FROM Sync WHERE stable NOT IN ('File', 'Code', 'Event')";
  const jobs = await database.qp<{ sfk: string }>({ query, db });
  if (!jobs.length) return [];
  let answer: SyncResult;
  do answer = await enqueue({ ...createRun('ChatSync', { updatesOf: [] }), ...leaver });
  while (answer.outcome === 'done' && answer.needsAnotherRequest);
  // The office may know him by another password now: with the old one nobody is to ask again.
  if (answer.outcome === 'refused' && !answer.isPartlyRefused) await checkLogin(username, login().password);
  return answer.sent ? jobs.map(({ sfk }) => sfk) : [];
}

/** Who works now may go on with what his colleague has begun: he hears of it as soon as the office has it. */
export const sendChangesOfSignedOutUsers = shareRunningCall(async (): Promise<void> => {
  const jobs: string[] = [];
  for (const leaver of await findSignedOutUsers()) jobs.push(...(await sendFor(leaver)));
  if (jobs.length && current.sync.username) await sendRequest({ updatesOf: jobs, silent: true }, 'alone');
});
