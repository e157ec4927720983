import { Decimal } from 'decimal.js';
import type { Custinvd, Custinvh } from '#database/rows';
import { amount, cents } from '#values/money';
import { dueOf } from './invoiceTotals';

type Paid = Pick<Custinvh, 'cihdeposit' | 'cihreceipt'>;
type Charge = Pick<Custinvd, 'ciinv' | 'cidvalue'>;

/** A receipt of the office includes the deposit. */
export const paidOf = ({ cihreceipt, cihdeposit }: Paid): string =>
  amount(cihreceipt).gt(0) ? cihreceipt : cihdeposit;

/** The invoices with so much more paid: each gets what is due on it, the last the rest. */
export function withPaid<I extends Paid & Pick<Custinvh, 'ciinv'>>(
  invoices: readonly I[],
  charges: readonly Charge[],
  more: Decimal,
): I[] {
  let left = more;
  return invoices.map((invoice, place) => {
    const paid = amount(paidOf(invoice));
    const own = charges.filter(({ ciinv }) => ciinv === invoice.ciinv);
    const due = Decimal.max(0, dueOf(own, paidOf(invoice)));
    // Where less was paid than the office believes, an invoice gives back no more than it has.
    const share = place === invoices.length - 1 ? left : Decimal.max(paid.neg(), Decimal.min(left, due));
    left = left.minus(share);
    return share.isZero() ? invoice : { ...invoice, cihdeposit: cents(paid.plus(share)), cihreceipt: '' };
  });
}
