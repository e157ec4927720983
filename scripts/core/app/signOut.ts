import { navigate } from '#core/navigation/navigate';
import { user } from '#core/user/user';
import { spinner } from '#core/view/dialogs/spinner';

/** Ends the session on the login page. The page on screen says goodbye while its user is still there. */
export async function signOut(): Promise<void> {
  await navigate.toPage('login.html');
  // Its end closes every window: the next user may not open one before.
  await spinner.showDuring(() => user.logout());
}
