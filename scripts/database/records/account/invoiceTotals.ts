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
  /** Includes the tax. */
  value?: string;
  tax?: string;
  /** The total isn't final, because the office hasn't set the price of a line yet. */
  isPending?: boolean;
}

/** Prices and taxes are rounded to cents before they are added, so that a total is the sum of what is shown. */
const sumPrices = (lines: readonly Pick<Charge, 'cidvalue'>[]): Decimal =>
  sum(lines.map(({ cidvalue: price }) => toTwoDecimals(price)));

const sumTaxes = (lines: readonly Pick<Charge, 'cidtax'>[]): Decimal =>
  sum(lines.map(({ cidtax: tax }) => toTwoDecimals(tax)));

/** The amount is negative if too much was paid. */
export const amountDueOf = (lines: readonly Pick<Charge, 'cidvalue'>[], paid: string): Decimal =>
  sumPrices(lines).minus(toTwoDecimals(paid));

function createTaxRows(lines: readonly ChargeLine[]): TotalRow[] {
  const linesByTaxCode = groupBy(lines, ({ gstcode: taxCode }) => taxCode);
  // Codes that are numbers come first, from the lowest one, because an object returns its keys in this order.
  return Object.entries(Object.fromEntries(linesByTaxCode)).flatMap(([taxCode, linesOfCode]) => {
    const tax = sumTaxes(linesOfCode);
    return taxCode && tax.gt(0) ? { kind: 'tax', desc: taxCode, tax: toTwoDecimals(tax) } : [];
  });
}

/**
 * If a page or report lists only one day, `lines` are those of this day, and `allLines` those of the whole invoice. The
 * amount due is always that of the whole invoice.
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
