import { OFFICE_UNREACHABLE_TEXT } from '#core/sync/engine/refusals';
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
import { receiveInBackground } from './receive';

/*
 * A user may have changed his password on another device. With the old one this device sends and receives nothing.
 */

/** What the office has just accepted is what it is asked with from now on, and what opens this device. */
export function storePassword(text: string): void {
  const password = cipher.enc(text);
  current.sync = { ...current.sync, password };
  setUser(current.sync.username, { password, last: plainDates.toToken() });
}

const REFUSED =
  'Your office does not accept your password any more. If you have changed it on another device, please type the new one. Until then your work stays on this device: nothing is sent or received.';

/** Asks until the office accepts it; answers whether it did. */
async function askNew(username: string): Promise<boolean> {
  const options = { title: 'Password not accepted', buttons: ['OK', 'Later'], secret: 'password' as const };
  const { buttonIndex, input1 } = await message.prompt(REFUSED, options);
  if (buttonIndex !== 1 || username !== current.sync.username) return false;
  const verdict = await spinner.showDuring(() => checkLogin(username, input1));
  if (username !== current.sync.username) return false;
  if (verdict === 'welcome') {
    storePassword(input1);
    return true;
  }
  if (verdict === 'refused') await message.alert('The password entered is invalid.', { title: 'Invalid password' });
  else await message.alert(OFFICE_UNREACHABLE_TEXT);
  return askNew(username);
}

let isAsking = false;
/** Who has said "Later" is asked again when he sends something himself, or with the next start. */
let isPutOff = false;

/** Asks the office why it does nothing for the user. */
async function look(isManual: boolean): Promise<void> {
  const { username, password } = current.sync;
  if (!password || isAsking || (isPutOff && !isManual) || isOffline() || isLeftWithCustomer()) return;
  isAsking = true;
  try {
    const isRefused = (await checkLogin(username, cipher.dec(password))) === 'refused';
    if (!isRefused || password !== current.sync.password || !isLoggedIn()) return;
    const isAccepted = await askNew(username);
    if (username !== current.sync.username) return;
    isPutOff = !isAccepted;
    if (isAccepted) receiveInBackground();
  } finally {
    isAsking = false;
  }
}

events.on('syncEnded', ({ kind, result, manual }) => {
  // The page that changes the password finds out by itself what became of it.
  if (!result && kind !== 'ChangePassword') void attempt('Password', () => look(manual));
});
events.on('sessionReset', () => {
  isPutOff = false;
});
