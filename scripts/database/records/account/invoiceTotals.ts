import type { Decimal } from 'decimal.js';
import type { Charge } from '#database/rows';
import { groupBy } from '#values/lists';
import { sum, toTwoDecimals } from '#values/money';
import { isPricePending } from './prices';

export type ChargeLine = Pick<Charge, 'cidvalue' | 'cidtax' | 'gstcode' | 'cidtype' | 'cidrate'>;

/** A row below the lines of an invoice, such as "Total Due". All amounts have two decimals and a point. */
export interface TotalRow {
  kind: 'total' | 'tax' | 'otherDays' | 'paid' | 'due';
  desc: string;
  /** The amount with its tax. */
  value?: string;
  tax?: string;
  /** Whether the total isn't final, because the office hasn't set the price of a line yet. */
  isPending?: boolean;
}

/** Returns the sum of the prices of invoice lines, including tax. Each price is rounded to cents, as it is shown. */
const sumPrices = (lines: readonly Pick<Charge, 'cidvalue'>[]): Decimal =>
  sum(lines.map(({ cidvalue: price }) => toTwoDecimals(price)));

/** Returns the sum of the taxes of invoice lines. Each tax is rounded to cents, although it may be stored exactly. */
const sumTaxes = (lines: readonly Pick<Charge, 'cidtax'>[]): Decimal =>
  sum(lines.map(({ cidtax: tax }) => toTwoDecimals(tax)));

/** Returns the amount that is still to be paid for these invoice lines. It is negative if too much was paid. */
export const amountDueOf = (lines: readonly Pick<Charge, 'cidvalue'>[], paid: string): Decimal =>
  sumPrices(lines).minus(toTwoDecimals(paid));

/** Returns a row with the total tax for each tax code, such as "VAT". A code with a total of 0 or below has no row. */
function createTaxRows(lines: readonly ChargeLine[]): TotalRow[] {
  const linesByTaxCode = groupBy(lines, ({ gstcode: taxCode }) => taxCode);
  // Codes that are numbers are listed first, in ascending order. An object returns its keys in this order.
  return Object.entries(Object.fromEntries(linesByTaxCode)).flatMap(([taxCode, linesOfCode]) => {
    const tax = sumTaxes(linesOfCode);
    return taxCode && tax.gt(0) ? { kind: 'tax', desc: taxCode, tax: toTwoDecimals(tax) } : [];
  });
}

/**
 * Returns the rows below the lines of an invoice: the total, the taxes, the amount paid and the amount due. If the page
 * or report lists only one day, `lines` are the lines of this day, and `allLines` are the lines of the whole invoice.
 * The amount due always covers the whole invoice.
 */
export function invoiceTotals(lines: readonly ChargeLine[], paid = '', allLines = lines): TotalRow[] {
  const listedAmount = sumPrices(lines);
  const amountOfOtherDays = sumPrices(allLines).minus(listedAmount);
  return [
    {
      kind: 'total',
      desc: 'Total Charges',
      value: toTwoDecimals(listedAmount),
      tax: toTwoDecimals(sumTaxes(lines)),
      isPending: lines.some(isPricePending),
    },
    ...createTaxRows(lines),
    ...(allLines.length > lines.length
      ? [{ kind: 'otherDays', desc: 'Other Days (Inc Tax)', value: toTwoDecimals(amountOfOtherDays) } as const]
      : []),
    { kind: 'paid', desc: 'Amount Paid', value: toTwoDecimals(paid) },
    {
      kind: 'due',
      desc: 'Total Due',
      value: toTwoDecimals(amountDueOf(allLines, paid)),
      isPending: allLines.some(isPricePending),
    },
  ];
}
