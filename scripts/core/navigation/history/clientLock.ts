import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { addQuery, parseAddress } from '#core/view/pages/address';
import { storage } from '#device/storage';
import { isLeftWithCustomer, setLeftWithCustomer } from '#session/access/handOver';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { pageHistory } from './pageHistory';

const getPassword = () => getSetting('ClientPasswordLock').value.toUpperCase();

/** Whether the page is shown to a customer: its address has "lock=true". */
const isLocked = (address: string) => parseAddress(address).params.lock === 'true';

/** Locks the next page if the current one is locked, because the customer still holds the device. */
export const keepCustomerLock = (address: string): string =>
  addQuery(address, { lock: parseAddress(pageHistory.currentAddress()).params.lock });

/** Whether the user has just entered the password. The steps of the same action then don't ask for it again. */
let isPasswordAccepted = false;

/**
 * Whether the user has to enter the office's password before the next page opens, because a customer holds the device.
 * The login page needs none: it shows no data.
 */
function needsPassword(destination: string): boolean {
  return (
    !isPasswordAccepted &&
    getPassword() !== '' &&
    isLocked(pageHistory.currentAddress()) &&
    !isLocked(destination) &&
    parseAddress(destination).name !== 'login'
  );
}

/**
 * Asks for the password with which a member of the crew leaves a customer's page. Calls `onAccepted` if it is right.
 */
async function askPassword(onAccepted: () => unknown): Promise<void> {
  const question = 'A password is required to navigate away from the client menu';
  const { buttonIndex, input1 } = await message.prompt(question, {
    title: 'PLEASE ENTER PASSWORD',
    buttons: ['Ok', 'Cancel'],
    secret: 'lockWord',
  });
  if (buttonIndex !== 1) return;
  isPasswordAccepted = input1.toUpperCase() === getPassword();
  if (!isPasswordAccepted) return void message.alert('The password entered is invalid.', { title: 'Invalid password' });
  await attempt('lock', onAccepted);
  isPasswordAccepted = false;
}

/**
 * Remembers on the device whether a customer holds it, so that the app doesn't start with the user's own pages if it
 * was closed on a customer's page. Is called for each page that opens.
 */
export function updateDeviceHolder(address: string): void {
  const { name } = parseAddress(address);
  isPasswordAccepted = false;
  if (isLocked(address) && getPassword()) {
    const isHandedOver = !isLeftWithCustomer();
    setLeftWithCustomer(true);
    // Wait until it is stored, because a restarted app would otherwise open with the user's own pages.
    if (isHandedOver) void spinner.showDuring(storage.flush);
  } else if (isLeftWithCustomer() && current.sync.username && name !== 'login') setLeftWithCustomer(false);
}

/** Whether a customer holds the device. This is also known if the office has set no password for the way back. */
export const isDeviceWithCustomer = (): boolean => isLeftWithCustomer() || isLocked(pageHistory.currentAddress());

/**
 * Asks for the password if the user leaves a customer's page, and then calls `onAccepted`. Returns false if no password
 * is needed: the caller then goes on by itself.
 */
export function lockNavigation(onAccepted: () => unknown, destination: string): boolean {
  if (!needsPassword(destination)) return false;
  void askPassword(onAccepted);
  return true;
}
