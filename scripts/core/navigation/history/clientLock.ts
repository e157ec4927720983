import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { addQuery, parseAddress } from '#core/view/pages/address';
import { storage } from '#device/storage';
import { isDeviceHandedToCustomer, setDeviceHandedToCustomer } from '#session/access/handOver';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { pageHistory } from './pageHistory';

/** Returns the password with which the crew leaves the pages for a customer, or an empty text if there is none. */
const getPassword = () => getSetting('ClientPasswordLock').value.toUpperCase();

/** Whether a page is meant for a customer, who holds the device meanwhile. Its address then contains "lock=true". */
const isForCustomer = (address: string) => parseAddress(address).params.lock === 'true';

/** Adds "lock=true" to the address of the next page if the current page has it, because the customer stays there. */
export const keepCustomerLock = (address: string): string =>
  addQuery(address, { lock: parseAddress(pageHistory.currentAddress()).params.lock });

/** Whether the user has just entered the password. The app then doesn't ask again before the next page has opened. */
let isPasswordAccepted = false;

/**
 * Whether the user has to enter a password before the next page opens. This is needed when they leave a page for a
 * customer, such as a questionnaire, because the customer must not see other data. The login page shows no data, so it
 * needs no password.
 */
function needsPassword(destination: string): boolean {
  return (
    !isPasswordAccepted &&
    getPassword() !== '' &&
    isForCustomer(pageHistory.currentAddress()) &&
    !isForCustomer(destination) &&
    parseAddress(destination).name !== 'login'
  );
}

/**
 * Asks a member of the crew for the password with which they leave a page for a customer. If the password is right,
 * calls `onAccepted`, which opens the next page.
 */
async function askPassword(onAccepted: () => unknown): Promise<void> {
  const question = 'A password is required to navigate away from the client menu';
  const { buttonIndex, input1 } = await message.prompt(question, {
    title: 'PLEASE ENTER PASSWORD',
    buttons: ['Ok', 'Cancel'],
    secret: 'lockWord',
  });
  const isConfirmed = buttonIndex === 1;
  if (!isConfirmed) return;
  isPasswordAccepted = input1.toUpperCase() === getPassword();
  if (!isPasswordAccepted) return void message.alert('The password entered is invalid.', { title: 'Invalid password' });
  await attempt('lock', onAccepted);
  // The password only counts for opening this one page.
  isPasswordAccepted = false;
}

/**
 * Runs whenever a page opens, and stores whether this page is meant for a customer, who then holds the device. If they
 * close the app and open it again, the app knows that it must not show the pages of the crew.
 */
export function updateDeviceHolder(address: string): void {
  const { name } = parseAddress(address);
  isPasswordAccepted = false;
  if (isForCustomer(address) && getPassword()) {
    const isHandedOverNow = !isDeviceHandedToCustomer();
    setDeviceHandedToCustomer(true);
    // The customer can only use the page once this is stored. Otherwise, they could restart the app before that.
    if (isHandedOverNow) void spinner.showDuring(storage.flush);
    return;
  }
  const isCrewBack = !!current.sync.username && name !== 'login';
  if (isDeviceHandedToCustomer() && isCrewBack) setDeviceHandedToCustomer(false);
}

/** Whether a customer holds the device. This also works if the office has set no password for leaving their page. */
export const isCustomerUsingApp = (): boolean =>
  isDeviceHandedToCustomer() || isForCustomer(pageHistory.currentAddress());

/**
 * Stops customers from leaving the page that is meant for them: asks for the crew's password, and calls `onAccepted`
 * once it has been entered. Returns whether a password is needed. If not, the caller opens the next page itself.
 */
export function lockNavigation(onAccepted: () => unknown, destination: string): boolean {
  if (!needsPassword(destination)) return false;
  void askPassword(onAccepted);
  return true;
}
