import { navigate } from '#core/navigation/navigate';
import { syncWorker } from '#core/sync/requests/timers';
import { user } from '#core/user/user';
import { isOffline } from '#core/view/layers/networkCheck';
import { spinner } from '#core/view/layers/spinner';
import { within } from '#device/breathe';
import { current } from '#session/current';

/** Nobody else's login sends what a user leaves behind, and a colleague may go on with his work on this very device. */
export async function sendBehind(): Promise<void> {
  if (!current.syncCount || isOffline()) return;
  await spinner.during(() => within(5000, syncWorker('ChatSync', 'now'), false));
}

/** Ends the session on the login page. The page on screen says goodbye while its user is still there. */
export async function signOut(): Promise<void> {
  await navigate.toPage('login.html');
  // Its end closes every window: the next user may not open one before.
  await spinner.during(() => user.logout());
}
