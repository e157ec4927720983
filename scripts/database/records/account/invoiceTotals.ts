import type { Decimal } from 'decimal.js';
import type { Custinvd } from '#database/rows';
import { groupBy } from '#values/lists';
import { sum, toTwoDecimals } from '#values/money';
import { isPricePending } from './prices';

export type ChargeLine = Pick<Custinvd, 'cidvalue' | 'cidtax' | 'gstcode' | 'cidtype' | 'cidrate'>;

/** A row beneath the lines of an invoice. All amounts have two decimals and a point. */
export interface TotalRow {
  kind: 'total' | 'tax' | 'otherDays' | 'paid' | 'due';
  desc: string;
  /** With its tax. */
  value?: string;
  tax?: string;
  /** A sum over a line that waits for the office's price. */
  isPending?: boolean;
}

/** Each line counts as it is shown: a picked tax is stored with all its digits. */
const total = <C extends 'cidvalue' | 'cidtax'>(lines: readonly Pick<Custinvd, C>[], column: C): Decimal =>
  sum(lines.map((line) => toTwoDecimals(line[column])));

/** What is still to be paid, tax included; below 0 when too much was paid. */
export const amountDueOf = (lines: readonly Pick<Custinvd, 'cidvalue'>[], paid: string): Decimal =>
  total(lines, 'cidvalue').minus(toTwoDecimals(paid));

function taxRows(lines: readonly ChargeLine[]): TotalRow[] {
  // An object has the codes that are whole numbers in their order, before all others.
  return Object.entries(Object.fromEntries(groupBy(lines, ({ gstcode }) => gstcode))).flatMap(([desc, own]) => {
    const tax = total(own, 'cidtax');
    return desc && tax.gt(0) ? { kind: 'tax', desc, tax: toTwoDecimals(tax) } : [];
  });
}

/**
 * What an invoice comes to, for screen and paper, from its lines as they are stored: with the tax inside their values.
 * It ends in what is to be paid for `all` of them, also where only those of one day are listed.
 */
export function invoiceTotals(lines: readonly ChargeLine[], paid = '', all = lines): TotalRow[] {
  const [listed, whole] = [total(lines, 'cidvalue'), total(all, 'cidvalue')];
  return [
    {
      kind: 'total',
      desc: 'Total Charges',
      value: toTwoDecimals(listed),
      tax: toTwoDecimals(total(lines, 'cidtax')),
      isPending: lines.some(isPricePending),
    },
    ...taxRows(lines),
    ...(all.length > lines.length
      ? [{ kind: 'otherDays', desc: 'Other Days (Inc Tax)', value: toTwoDecimals(whole.minus(listed)) } as const]
      : []),
    { kind: 'paid', desc: 'Amount Paid', value: toTwoDecimals(paid) },
    {
      kind: 'due',
      desc: 'Total Due',
      value: toTwoDecimals(amountDueOf(all, paid)),
      isPending: all.some(isPricePending),
    },
  ];
}
