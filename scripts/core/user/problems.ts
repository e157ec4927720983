import { FOREIGN_REPLY_TEXT } from '#core/sync/engine/refusals';
import { pingServer } from '#core/sync/wire/send';
import { HttpStatusError, web } from '#core/sync/wire/web';
import { DEVICE_FULL_TEXT, isDeviceFull } from '#core/view/dialogs/attempt';
import { http } from '#device/http';
import { installation } from '#session/access/installation';
import { config } from '#session/config';
import type { LoginVerdict } from './credentials';
import { NoStaffError } from './session';

/** Why somebody can't sign in. The page that shows it translates the text. */
export interface LoginProblem {
  /** The field with the mistake. Is missing if the problem is the device or the office. */
  field?: 'username' | 'password' | 'vehicle';
  text: string;
  /** Replaces "%1" in the text. */
  textParameter?: string;
}

export const WRONG_LOGIN_TEXT = 'The username or password is incorrect.';

/** What a user reads on the login page if they aren't accepted, by the result of the check. */
const problemsByVerdict: Partial<Record<LoginVerdict, LoginProblem>> = {
  refused: { field: 'password', text: WRONG_LOGIN_TEXT },
  unconfirmed: {
    field: 'password',
    text: `${WRONG_LOGIN_TEXT} Your office cannot be asked at the moment: only the password that you used last on this device works.`,
  },
  firstLogin: {
    text: "This is the first login for this user. You must connect to the internet to perform a user's first login.",
  },
  longAway: {
    text: 'Your office has not heard from you on this device for more than 4 days. Please connect to the internet to login. Your work is still here.',
  },
  officeDown: {
    text: 'Your database is not responding. Please try again in a few minutes. If the problem persists, please contact your system administrator.',
  },
  webPage: { text: FOREIGN_REPLY_TEXT },
};

/**
 * Returns a problem if the address of the office in the file `config.json` can't be used. A browser only lets a page
 * that was loaded with https send requests to addresses with https.
 */
export function findAddressProblem(): LoginProblem | undefined {
  const usableAddress = location.protocol === 'https:' ? /^https:\/\/./i : /^https?:\/\/./i;
  if (!config.serviceUrl || usableAddress.test(config.serviceUrl)) return undefined;
  const text = 'The address of your office, "serviceUrl" in config.json, must begin with "https://". It is "%1".';
  return { text, textParameter: config.serviceUrl };
}

/**
 * Finds out why a new device can't reach the office, because its address or the server may be set up wrongly. Returns
 * undefined if the office replies.
 *
 * If the server doesn't allow the app to read its replies (CORS), the browser only reports an error, as if there were
 * no server. A request whose reply isn't read tells the difference.
 */
export async function findSetupProblem(): Promise<LoginProblem | undefined> {
  const address = web.address();
  // An error status is treated like a web page, which begins with "<": some other server has replied.
  const reply = await pingServer().catch((error) => (error instanceof HttpStatusError ? '<' : ''));
  if (reply && !reply.trimStart().startsWith('<')) return undefined;
  const isUnreadable = !reply && (await http.send({ url: address, isPing: true, timeout: 5000 }).catch(() => false));
  const text = isUnreadable
    ? 'Your office answers at %1, but does not let this app read it: its server must allow that (CORS).'
    : 'Your office does not answer at %1. Please open this address in the browser: it shows why. The address is "serviceUrl" in config.json.';
  return { text, textParameter: address };
}

/**
 * Returns what the user reads if they aren't accepted, or undefined if they are. If a new device can't reach the
 * office, it may be set up wrongly, so the reason is searched for.
 */
export async function findLoginProblem(verdict: LoginVerdict): Promise<LoginProblem | undefined> {
  const mayBeSetUpWrongly = !installation.isSetUp() && (verdict === 'officeDown' || verdict === 'webPage');
  return (mayBeSetUpWrongly && (await findSetupProblem())) || problemsByVerdict[verdict];
}

/** Returns what the user reads if the office has accepted them, but an error on the device has prevented the login. */
export function describeDeviceProblem(error: unknown): LoginProblem {
  if (error instanceof NoStaffError) {
    return {
      text: 'The list of your office’s staff is not on this device yet. Please refresh the codes, then login again.',
    };
  }
  if (isDeviceFull(error)) return { text: DEVICE_FULL_TEXT };
  return { text: 'Your data on this device could not be opened. Please close the app, open it again and login.' };
}
