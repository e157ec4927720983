import { Decimal } from 'decimal.js';
import type { Custinvd, Custinvh } from '#database/rows';
import { amount, cents } from '#values/money';
import { dueOf } from './invoiceTotals';

type Paid = Pick<Custinvh, 'cihdeposit' | 'cihreceipt'>;
type Charge = Pick<Custinvd, 'ciinv' | 'cidvalue'>;

/** A receipt of the office includes the deposit. */
export const paidOf = ({ cihreceipt, cihdeposit }: Paid): string =>
  amount(cihreceipt).gt(0) ? cihreceipt : cihdeposit;

/** What is still to be paid on an invoice; below 0 when too much was paid. */
const dueOn = (invoice: Paid & Pick<Custinvh, 'ciinv'>, charges: readonly Charge[]): Decimal =>
  dueOf(
    charges.filter(({ ciinv }) => ciinv === invoice.ciinv),
    paidOf(invoice),
  );

/** The invoices with what was paid besides: each gets what is due on it, the last the rest. */
export function withPaid<I extends Paid & Pick<Custinvh, 'ciinv'>>(
  invoices: readonly I[],
  charges: readonly Charge[],
  besides: Decimal,
): I[] {
  let left = besides;
  return invoices.map((invoice, place) => {
    const paid = amount(paidOf(invoice));
    const due = Decimal.max(0, dueOn(invoice, charges));
    // Where less was paid than the office believes, an invoice gives back no more than it has.
    const share = place === invoices.length - 1 ? left : Decimal.max(paid.neg(), Decimal.min(left, due));
    left = left.minus(share);
    return share.isZero() ? invoice : { ...invoice, cihdeposit: cents(paid.plus(share)), cihreceipt: '' };
  });
}
