import { navigate } from '#core/navigation/navigate';
import { user } from '#core/user/user';

/** Ends the session on the login page. The page on screen says goodbye while its user is still there. */
export async function signOut(): Promise<void> {
  await navigate.toPage('login.html');
  await user.logout();
}
