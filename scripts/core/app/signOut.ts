import { navigate } from '#core/navigation/navigate';
import { user } from '#core/user/user';
import { spinner } from '#core/view/dialogs/spinner';

/** The login page opens first, because the page that closes may still save something in the name of the user. */
export async function signOut(): Promise<void> {
  await navigate.toPage('login.html');
  // The spinner prevents that the next user opens a dialog now, because the end of the session would close it.
  await spinner.showDuring(() => user.logout());
}
