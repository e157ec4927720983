import { Decimal } from 'decimal.js';
import type { Custinvd, Custinvh } from '#database/rows';
import { groupBy } from '#values/lists';
import { sum, toDecimal, toTwoDecimals } from '#values/money';
import { amountDueOf } from './invoiceTotals';

type PaidColumns = Pick<Custinvh, 'cihdeposit' | 'cihreceipt'>;
type Charge = Pick<Custinvd, 'ciinv' | 'cidvalue'>;

/** An amount that a customer has paid. It is negative if the amount is already included in an invoice. */
export interface Payment {
  payer: string;
  amount: Decimal;
}

/** Returns what was paid on an invoice. If the office has entered a receipt, it includes the deposit. */
export const amountPaidOf = ({ cihreceipt, cihdeposit }: PaidColumns): string =>
  toDecimal(cihreceipt).gt(0) ? cihreceipt : cihdeposit;

/** Returns what is still to be paid on an invoice. It is below 0 if too much was paid. */
const amountDueOn = (invoice: PaidColumns & Pick<Custinvh, 'ciinv'>, charges: readonly Charge[]): Decimal =>
  amountDueOf(
    charges.filter(({ ciinv }) => ciinv === invoice.ciinv),
    amountPaidOf(invoice),
  );

/** Whether an invoice is for this person. The office may write "Moreau/Mr Luc" for "Mr Luc Moreau". */
const isForPayer = ({ cihname }: Pick<Custinvh, 'cihname'>, payer: string): boolean =>
  !!payer && cihname.replace(/^(.+)\/(.+)$/, '$2 $1') === payer;

/**
 * Adds payments to a job's invoices, and returns the invoices. Each invoice gets what is due on it, first those in the
 * payer's name. What is left goes to the last one.
 */
export function distributePayments<I extends PaidColumns & Pick<Custinvh, 'ciinv' | 'cihname'>>(
  invoices: readonly I[],
  charges: readonly Charge[],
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
      // A negative amount corrects the office. It can't take more from an invoice than was paid on it.
      const share = isLast ? remainingAmount : Decimal.max(paidBefore.neg(), Decimal.min(remainingAmount, due));
      remainingAmount = remainingAmount.minus(share);
      if (share.isZero()) continue;
      const cihdeposit = toTwoDecimals(paidBefore.plus(share));
      result[result.indexOf(invoice)] = { ...invoice, cihdeposit, cihreceipt: '' };
    }
  }
  return result;
}
