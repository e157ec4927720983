import type { Custinvd } from '#database/rows';
import { invoiceTotals, type TaxedLine } from '#forms/account/invoiceTotals';
import { isPendingCharge, isUnpriced } from '#records/account/prices';
import { UNPRICED } from '#records/items/adding/itemFigures';
import { amount, cents, withoutTax } from '#values/money';
import { varcheck } from '#values/varcheck';

export type ChargeLine = TaxedLine &
  Pick<Custinvd, 'ciddesc' | 'ciddateiso' | 'cidqty' | 'cidrate' | 'cidratetax' | 'cidtype'>;

/** Amounts have two decimals; a missing one is an empty cell. */
export interface ChargeRow {
  ciddesc: string;
  ciddateiso?: string;
  cidqty?: string;
  cidrate?: string;
  cidvalue?: string;
  cidtax?: string;
  totalLine?: true;
  /** A sum over a line that waits for the office's price. */
  isPending?: boolean;
}

export interface TaxDisplay {
  isExTax: boolean;
  /** The label of a part that is split off each tax, the fraction that stays, and a label for what stays. */
  taxsubset?: string;
}

function lineRow(line: ChargeLine, isExTax: boolean): ChargeRow {
  const { ciddesc, ciddateiso, cidrate: rate, cidvalue: value } = line;
  const known = { ciddesc, ciddateiso, cidqty: cents(line.cidqty) };
  if (isUnpriced({ rate, value })) return { ...known, cidrate: UNPRICED, cidvalue: UNPRICED };
  return {
    ...known,
    cidrate: withoutTax(rate, isExTax ? line.cidratetax : 0),
    cidvalue: withoutTax(value, isExTax ? line.cidtax : 0),
    cidtax: varcheck.isNum(line.cidtax) ? cents(line.cidtax) : undefined,
  };
}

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

/** The lines of one invoice, perhaps of one day only, and beneath them its total, its taxes, what was paid and what is due. */
export function chargeRows(all: readonly ChargeLine[], deposit: string, display: TaxDisplay, day = ''): ChargeRow[] {
  const lines = day ? all.filter(({ ciddateiso }) => ciddateiso === day) : all;
  if (!lines.length) return [];
  const { value, net, tax, taxes, paid, due } = invoiceTotals(lines, deposit, all);
  const totals: ChargeRow[] = [
    {
      ciddesc: 'Total Charges',
      cidvalue: display.isExTax ? net : value,
      cidtax: Number(tax) ? tax : undefined,
      isPending: lines.some(isPendingCharge),
    },
    ...taxRows(taxes, display.taxsubset),
    { ciddesc: 'Amount Paid', cidvalue: paid },
    { ciddesc: 'Amount Due', cidvalue: due, isPending: all.some(isPendingCharge) },
  ];
  return [
    ...lines.map((line) => lineRow(line, display.isExTax)),
    ...totals.map((row) => ({ ...row, totalLine: true as const })),
  ];
}
