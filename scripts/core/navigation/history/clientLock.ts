import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { addQuery, parseAddress } from '#core/view/pages/address';
import { storage } from '#device/storage';
import { isLeftWithCustomer, setLeftWithCustomer } from '#session/access/handOver';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { pageHistory } from './pageHistory';

const password = () => getSetting('ClientPasswordLock').value.toUpperCase();
const isLocked = (address: string) => parseAddress(address).params.lock === 'true';

/** What a customer opens stays with him: the next page is locked as the one that he is on. */
export const addCurrentLock = (address: string): string =>
  addQuery(address, { lock: parseAddress(pageHistory.current()).params.lock });

/** The password was given for what is being done now: its next step does not ask again. */
let isPassed = false;

/** A page that was opened for a customer is left with the office's password only. The login page tells nobody anything. */
function needsPassword(destination: string): boolean {
  return (
    !isPassed &&
    password() !== '' &&
    isLocked(pageHistory.current()) &&
    !isLocked(destination) &&
    parseAddress(destination).name !== 'login'
  );
}

async function askPassword(goOn: () => unknown): Promise<void> {
  const question = 'A password is required to navigate away from the client menu';
  const { buttonIndex, input1 } = await message.prompt(question, {
    title: 'PLEASE ENTER PASSWORD',
    buttons: ['Ok', 'Cancel'],
    secret: 'lockWord',
  });
  if (buttonIndex !== 1) return;
  isPassed = input1.toUpperCase() === password();
  if (!isPassed) return void message.alert('The password entered is invalid.', { title: 'Invalid password' });
  await attempt('lock', goOn);
  isPassed = false;
}

/** Keeps in mind who holds the phone, also for an app that is closed on a customer's page. A login takes it back. */
export function updateDeviceHolder(address: string): void {
  const { name } = parseAddress(address);
  isPassed = false;
  if (isLocked(address) && password()) {
    const isNew = !isLeftWithCustomer();
    setLeftWithCustomer(true);
    // Until then, an app that is started anew would open with its user's own pages.
    if (isNew) void spinner.showDuring(storage.flush);
  } else if (isLeftWithCustomer() && current.sync.username && name !== 'login') setLeftWithCustomer(false);
}

/** Also where the office has set no password for the way back. */
export const isDeviceWithCustomer = (): boolean => isLeftWithCustomer() || isLocked(pageHistory.current());

/** Answers whether the user is held back; `goOn` then follows the right password. */
export function lockNavigation(goOn: () => unknown, destination: string): boolean {
  if (!needsPassword(destination)) return false;
  void askPassword(goOn);
  return true;
}
