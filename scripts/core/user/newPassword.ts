import { SERVER_UNREACHABLE_TEXT } from '#core/sync/engine/refusals';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { cipher } from '#session/access/cipher';
import { isLeftWithCustomer } from '#session/access/handOver';
import { isLoggedIn } from '#session/access/login';
import { setUser } from '#session/access/userData';
import { current } from '#session/current';
import { events } from '#session/events';
import { plainDates } from '#values/time/dates';
import { checkLogin } from './credentials';
import { receiveJobsInBackground } from './receive';

/*
 * A user may have changed their password on another device. The office then refuses every request of this device,
 * because it still uses the old one. So after a failed run, the password is checked. If it is wrong, the user is asked
 * for the new one.
 */

/**
 * Stores the password that the office has just accepted. From now on, it is used for requests and to sign in offline.
 */
export function storePassword(acceptedPassword: string): void {
  const password = cipher.enc(acceptedPassword);
  current.sync = { ...current.sync, password };
  setUser(current.sync.username, { password, last: plainDates.toToken() });
}

const PASSWORD_REFUSED_TEXT =
  'Your office does not accept your password any more. If you have changed it on another device, please type the new one. Until then your work stays on this device: nothing is sent or received.';

/**
 * Asks the user for their new password, again and again until the office accepts it or the user taps "Later". Returns
 * whether it was accepted. Ends if another user has signed in meanwhile.
 */
async function askForNewPassword(username: string): Promise<boolean> {
  const options = { title: 'Password not accepted', buttons: ['OK', 'Later'], secret: 'password' as const };
  const { buttonIndex, input1: password } = await message.prompt(PASSWORD_REFUSED_TEXT, options);
  if (buttonIndex !== 1 || username !== current.sync.username) return false;
  const verdict = await spinner.showDuring(() => checkLogin(username, password));
  if (username !== current.sync.username) return false;
  if (verdict === 'welcome') {
    storePassword(password);
    return true;
  }
  if (verdict === 'refused') await message.alert('The password entered is invalid.', { title: 'Invalid password' });
  else await message.alert(SERVER_UNREACHABLE_TEXT);
  return askForNewPassword(username);
}

let isAsking = false;
/** The user has tapped "Later". They are asked again when they send something themselves, or after a restart. */
let isPostponed = false;

/**
 * Finds out whether the office has refused a request because of an old password, and then asks the user for the new
 * one. `isManual` is true if the user has started the request.
 */
async function checkPasswordAfterFailure(isManual: boolean): Promise<void> {
  const { username, password } = current.sync;
  if (!password || isAsking || (isPostponed && !isManual) || isOffline() || isLeftWithCustomer()) return;
  isAsking = true;
  try {
    const isRefused = (await checkLogin(username, cipher.dec(password))) === 'refused';
    if (!isRefused || password !== current.sync.password || !isLoggedIn()) return;
    const isAccepted = await askForNewPassword(username);
    if (username !== current.sync.username) return;
    isPostponed = !isAccepted;
    if (isAccepted) receiveJobsInBackground();
  } finally {
    isAsking = false;
  }
}

events.on('syncEnded', ({ kind, isSuccessful, isStartedByUser }) => {
  // The page on which the user changes their password checks the result itself.
  if (!isSuccessful && kind !== 'ChangePassword')
    void attempt('Password', () => checkPasswordAfterFailure(isStartedByUser));
});
events.on('sessionReset', () => {
  isPostponed = false;
});
