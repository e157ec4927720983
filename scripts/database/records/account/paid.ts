import { Decimal } from 'decimal.js';
import type { Charge, InvoiceHeader } from '#database/rows';
import { groupBy } from '#values/lists';
import { sum, toDecimal, toTwoDecimals } from '#values/money';
import { amountDueOf } from './invoiceTotals';

type PaidColumns = Pick<InvoiceHeader, 'cihdeposit' | 'cihreceipt'>;
type ChargeValue = Pick<Charge, 'ciinv' | 'cidvalue'>;

/**
 * An amount that a customer has paid. A negative amount cancels a payment that the server has already added to an
 * invoice.
 */
export interface Payment {
  payer: string;
  amount: Decimal;
}

/** Returns the amount that was paid on an invoice. If the office has entered a receipt, it includes the deposit. */
export const amountPaidOf = ({ cihreceipt: receipt, cihdeposit: deposit }: PaidColumns): string =>
  toDecimal(receipt).gt(0) ? receipt : deposit;

/** Returns the amount that is still to be paid on an invoice. It is negative if too much was paid. */
const amountDueOn = (invoice: PaidColumns & Pick<InvoiceHeader, 'ciinv'>, charges: readonly ChargeValue[]): Decimal => {
  const chargesOfInvoice = charges.filter(({ ciinv: invoiceId }) => invoiceId === invoice.ciinv);
  return amountDueOf(chargesOfInvoice, amountPaidOf(invoice));
};

/** Whether an invoice is for this person. The office may write "Moreau/Mr Luc" for "Mr Luc Moreau". */
const isForPayer = ({ cihname: recipient }: Pick<InvoiceHeader, 'cihname'>, payer: string): boolean =>
  !!payer && recipient.replace(/^(.+)\/(.+)$/, '$2 $1') === payer;

/**
 * Distributes a customer's payments over the invoices of a job, and returns the updated invoices. Invoices in the
 * payer's name are paid first. Each invoice gets the amount due on it, and the last one also gets the rest.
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
