import { Decimal } from 'decimal.js';
import type { Custinvd, Custinvh } from '#database/rows';
import { groupBy } from '#values/lists';
import { sum, toDecimal, toTwoDecimals } from '#values/money';
import { amountDueOf } from './invoiceTotals';

type Paid = Pick<Custinvh, 'cihdeposit' | 'cihreceipt'>;
type Charge = Pick<Custinvd, 'ciinv' | 'cidvalue'>;

/** Below 0 is what an invoice says already. */
export interface Payment {
  payer: string;
  paid: Decimal;
}

/** A receipt of the office includes the deposit. */
export const amountPaidOf = ({ cihreceipt, cihdeposit }: Paid): string =>
  toDecimal(cihreceipt).gt(0) ? cihreceipt : cihdeposit;

/** What is still to be paid on an invoice; below 0 when too much was paid. */
const dueOn = (invoice: Paid & Pick<Custinvh, 'ciinv'>, charges: readonly Charge[]): Decimal =>
  amountDueOf(
    charges.filter(({ ciinv }) => ciinv === invoice.ciinv),
    amountPaidOf(invoice),
  );

/** Whether an invoice is in this name: the office may write "Moreau/Mr Luc" for Mr Luc Moreau. */
const isOf = ({ cihname }: Pick<Custinvh, 'cihname'>, name: string): boolean =>
  !!name && cihname.replace(/^(.+)\/(.+)$/, '$2 $1') === name;

/** The invoices with more payments: each gets what is due on it, those in the payer's name first, the last the rest. */
export function distributePayments<I extends Paid & Pick<Custinvh, 'ciinv' | 'cihname'>>(
  invoices: readonly I[],
  charges: readonly Charge[],
  payments: readonly Payment[],
): I[] {
  const result = [...invoices];
  for (const [payer, own] of groupBy(payments, (one) => one.payer)) {
    let left = sum(own.map((one) => one.paid));
    const inTurn = result.toSorted((a, b) => Number(isOf(b, payer)) - Number(isOf(a, payer)));
    for (const [place, invoice] of inTurn.entries()) {
      const paid = toDecimal(amountPaidOf(invoice));
      const due = Decimal.max(0, dueOn(invoice, charges));
      // Where less was paid than the office believes, an invoice gives back no more than it has.
      const share = place === inTurn.length - 1 ? left : Decimal.max(paid.neg(), Decimal.min(left, due));
      left = left.minus(share);
      if (!share.isZero())
        result[result.indexOf(invoice)] = { ...invoice, cihdeposit: toTwoDecimals(paid.plus(share)), cihreceipt: '' };
    }
  }
  return result;
}
