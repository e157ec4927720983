import type { AccountRow } from '#forms/account/accountRows';
import { subtractTax, toDecimal, toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';

/**
 * Replaces each tax row of an invoice by two rows, for example for a federal tax and a state tax. The setting
 * "State,0.4,Federal" prints 40% of the tax as "Federal" and the other 60% as "State". Without the third part, the
 * first row keeps its own label.
 */
export function splitTaxes(rows: readonly AccountRow[], taxsubset = ''): readonly AccountRow[] {
  const [otherLabel = '', fraction, mainLabel] = taxsubset.split(',');
  const taxRows = rows.filter(({ kind }) => kind === 'tax');
  if (fraction === undefined || !taxRows[0]) return rows;
  const mainTaxOf = (tax?: string) =>
    varcheck.isNum(fraction.trim()) ? toTwoDecimals(toDecimal(tax).times(toDecimal(fraction.trim()))) : undefined;
  // Subtract the rounded part, so that both parts add up to the tax.
  const otherTaxOf = (tax?: string) => mainTaxOf(tax) && subtractTax(tax, mainTaxOf(tax));
  return rows.toSpliced(
    rows.indexOf(taxRows[0]),
    taxRows.length,
    ...taxRows.map((row) => ({ ...row, desc: mainLabel ?? row.desc, tax: mainTaxOf(row.tax) })),
    ...taxRows.map((row) => ({ ...row, desc: otherLabel, tax: otherTaxOf(row.tax) })),
  );
}
