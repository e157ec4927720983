import { Decimal } from 'decimal.js';
import type { Charge, InvoiceHeader } from '#database/rows';
import { groupBy } from '#values/lists';
import { sum, toDecimal, toTwoDecimals } from '#values/money';
import { amountDueOf } from './invoiceTotals';

type PaidColumns = Pick<InvoiceHeader, 'cihdeposit' | 'cihreceipt'>;
type ChargeValue = Pick<Charge, 'ciinv' | 'cidvalue'>;

/** The amount is negative if a payment was corrected to less after the office had added it to an invoice. */
export interface Payment {
  payer: string;
  amount: Decimal;
}

export const amountPaidOf = ({ cihreceipt: receipt, cihdeposit: deposit }: PaidColumns): string =>
  toDecimal(receipt).gt(0) ? receipt : deposit;

const amountDueOn = (invoice: PaidColumns & Pick<InvoiceHeader, 'ciinv'>, charges: readonly ChargeValue[]): Decimal => {
  const chargesOfInvoice = charges.filter(({ ciinv: invoiceId }) => invoiceId === invoice.ciinv);
  return amountDueOf(chargesOfInvoice, amountPaidOf(invoice));
};

/** The office may write "Moreau/Mr Luc" for "Mr Luc Moreau". */
const isForPayer = ({ cihname: recipient }: Pick<InvoiceHeader, 'cihname'>, payer: string): boolean =>
  !!payer && recipient.replace(/^(.+)\/(.+)$/, '$2 $1') === payer;

/**
 * Returns the updated invoices. Those in the payer's name are paid first. Each invoice gets the amount due on it, and
 * the last one also gets the rest.
 */
export function distributePayments<I extends PaidColumns & Pick<InvoiceHeader, 'ciinv' | 'cihname'>>(
  invoices: readonly I[],
  charges: readonly ChargeValue[],
  payments: readonly Payment[],
): I[] {
  const result = [...invoices];
  for (const [payer, paymentsOfPayer] of groupBy(payments, (payment) => payment.payer)) {
    let remainingAmount = sum(paymentsOfPayer.map((payment) => payment.amount));
    const payersInvoicesFirst = result.toSorted((a, b) => Number(isForPayer(b, payer)) - Number(isForPayer(a, payer)));
    for (const [index, invoice] of payersInvoicesFirst.entries()) {
      const isLast = index === payersInvoicesFirst.length - 1;
      const paidBefore = toDecimal(amountPaidOf(invoice));
      const due = Decimal.max(0, amountDueOn(invoice, charges));
      // A negative amount can't take more from an invoice than was paid on it.
      const share = isLast ? remainingAmount : Decimal.max(paidBefore.neg(), Decimal.min(remainingAmount, due));
      remainingAmount = remainingAmount.minus(share);
      if (share.isZero()) continue;
      const newPaidAmount = toTwoDecimals(paidBefore.plus(share));
      // The deposit now contains the whole paid amount. A receipt with the old amount would take precedence over it.
      result[result.indexOf(invoice)] = { ...invoice, cihdeposit: newPaidAmount, cihreceipt: '' };
    }
  }
  return result;
}
