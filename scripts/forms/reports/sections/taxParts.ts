import type { AccountRow } from '#forms/account/accountRows';
import { subtractTax, toDecimal, toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';

/**
 * With "State,0.4,Federal" in `taxsubset`, 40% of each tax are "Federal" and 60% "State". Without "Federal", the first
 * row keeps its label.
 */
export function splitTaxes(rows: readonly AccountRow[], taxsubset = ''): readonly AccountRow[] {
  const [otherLabel = '', fraction, mainLabel] = taxsubset.split(',');
  const taxRows = rows.filter(({ kind }) => kind === 'tax');
  if (fraction === undefined || !taxRows[0]) return rows;
  const mainFraction = fraction.trim();
  const mainTaxOf = (tax?: string) =>
    varcheck.isNum(mainFraction) ? toTwoDecimals(toDecimal(tax).times(toDecimal(mainFraction))) : undefined;
  // Subtract the rounded main tax, so that both taxes add up to the total.
  const otherTaxOf = (tax?: string) => mainTaxOf(tax) && subtractTax(tax, mainTaxOf(tax));
  return rows.toSpliced(
    rows.indexOf(taxRows[0]),
    taxRows.length,
    ...taxRows.map((row) => ({ ...row, desc: mainLabel ?? row.desc, tax: mainTaxOf(row.tax) })),
    ...taxRows.map((row) => ({ ...row, desc: otherLabel, tax: otherTaxOf(row.tax) })),
  );
}
