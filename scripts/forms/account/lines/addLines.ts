import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { message } from '#core/view/dialogs/message';
import type { ChangeSet } from '#database/database';
import type { ReferenceData } from '#database/rows';
import { costs } from '#records/account/costs';
import { type ChargeableProduct, custinvd } from '#records/account/custinvd';
import { temporaryInvoiceId } from '#records/account/custinvh';
import { toInteger } from '#records/items/adding/itemValues';
import { current } from '#session/current';
import { accountState, loadAccount, selectOnlyInvoiceOrOption } from '../accountList';

/** The totals of a cost option are stored as lines at the positions from 900. */
const FIRST_TOTAL_POSITION = 900;

function createInvoice(invoiceKey: string, jobNumber: string): ChangeSet {
  const customerName = current.removal.rname || 'Invoice';
  const invoice = {
    ciinv: invoiceKey,
    rpidnumber: jobNumber,
    cihname: customerName,
    cihonedesc: customerName, // the text of the single line that can replace several charges
    cihexchangerate: '1',
    cihupdated: 'N', // the invoice is open
  };
  return { Custinvh: [invoice] };
}

/** Creates an invoice if the job has none. */
export async function addCharge(products: readonly ChargeableProduct[]): Promise<void> {
  // Load the account again, because a sync may have replaced the temporary numbers of a new job and its invoice.
  await loadAccount();
  const { job: jobNumber } = accountState;
  // Products of the type "P" get no line, because they are charged elsewhere.
  const hasCharge = products.some(({ cdisplaycode: productType }) => productType !== 'P');
  if (!jobNumber || !hasCharge) return;
  selectOnlyInvoiceOrOption();
  const selectedInvoice = accountState.currentGroup;
  const invoiceKey = selectedInvoice || temporaryInvoiceId(jobNumber);
  const dependentRows = selectedInvoice ? {} : createInvoice(invoiceKey, jobNumber);
  const existingCharges = await custinvd.get({ ciinv: invoiceKey }, { fields: ['cidseq'] });
  const lastPosition = Math.max(0, ...existingCharges.map(({ cidseq: position }) => toInteger(position)));
  await custinvd.addCharges(
    { rpidnumber: jobNumber, ciinv: invoiceKey, chargeList: products, seq: lastPosition + 1 },
    { dependentRows },
  );
  accountState.currentGroup = invoiceKey;
  await loadAccount();
}

async function addCosts(products: readonly ReferenceData[]): Promise<void> {
  const { job: jobNumber, currentGroup: optionKey } = accountState;
  if (!optionKey) return void message.alert('Please select a Cost Option first', { title: 'Please Select' });
  const positions = (await costs.get({ chid: optionKey })).map(({ costssort: position }) => toInteger(position));
  const lastPosition = Math.max(0, ...positions.filter((position) => position < FIRST_TOTAL_POSITION));
  await costs.addCosts({ rpidnumber: jobNumber, chid: optionKey, costsList: products, seq: lastPosition + 1 });
  await loadAccount();
}

/** Asks the user for the products. */
export async function addCharges(): Promise<unknown> {
  const invoiceOrOptionCount = selectOnlyInvoiceOrOption();
  const { isCosting, currentGroup: selectedInvoiceOrOption } = accountState;
  if (!selectedInvoiceOrOption && isCosting) {
    return message.alert('You must select a cost option before adding costs.', {
      title: 'Please Select a Cost Option',
    });
  }
  // A job without any invoice gets its first one from `addCharge`.
  if (!selectedInvoiceOrOption && invoiceOrOptionCount) {
    return message.alert('You must select an invoice before adding charges.', { title: 'Please Select an Invoice' });
  }
  const answer = await globalLookup.pickMany<ReferenceData>({
    kind: isCosting ? 'Credprod' : 'Remprod', // the price list for costs, or the one for charges
    line: 'cdesc',
  });
  if (!answer) return undefined;
  return isCosting ? addCosts(answer.rows) : addCharge(answer.rows);
}
