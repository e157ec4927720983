import { getSetting } from '../session/codes';
import { message } from '../view/message';
import { readAddress } from '../view/pagesAddress';
import { visited } from './visited';

const password = () => getSetting('ClientPasswordLock').value.toUpperCase();
const isLocked = (address: string) => readAddress(address).params.lock === 'true';

/** A page that was opened for a customer is left with the office's password only. The login page tells nobody anything. */
function needsPassword(destination: string): boolean {
  return (
    password() !== '' &&
    isLocked(visited.current()) &&
    !isLocked(destination) &&
    readAddress(destination).name !== 'login'
  );
}

async function askPassword(goOn: () => unknown): Promise<void> {
  const { buttonIndex, input1 } = await message.prompt('A password is required to navigate away from the client menu', {
    title: 'PLEASE ENTER PASSWORD',
    buttons: ['Ok', 'Cancel'],
    secret: true,
  });
  if (buttonIndex !== 1) return;
  if (input1.toUpperCase() === password()) goOn();
  else void message.alert('The password entered is invalid.', { title: 'Invalid password' });
}

/** Answers whether the user is held back; `goOn` then follows the right password. */
export function lockNavigation(goOn: () => unknown, destination: string): boolean {
  if (!needsPassword(destination)) return false;
  void askPassword(goOn);
  return true;
}
