import { attempt } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import { readAddress } from '#core/view/pages/address';
import { isHandedOver, setHandedOver } from '#session/access/handOver';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { visited } from './visited';

const password = () => getSetting('ClientPasswordLock').value.toUpperCase();
const isLocked = (address: string) => readAddress(address).params.lock === 'true';

/** The password was given for what is being done now: its next step does not ask again. */
let isPassed = false;

/** A page that was opened for a customer is left with the office's password only. The login page tells nobody anything. */
function needsPassword(destination: string): boolean {
  return (
    !isPassed &&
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
  isPassed = input1.toUpperCase() === password();
  if (isPassed) await attempt('lock', goOn);
  else void message.alert('The password entered is invalid.', { title: 'Invalid password' });
  isPassed = false;
}

/** Keeps in mind who holds the phone, also for an app that is closed on a customer's page. A login takes it back. */
export function noteHolder(address: string): void {
  const { name } = readAddress(address);
  isPassed = false;
  if (isLocked(address) && password()) setHandedOver(true);
  else if (isHandedOver() && current.sync.username && name !== 'login') setHandedOver(false);
}

/** Answers whether the user is held back; `goOn` then follows the right password. */
export function lockNavigation(goOn: () => unknown, destination: string): boolean {
  if (!needsPassword(destination)) return false;
  void askPassword(goOn);
  return true;
}
