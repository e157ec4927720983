import type { AccountRow } from '#forms/account/accountRows';
import { subtractTax, toDecimal, toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';

/**
 * The rows with each tax in two parts: the setting has the label of the part that is split off, the fraction that stays,
 * and perhaps a label for what stays.
 */
export function splitTaxes(rows: readonly AccountRow[], taxsubset = ''): readonly AccountRow[] {
  const [splitOff = '', fraction, label] = taxsubset.split(',');
  const taxes = rows.filter(({ kind }) => kind === 'tax');
  if (fraction === undefined || !taxes[0]) return rows;
  // The rest is taken from the rounded part, so that the two add up to the cent.
  const stays = (tax?: string) =>
    varcheck.isNum(fraction.trim()) ? toTwoDecimals(toDecimal(tax).times(toDecimal(fraction.trim()))) : undefined;
  return rows.toSpliced(
    rows.indexOf(taxes[0]),
    taxes.length,
    ...taxes.map((row) => ({ ...row, desc: label ?? row.desc, tax: stays(row.tax) })),
    ...taxes.map((row) => ({ ...row, desc: splitOff, tax: stays(row.tax) && subtractTax(row.tax, stays(row.tax)) })),
  );
}
