import { enqueue } from '#core/sync/engine/queue';
import { sendRequest } from '#core/sync/requests/sendRequest';
import { REGULAR_SYNC } from '#core/sync/run/kinds';
import { createRun } from '#core/sync/run/run';
import type { SyncResult } from '#core/sync/run/syncResult';
import type { Login } from '#core/sync/wire/request';
import { type Db, database } from '#database/database';
import { code } from '#records/codes/code';
import { cipher } from '#session/access/cipher';
import { getUser } from '#session/access/userData';
import { blankUser, current } from '#session/current';
import type { ReferenceRow } from '#session/rows';
import { shareRunningCall } from '#values/queue';
import { checkLogin } from './credentials';
import { findStaffMember } from './session';

/*
 * Several people may use one device. If a user has signed out without a network, their changes are still pending. They
 * are sent in their own name while another user is signed in.
 */

/** Returns the signed-out users who still have pending changes, and how many these are. */
export async function countPendingByUser(): Promise<{ name: string; pendingChanges: number }[]> {
  const usersWithChanges = [];
  for (const name of await database.userNames()) {
    const pendingChanges = name === current.sync.username ? 0 : await database.countPendingChanges(name);
    if (pendingChanges) usersWithChanges.push({ name, pendingChanges });
  }
  return usersWithChanges;
}

/** A user who isn't signed in, with everything that is needed to send a request to the server in their name. */
export interface SignedOutUser {
  username: string;
  user: ReferenceRow;
  db: Db;
  login(): Login;
}

/** Returns the signed-out users with pending changes whose password is stored on this device. */
export async function findSignedOutUsers(): Promise<SignedOutUser[]> {
  const staff = await code.getUserList();
  return (await countPendingByUser()).flatMap(({ name: username }) => {
    const password = cipher.dec(getUser(username, true).password ?? '');
    const user = findStaffMember(staff, username) ?? blankUser();
    return password ? { username, user, db: database.getDb(username), login: () => ({ username, password }) } : [];
  });
}

/**
 * Sends the pending changes of a user who has signed out, in their own name. Files aren't sent. Returns the numbers of
 * the changed jobs, or an empty list if nothing was sent.
 */
async function sendChangesOf(signedOutUser: SignedOutUser): Promise<string[]> {
  const { username, db, login } = signedOutUser;
  // `Sync` is the change log, and `sfk` the job to which a change belongs.
  const query = "SELECT DISTINCT sfk AS jobNumber FROM Sync WHERE stable NOT IN ('File', 'Code', 'Event')";
  const changedJobs = await database.qp<{ jobNumber: string }>({ query, db });
  if (!changedJobs.length) return [];
  let result: SyncResult;
  // With an empty list `updatesOf`, no updates are downloaded.
  do result = await enqueue({ ...createRun(REGULAR_SYNC, { updatesOf: [] }), ...signedOutUser });
  while (result.outcome === 'done' && result.needsAnotherRequest);
  // The user may have changed their password on another device. `checkLogin` then deletes the old password, so that it
  // isn't used again.
  const isRequestRefused = result.outcome === 'refused' && !result.isPartlyRefused;
  if (isRequestRefused) await checkLogin(username, login().password);
  return result.sentCount ? changedJobs.map(({ jobNumber }) => jobNumber) : [];
}

/**
 * Sends the pending changes of all signed-out users. Then receives the updates of their jobs for the signed-in user,
 * who may continue the work of a colleague.
 */
export const sendChangesOfSignedOutUsers = shareRunningCall(async (): Promise<void> => {
  const changedJobs: string[] = [];
  for (const signedOutUser of await findSignedOutUsers()) changedJobs.push(...(await sendChangesOf(signedOutUser)));
  if (changedJobs.length && current.sync.username) await sendRequest({ updatesOf: changedJobs, silent: true }, 'alone');
});
