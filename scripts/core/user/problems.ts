import { REPLY_NOT_FROM_SERVER_TEXT } from '#core/sync/engine/refusals';
import { pingServer } from '#core/sync/wire/send';
import { HttpStatusError, web } from '#core/sync/wire/web';
import { DEVICE_FULL_TEXT, isDeviceFull } from '#core/view/dialogs/attempt';
import { http } from '#device/http';
import { installation } from '#session/access/installation';
import { config } from '#session/config';
import type { LoginVerdict } from './credentials';
import { NoStaffError } from './session';

/** Why somebody can't sign in. The login page translates the text and shows it. */
export interface LoginProblem {
  /** The field with the mistake. Is missing if the problem is the device or the server. */
  field?: 'username' | 'password' | 'vehicle';
  text: string;
  /** Replaces "%1" in the text. */
  textParameter?: string;
}

export const WRONG_LOGIN_TEXT = 'The username or password is incorrect.';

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
  webPage: { text: REPLY_NOT_FROM_SERVER_TEXT },
};

/** If a page was loaded with https, the browser only lets it send requests to URLs with https. */
export function findAddressProblem(): LoginProblem | undefined {
  const usableUrl = location.protocol === 'https:' ? /^https:\/\/./i : /^https?:\/\/./i;
  if (!config.serviceUrl || usableUrl.test(config.serviceUrl)) return undefined;
  const text = 'The address of your office, "serviceUrl" in config.json, must begin with "https://". It is "%1".';
  return { text, textParameter: config.serviceUrl };
}

/**
 * If the server doesn't allow the app to read its replies (CORS), the browser reports the same error as without any
 * server. So a second request is sent whose reply doesn't have to be read (`isPing`).
 */
export async function findSetupProblem(): Promise<LoginProblem | undefined> {
  const url = web.address();
  // An error status is treated like a web page, which begins with "<": some other server has replied.
  const reply = await pingServer().catch((error) => (error instanceof HttpStatusError ? '<' : ''));
  const isWebPage = reply.trimStart().startsWith('<');
  if (reply && !isWebPage) return undefined;
  const isUnreadable = !reply && (await http.send({ url, isPing: true, timeout: 5000 }).catch(() => false));
  const text = isUnreadable
    ? 'Your office answers at %1, but does not let this app read it: its server must allow that (CORS).'
    : 'Your office does not answer at %1. Please open this address in the browser: it shows why. The address is "serviceUrl" in config.json.';
  return { text, textParameter: url };
}

export async function findLoginProblem(verdict: LoginVerdict): Promise<LoginProblem | undefined> {
  const mayBeSetUpWrongly = !installation.isSetUp() && (verdict === 'officeDown' || verdict === 'webPage');
  return (mayBeSetUpWrongly && (await findSetupProblem())) || problemsByVerdict[verdict];
}

export function describeDeviceProblem(error: unknown): LoginProblem {
  if (error instanceof NoStaffError) {
    return {
      text: 'The list of your office’s staff is not on this device yet. Please refresh the codes, then login again.',
    };
  }
  if (isDeviceFull(error)) return { text: DEVICE_FULL_TEXT };
  return { text: 'Your data on this device could not be opened. Please close the app, open it again and login.' };
}
