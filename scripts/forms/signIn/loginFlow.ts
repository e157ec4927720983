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

/** The steps that the page shows while it sets up a device. At the first login, `signInSteps` follow. */
const deviceSetUpSteps = ['Checking your name and password', RECEIVING_REFERENCE_DATA];
/** The steps that the page shows at each login. */
const signInSteps = ['Signing in', 'Receiving your jobs'];

/** Signs the user in and downloads their jobs. */
async function signIn(fields: LoginFields): Promise<LoginResult> {
  const problem = await user.login(fields);
  if (problem) return problem;
  loginSteps.next();
  await receiveJobs();
  return undefined;
}

/** Sets up this device for the company: downloads the reference data, such as the settings and the list of staff. */
async function setUpDevice(fields: LoginFields): Promise<LoginResult> {
  const problem = await setUpDeviceForCompany(fields, loginSteps.next);
  if (!problem) loginSteps.next();
  return problem;
}

/** Tells the server that the login is complete. If the login has failed, this isn't necessary. */
function finishLogin(problem?: LoginProblem): void {
  const canTellServer = !problem && !isOffline();
  void (canTellServer ? sync.finaliseSync() : sync.newSyncID('STOP'));
}

/**
 * Runs a part of the login while the page shows the progress as a list of steps. Never rejects: an error is logged and
 * returned as a problem that the page can show.
 */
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

/**
 * Signs users in, while the page shows the progress. Each function returns the problem that has prevented the sign-in
 * or the download, or undefined if it was successful.
 */
export const loginFlow = {
  /** Sets up a new device: downloads all reference data, and then signs the user in. */
  setUpAndSignIn(fields: LoginFields): Promise<LoginResult> {
    const downloadAndSignIn = async () => {
      const problem = await setUpDevice(fields);
      return problem ?? signIn(fields);
    };
    return runWithSteps([...deviceSetUpSteps, ...signInSteps], downloadAndSignIn, FIRST_LOGIN_NOTE);
  },

  /** Sets up the device, but doesn't sign the user in yet. */
  setUpDevice: (fields: LoginFields): Promise<LoginResult> => runWithSteps(deviceSetUpSteps, () => setUpDevice(fields)),

  signIn: (fields: LoginFields): Promise<LoginResult> => runWithSteps(signInSteps, () => signIn(fields)),
};
