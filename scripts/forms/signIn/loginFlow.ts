import { sync } from '#core/sync/sync';
import { downloadCompanyCodes } from '#core/user/download';
import { describeDeviceProblem, type LoginProblem } from '#core/user/problems';
import { receiveJobs } from '#core/user/receive';
import type { LoginFields } from '#core/user/signIn';
import { user } from '#core/user/user';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { event } from '#records/messages/event';
import { loginSteps, RECEIVING_CODES } from './loginSteps';

/** Why the user can't continue, or undefined if all has worked. */
type LoginResult = Promise<LoginProblem | undefined>;

const FIRST_LOGIN_NOTE =
  'This sync may take several minutes to complete, as it is preparing your database for the first time. Subsequent logins will be faster';

const codeSteps = ['Checking your name and password', RECEIVING_CODES];
const userSteps = ['Signing in', 'Receiving your jobs'];

/** Signs the user in and receives their jobs. */
async function signIn(fields: LoginFields): LoginResult {
  const problem = await user.login(fields);
  if (problem) return problem;
  loginSteps.next();
  await receiveJobs();
  return undefined;
}

/** Receives the company's codes, such as its settings and the names of its staff. */
async function downloadCodes(fields: LoginFields): LoginResult {
  const problem = await downloadCompanyCodes(fields, loginSteps.next);
  if (!problem) loginSteps.next();
  return problem;
}

/** Tells the office that the login is complete. If it has failed, the office doesn't need to know. */
function finishSync(problem?: LoginProblem): void {
  const hasReachedOffice = !problem && !isOffline();
  void (hasReachedOffice ? sync.finaliseSync() : sync.newSyncID('STOP'));
}

/** Does the work while the page shows its steps. An error becomes a problem that the page can show. Never rejects. */
async function runWithSteps(steps: readonly string[], work: () => LoginResult, note?: string): LoginResult {
  loginSteps.start(steps, note);
  await sync.newSyncID();
  const problem = await work().catch((error) => {
    event.err(error);
    return describeDeviceProblem(error);
  });
  loginSteps.stop();
  finishSync(problem);
  return problem;
}

/** Signs users in, while the page shows the progress. Each function returns what has gone wrong, if anything has. */
export const loginFlow = {
  /** Sets up a new device: downloads all codes, then signs the user in. */
  setUpAndSignIn: (fields: LoginFields): LoginResult =>
    runWithSteps(
      [...codeSteps, ...userSteps],
      async () => (await downloadCodes(fields)) ?? signIn(fields),
      FIRST_LOGIN_NOTE,
    ),

  downloadCodes: (fields: LoginFields): LoginResult => runWithSteps(codeSteps, () => downloadCodes(fields)),

  signIn: (fields: LoginFields): LoginResult => runWithSteps(userSteps, () => signIn(fields)),
};
