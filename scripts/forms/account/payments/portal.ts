import { message } from '#core/view/dialogs/message';
import { browser } from '#device/apps/browser';
import { event } from '#records/messages/event';
import { getSetting } from '#session/codes';

/** Returns undefined if the address in the setting isn't a web address, because opening it could run a script. */
export function paymentPortalUrl(baseAddress: string, jobNumber: string, invoiceNumber = ''): string | undefined {
  if (!/^(https?:\/)?\//i.test(baseAddress)) return undefined;
  const invoiceParameter = invoiceNumber && `&default_trinvoicenumber.value=${encodeURIComponent(invoiceNumber)}`;
  return `${baseAddress}/ProcessWPayment?default_job.jonumber=${encodeURIComponent(jobNumber)}${invoiceParameter}`;
}

export async function launchPaymentPortal(jobNumber: string, invoiceNumber?: string): Promise<void> {
  const baseAddress = getSetting('PaymentPortal').value.trim();
  const address = paymentPortalUrl(baseAddress, jobNumber, invoiceNumber);
  if (address) return browser.open(address);
  const details = `Error Details\n "${baseAddress}" is not a web address.`;
  // The level "3" keeps the event on this device.
  await event.add({ ...event.wrapper(), level: '3', brief: 'Error in Payment Portal', details }).catch(event.err);
  await message.alert('An unknown error occurred. Please see the status screen for the error log');
}
