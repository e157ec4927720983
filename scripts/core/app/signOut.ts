import { navigate } from '#core/navigation/navigate';
import { sendBeforeLeaving } from '#core/sync/requests/leaving';
import { user } from '#core/user/user';
import { isOffline } from '#core/view/layers/networkCheck';
import { spinner } from '#core/view/layers/spinner';
import { database } from '#database/database';

/** A colleague may go on with the user's work on this very device. */
export async function sendBehind(): Promise<void> {
  if (!isOffline() && (await database.countWaiting())) await spinner.during(sendBeforeLeaving);
}

/** Ends the session on the login page. The page on screen says goodbye while its user is still there. */
export async function signOut(): Promise<void> {
  await navigate.toPage('login.html');
  // Its end closes every window: the next user may not open one before.
  await spinner.during(() => user.logout());
}
