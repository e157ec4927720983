import type { Custinvd } from '#database/rows';
import { amount, cents, sum, withoutTax } from '#values/money';

export type TaxedLine = Pick<Custinvd, 'cidvalue' | 'cidtax' | 'gstcode'>;

/** All amounts have two decimals and a point. */
export interface InvoiceTotals {
  /** With tax. */
  value: string;
  net: string;
  tax: string;
  /** The codes whose tax is above 0, in the order in which they first occur. */
  taxes: { code: string; tax: string }[];
  paid: string;
  /** With tax; below 0 when too much was paid. */
  due: string;
}

/**
 * The totals of one invoice, from its lines as they are stored: with the tax inside their values. Where only some of them
 * are listed, what is due is still that of `all`: so is what was paid.
 */
export function invoiceTotals(lines: readonly TaxedLine[], paid = '', all = lines): InvoiceTotals {
  // Each line counts as it is shown: a picked tax is stored with all its digits.
  const worthOf = (some: readonly TaxedLine[]) => sum(some.map(({ cidvalue }) => cents(cidvalue)));
  const taxOf = (some: readonly TaxedLine[]) => sum(some.map(({ cidtax }) => cents(cidtax)));
  const [value, tax] = [worthOf(lines), taxOf(lines)];
  const codes = new Set(lines.flatMap(({ gstcode }) => gstcode || []));
  const taxes = [...codes].flatMap((code) => {
    const own = taxOf(lines.filter(({ gstcode }) => gstcode === code));
    return own.gt(0) ? { code, tax: cents(own) } : [];
  });
  return {
    value: cents(value),
    net: withoutTax(value, tax),
    tax: cents(tax),
    taxes,
    paid: cents(paid),
    due: cents(worthOf(all).minus(amount(paid))),
  };
}
