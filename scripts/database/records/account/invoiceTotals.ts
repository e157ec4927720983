import type { Decimal } from 'decimal.js';
import type { Custinvd } from '#database/rows';
import { groupBy } from '#values/lists';
import { sum, toTwoDecimals } from '#values/money';
import { isPricePending } from './prices';

export type ChargeLine = Pick<Custinvd, 'cidvalue' | 'cidtax' | 'gstcode' | 'cidtype' | 'cidrate'>;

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

/** Adds up the amounts as they are shown, with two decimals. A tax may be stored with more digits. */
const sumColumn = <C extends 'cidvalue' | 'cidtax'>(lines: readonly Pick<Custinvd, C>[], column: C): Decimal =>
  sum(lines.map((line) => toTwoDecimals(line[column])));

/** Returns what is still to be paid, including tax. It is below 0 if too much was paid. */
export const amountDueOf = (lines: readonly Pick<Custinvd, 'cidvalue'>[], paid: string): Decimal =>
  sumColumn(lines, 'cidvalue').minus(toTwoDecimals(paid));

/** Returns a row with the sum for each tax code. A code with a sum of 0 or below has no row. */
function createTaxRows(lines: readonly ChargeLine[]): TotalRow[] {
  const linesByTaxCode = groupBy(lines, ({ gstcode }) => gstcode);
  // As an object, because it sorts codes that are whole numbers by their value, and before all others.
  return Object.entries(Object.fromEntries(linesByTaxCode)).flatMap(([taxCode, linesOfCode]) => {
    const tax = sumColumn(linesOfCode, 'cidtax');
    return taxCode && tax.gt(0) ? { kind: 'tax', desc: taxCode, tax: toTwoDecimals(tax) } : [];
  });
}

/**
 * Returns the rows below the lines of an invoice, for the screen and for reports: total, taxes, paid and due. If only
 * the lines of one day are listed, `allLines` are those of the whole invoice, because the customer pays for all of
 * them.
 */
export function invoiceTotals(lines: readonly ChargeLine[], paid = '', allLines = lines): TotalRow[] {
  const listedAmount = sumColumn(lines, 'cidvalue');
  const amountOfOtherDays = sumColumn(allLines, 'cidvalue').minus(listedAmount);
  return [
    {
      kind: 'total',
      desc: 'Total Charges',
      value: toTwoDecimals(listedAmount),
      tax: toTwoDecimals(sumColumn(lines, 'cidtax')),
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
