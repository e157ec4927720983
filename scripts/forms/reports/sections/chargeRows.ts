import type { Custinvd } from '#database/rows';
import { invoiceTotals, type TaxedLine } from '#forms/account/invoiceTotals';
import { amount, cents, withoutTax } from '#values/money';
import { varcheck } from '#values/varcheck';

export type ChargeLine = TaxedLine & Pick<Custinvd, 'ciddesc' | 'ciddateiso' | 'cidqty' | 'cidrate' | 'cidratetax'>;

/** Amounts have two decimals; a missing one is an empty cell. */
export interface ChargeRow {
  ciddesc: string;
  ciddateiso?: string;
  cidqty?: string;
  cidrate?: string;
  cidvalue?: string;
  cidtax?: string;
  totalLine?: true;
}

export interface TaxDisplay {
  isExTax: boolean;
  /** The label of a part that is split off each tax, the fraction that stays, and a label for what stays. */
  taxsubset?: string;
}

const lineRow = (line: ChargeLine, isExTax: boolean): ChargeRow => ({
  ciddesc: line.ciddesc,
  ciddateiso: line.ciddateiso,
  cidqty: cents(line.cidqty),
  cidrate: withoutTax(line.cidrate, isExTax ? line.cidratetax : 0),
  cidvalue: withoutTax(line.cidvalue, isExTax ? line.cidtax : 0),
  cidtax: varcheck.isNum(line.cidtax) ? cents(line.cidtax) : undefined,
});

function taxRows(taxes: readonly { code: string; tax: string }[], taxsubset = ''): ChargeRow[] {
  const [splitOff = '', fraction, label] = taxsubset.split(',');
  if (fraction === undefined) return taxes.map(({ code, tax }) => ({ ciddesc: code, cidtax: tax }));
  // The rest is taken from the rounded part, so that the two add up to the cent.
  const stays = (tax: string) =>
    varcheck.isNum(fraction.trim()) ? cents(amount(tax).times(amount(fraction.trim()))) : undefined;
  return [
    ...taxes.map(({ code, tax }) => ({ ciddesc: label ?? code, cidtax: stays(tax) })),
    ...taxes.map(({ tax }) => ({ ciddesc: splitOff, cidtax: stays(tax) && withoutTax(tax, stays(tax)) })),
  ];
}

/** The lines of one invoice, and beneath them its total, its taxes, what was paid and what is due. */
export function chargeRows(lines: readonly ChargeLine[], deposit: string, display: TaxDisplay): ChargeRow[] {
  const { value, net, tax, taxes, paid, due } = invoiceTotals(lines, deposit);
  const totals: ChargeRow[] = [
    { ciddesc: 'Total Charges', cidvalue: display.isExTax ? net : value, cidtax: Number(tax) ? tax : undefined },
    ...taxRows(taxes, display.taxsubset),
    { ciddesc: 'Amount Paid', cidvalue: paid },
    { ciddesc: 'Amount Due', cidvalue: due },
  ];
  return [
    ...lines.map((line) => lineRow(line, display.isExTax)),
    ...totals.map((row) => ({ ...row, totalLine: true as const })),
  ];
}
