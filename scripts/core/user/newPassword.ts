import { SERVER_UNREACHABLE_TEXT } from '#core/sync/engine/refusals';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { cipher } from '#session/access/cipher';
import { isDeviceHandedToCustomer } from '#session/access/handOver';
import { isLoggedIn } from '#session/access/login';
import { setUser } from '#session/access/userData';
import { current } from '#session/current';
import { events } from '#session/events';
import { plainDates } from '#values/time/dates';
import { checkLogin } from './credentials';
import { receiveJobsInBackground } from './receive';

/*
 * A user may have changed their password on another device. The server then refuses every request of this device,
 * because the device still uses the old password. So after a failed request, the password is checked. If it is wrong,
 * the user is asked for the new one.
 */

export function storePassword(acceptedPassword: string): void {
  const password = cipher.enc(acceptedPassword);
  current.sync = { ...current.sync, password };
  setUser(current.sync.username, { password, last: plainDates.toToken() });
}

const PASSWORD_REFUSED_TEXT =
  'Your office does not accept your password any more. If you have changed it on another device, please type the new one. Until then your work stays on this device: nothing is sent or received.';

async function askForNewPassword(username: string): Promise<boolean> {
  const options = { title: 'Password not accepted', buttons: ['OK', 'Later'], secret: 'password' as const };
  const { buttonIndex, input1: password } = await message.prompt(PASSWORD_REFUSED_TEXT, options);
  const isConfirmed = buttonIndex === 1; // the first button is "OK"
  if (!isConfirmed || username !== current.sync.username) return false;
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
let hasPostponedNewPassword = false;

async function checkPasswordAfterFailure(isStartedByUser: boolean): Promise<void> {
  const { username, password } = current.sync;
  const shouldWait = isAsking || (hasPostponedNewPassword && !isStartedByUser);
  if (!password || shouldWait || isOffline() || isDeviceHandedToCustomer()) return;
  isAsking = true;
  try {
    const isRefused = (await checkLogin(username, cipher.dec(password))) === 'refused';
    const isPasswordUnchanged = password === current.sync.password;
    if (!isRefused || !isPasswordUnchanged || !isLoggedIn()) return;
    const isAccepted = await askForNewPassword(username);
    if (username !== current.sync.username) return;
    hasPostponedNewPassword = !isAccepted;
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
  hasPostponedNewPassword = false;
});
