import { sync } from '#core/sync/sync';
import { setUpDeviceForCompany } from '#core/user/download';
import { describeDeviceProblem, type LoginProblem } from '#core/user/problems';
import { receiveJobs } from '#core/user/receive';
import type { LoginFields } from '#core/user/signIn';
import { user } from '#core/user/user';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { event } from '#records/messages/event';
import { loginSteps, RECEIVING_REFERENCE_DATA } from './loginSteps';

/** Why the user can't continue, or undefined if all has worked. */
type LoginResult = LoginProblem | undefined;

const FIRST_LOGIN_NOTE =
  'This sync may take several minutes to complete, as it is preparing your database for the first time. Subsequent logins will be faster';

const deviceSetUpSteps = ['Checking your name and password', RECEIVING_REFERENCE_DATA];
const signInSteps = ['Signing in', 'Receiving your jobs'];

async function signIn(fields: LoginFields): Promise<LoginResult> {
  const problem = await user.login(fields);
  if (problem) return problem;
  loginSteps.next();
  await receiveJobs();
  return undefined;
}

async function setUpDevice(fields: LoginFields): Promise<LoginResult> {
  const problem = await setUpDeviceForCompany(fields, loginSteps.next);
  if (!problem) loginSteps.next();
  return problem;
}

/** Ends the action that `sync.newSyncID` has begun. */
function finishLogin(problem?: LoginProblem): void {
  const canTellServer = !problem && !isOffline();
  void (canTellServer ? sync.finaliseSync() : sync.newSyncID('STOP'));
}

async function runWithSteps(
  steps: readonly string[],
  work: () => Promise<LoginResult>,
  note?: string,
): Promise<LoginResult> {
  loginSteps.start(steps, note);
  await sync.newSyncID();
  const problem = await work().catch((error) => {
    event.err(error);
    return describeDeviceProblem(error);
  });
  loginSteps.stop();
  finishLogin(problem);
  return problem;
}

/** These functions never reject. An error is logged, and becomes a problem that the page can show. */
export const loginFlow = {
  setUpAndSignIn(fields: LoginFields): Promise<LoginResult> {
    const downloadAndSignIn = async () => {
      const problem = await setUpDevice(fields);
      return problem ?? signIn(fields);
    };
    return runWithSteps([...deviceSetUpSteps, ...signInSteps], downloadAndSignIn, FIRST_LOGIN_NOTE);
  },

  setUpDevice: (fields: LoginFields): Promise<LoginResult> => runWithSteps(deviceSetUpSteps, () => setUpDevice(fields)),

  signIn: (fields: LoginFields): Promise<LoginResult> => runWithSteps(signInSteps, () => signIn(fields)),
};
