import { sync } from '#core/sync/sync';
import { receiveCodes } from '#core/user/download';
import { describeDeviceProblem, type LoginProblem } from '#core/user/problems';
import { receiveJobs } from '#core/user/receive';
import type { LoginFields } from '#core/user/signIn';
import { user } from '#core/user/user';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { event } from '#records/messages/event';
import { loginSteps, RECEIVING_CODES } from './loginSteps';

type Outcome = Promise<LoginProblem | undefined>;

const FIRST_TIME =
  'This sync may take several minutes to complete, as it is preparing your database for the first time. Subsequent logins will be faster';

const codeSteps = ['Checking your name and password', RECEIVING_CODES];
const userSteps = ['Signing in', 'Receiving your jobs'];

async function enter(fields: LoginFields): Outcome {
  const problem = await user.login(fields);
  if (problem) return problem;
  loginSteps.next();
  await receiveJobs();
  return undefined;
}

async function setUp(fields: LoginFields): Outcome {
  const problem = await receiveCodes(fields, loginSteps.next);
  if (!problem) loginSteps.next();
  return problem;
}

/** Tells the office that this was all, if it knows of it. */
function close(problem?: LoginProblem): void {
  const hasBegun = !problem && !isOffline();
  void (hasBegun ? sync.finaliseSync() : sync.newSyncID('STOP'));
}

/** Whatever fails, the user is left with a page that he can use. */
async function attempt(steps: readonly string[], work: () => Outcome, note?: string): Outcome {
  loginSteps.start(steps, note);
  await sync.newSyncID();
  const problem = await work().catch((error) => {
    event.err(error);
    return describeDeviceProblem(error);
  });
  loginSteps.stop();
  close(problem);
  return problem;
}

/** The ways into the app, with their progress on the page. Each answers what is in the way, if anything. */
export const loginFlow = {
  /** On a new device: all codes, then the user with his jobs. */
  first: (fields: LoginFields): Outcome =>
    attempt([...codeSteps, ...userSteps], async () => (await setUp(fields)) ?? enter(fields), FIRST_TIME),

  codes: (fields: LoginFields): Outcome => attempt(codeSteps, () => setUp(fields)),

  user: (fields: LoginFields): Outcome => attempt(userSteps, () => enter(fields)),
};
