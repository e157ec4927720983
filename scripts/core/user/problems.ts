import { DEVICE_FULL, isFull } from '#core/view/layers/attempt';
import { code } from '#records/codes/code';
import type { Verdict } from './credentials';
import { findStaff, NoStaffError } from './session';

/** Why somebody can't come in. The pages say it in the device's language. */
export interface LoginProblem {
  /** The field that it is about; without one, it is about the device or the office. */
  field?: 'username' | 'password' | 'vehicle';
  text: string;
  /** Takes the place of "%1" in the text. */
  name?: string;
}

export const incorrect = 'The username or password is incorrect.';

const problems: Partial<Record<Verdict, LoginProblem>> = {
  unconfirmed: {
    field: 'password',
    text: `${incorrect} Your office cannot be asked at the moment: only the password that you used last on this device works.`,
  },
  firstLogin: {
    text: "This is the first login for this user. You must connect to the internet to perform a user's first login.",
  },
  officeDown: {
    text: 'Your database is not responding. Please try again in a few minutes. If the problem persists, please contact your system administrator.',
  },
  webPage: {
    text: 'Your database is not responding. If this Wi-Fi has a login page of its own, please open that first.',
  },
  wrongDate: {
    text: 'The date of this device is wrong. Please correct it in the settings of the device, then login again.',
  },
};

/** Where the staff list is here, it tells a wrong name from a wrong password. */
async function refusal(name: string): Promise<LoginProblem> {
  const staff = await code.getUserList();
  if (!staff.length || findStaff(staff, name)) return { field: 'password', text: incorrect };
  return { field: 'username', text: `${incorrect} Your office has nobody called "%1".`, name };
}

/** What the verdict means for who wants to come in; nothing when he is accepted. */
export const problemOf = (verdict: Verdict, name: string): Promise<LoginProblem> | LoginProblem | undefined =>
  verdict === 'refused' ? refusal(name) : problems[verdict];

/** Why the device itself can't let an accepted user in. */
export function deviceProblem(error: unknown): LoginProblem {
  if (error instanceof NoStaffError) {
    return {
      text: 'The list of your office’s staff is not on this device yet. Please refresh the codes, then login again.',
    };
  }
  if (isFull(error)) return { text: DEVICE_FULL };
  return { text: 'Your data on this device could not be opened. Please close the app, open it again and login.' };
}
