import { NOT_FROM_OFFICE_TEXT } from '#core/sync/engine/refusals';
import { pingOffice } from '#core/sync/wire/send';
import { StatusError, web } from '#core/sync/wire/web';
import { DEVICE_FULL_TEXT, isDeviceFull } from '#core/view/dialogs/attempt';
import { http } from '#device/http';
import { installation } from '#session/access/installation';
import { config } from '#session/config';
import type { LoginVerdict } from './credentials';
import { NoStaffError } from './session';

/** Why somebody can't come in. The pages say it in the device's language. */
export interface LoginProblem {
  /** The field that it is about; without one, it is about the device or the office. */
  field?: 'username' | 'password' | 'vehicle';
  text: string;
  /** Takes the place of "%1" in the text. */
  name?: string;
}

export const WRONG_LOGIN_TEXT = 'The username or password is incorrect.';

const problems: Partial<Record<LoginVerdict, LoginProblem>> = {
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
  webPage: { text: NOT_FROM_OFFICE_TEXT },
};

/** A page that came by https may ask nobody without it. */
export function findAddressProblem(): LoginProblem | undefined {
  const usable = location.protocol === 'https:' ? /^https:\/\/./i : /^https?:\/\/./i;
  if (!config.serviceUrl || usable.test(config.serviceUrl)) return undefined;
  const text = 'The address of your office, "serviceUrl" in config.json, must begin with "https://". It is "%1".';
  return { text, name: config.serviceUrl };
}

/**
 * A new device may be set up wrongly: nothing has worked there yet. A browser does not tell an app why it may not read an
 * answer, nor even that there is one.
 */
export async function findSetupProblem(): Promise<LoginProblem | undefined> {
  const name = web.address();
  const reply = await pingOffice().catch((error) => (error instanceof StatusError ? '<' : ''));
  if (reply && !reply.trimStart().startsWith('<')) return undefined;
  const isThere = !reply && (await http.send({ url: name, isPing: true, timeout: 5000 }).catch(() => false));
  const text = isThere
    ? 'Your office answers at %1, but does not let this app read it: its server must allow that (CORS).'
    : 'Your office does not answer at %1. Please open this address in the browser: it shows why. The address is "serviceUrl" in config.json.';
  return { text, name };
}

/** What the verdict means for who wants to come in; nothing when he is accepted. */
export async function findLoginProblem(verdict: LoginVerdict): Promise<LoginProblem | undefined> {
  const isUnheard = !installation.isSetUp() && (verdict === 'officeDown' || verdict === 'webPage');
  return (isUnheard && (await findSetupProblem())) || problems[verdict];
}

/** Why the device itself can't let an accepted user in. */
export function describeDeviceProblem(error: unknown): LoginProblem {
  if (error instanceof NoStaffError) {
    return {
      text: 'The list of your office’s staff is not on this device yet. Please refresh the codes, then login again.',
    };
  }
  if (isDeviceFull(error)) return { text: DEVICE_FULL_TEXT };
  return { text: 'Your data on this device could not be opened. Please close the app, open it again and login.' };
}
