import { message } from '#core/view/dialogs/message';
import { browser } from '#device/apps/browser';
import { event } from '#records/messages/event';
import { getSetting } from '#session/codes';

/** Nothing for a setting that is no web address: it could be a script. */
export function paymentPortalUrl(base: string, job: string, invoice = ''): string | undefined {
  if (!/^(https?:\/)?\//i.test(base)) return undefined;
  const invoiceKey = invoice && `&default_trinvoicenumber.value=${encodeURIComponent(invoice)}`;
  return `${base}/ProcessWPayment?default_job.jonumber=${encodeURIComponent(job)}${invoiceKey}`;
}

export async function launchPaymentPortal(job: string, invoice?: string): Promise<void> {
  const base = getSetting('PaymentPortal').value.trim();
  const address = paymentPortalUrl(base, job, invoice);
  if (address) return browser.open(address);
  const details = `Error Details\n "${base}" is not a web address.`;
  await event.add({ ...event.wrapper(), level: '3', brief: 'Error in Payment Portal', details }).catch(event.err);
  await message.alert('An unknown error occurred. Please see the status screen for the error log');
}
