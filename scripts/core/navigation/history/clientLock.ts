import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { addQuery, parseAddress } from '#core/view/pages/address';
import { storage } from '#device/storage';
import { isDeviceHandedToCustomer, setDeviceHandedToCustomer } from '#session/access/handOver';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { pageHistory } from './pageHistory';

/*
 * The crew sometimes hands the device to a customer, for example to answer a questionnaire. The address of a page for
 * the customer contains "lock=true". If the office has set a password, the crew needs it to leave such a page, because
 * the customer must not see other data.
 */

const getPassword = () => getSetting('ClientPasswordLock').value.toUpperCase();

const isForCustomer = (address: string) => parseAddress(address).params.lock === 'true';

/** Adds "lock=true" if the current page has it, because the customer stays at the device. */
export const keepCustomerLock = (address: string): string =>
  addQuery(address, { lock: parseAddress(pageHistory.currentAddress()).params.lock });

/** The password only counts for opening one page. */
let isPasswordAccepted = false;

/** The login page needs no password, because it shows no data. */
function needsPassword(destination: string): boolean {
  return (
    !isPasswordAccepted &&
    getPassword() !== '' &&
    isForCustomer(pageHistory.currentAddress()) &&
    !isForCustomer(destination) &&
    parseAddress(destination).name !== 'login'
  );
}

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
  isPasswordAccepted = false;
}

/**
 * Stores whether a customer holds the device. If they close the app and open it again, the app must not show the pages
 * of the crew.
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

/** Also works if the office has set no password. */
export const isCustomerUsingApp = (): boolean =>
  isDeviceHandedToCustomer() || isForCustomer(pageHistory.currentAddress());

/**
 * If the crew has to enter the password first, returns true and calls `onAccepted` afterwards. Otherwise, the caller
 * opens the next page itself.
 */
export function lockNavigation(onAccepted: () => unknown, destination: string): boolean {
  if (!needsPassword(destination)) return false;
  void askPassword(onAccepted);
  return true;
}
