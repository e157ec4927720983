import type { Costs, Costsh, Custinvd, Custinvh } from '#database/rows';
import { paidOf } from '#records/account/paid';
import { isPendingCharge, isUnpriced } from '#records/account/prices';
import { UNPRICED } from '#records/items/adding/itemFigures';
import { amount, cents, withoutTax } from '#values/money';
import { varcheck } from '#values/varcheck';
import { type InvoiceTotals, invoiceTotals } from './invoiceTotals';

/** A row of the account list, of an invoice or of a cost option. Amounts are as stored: with their tax. */
export interface AccountRow {
  kind: 'line' | 'oneLine' | 'noCharges' | 'total' | 'tax' | 'paid' | 'due';
  /** The invoice's `ciinv`, or the option's `chid`. */
  group: string;
  desc: string;
  tableID?: number;
  dateiso?: string;
  qty?: string;
  rate?: string;
  rateTax?: string;
  value?: string;
  tax?: string;
  /** A line that waits for the office's price, or a sum over such a line. */
  isPending?: boolean;
}

/** A row's value or rate as the list shows it; nothing where the row has none. */
export function calcVal(row: AccountRow, incTax: boolean, type?: 'Rate'): string {
  if (isUnpriced(row)) return UNPRICED;
  const [value, tax] = type ? [row.rate, row.rateTax] : [row.value, row.tax];
  if (value === undefined || value === 'HIDE') return '';
  return incTax ? cents(value) : withoutTax(value, tax);
}

const chargeRow = (line: Custinvd): AccountRow => ({
  kind: 'line',
  group: line.ciinv,
  tableID: line.tableID,
  desc: line.ciddesc,
  dateiso: line.ciddateiso,
  qty: line.cidqty,
  rate: line.cidrate,
  rateTax: line.cidratetax,
  value: line.cidvalue,
  tax: line.cidtax,
  isPending: isPendingCharge(line),
});

const costRow = (line: Costs): AccountRow => ({
  kind: 'line',
  group: line.chid,
  tableID: line.tableID,
  desc: line.costsdesc,
  qty: line.costsqtyest,
  rate: line.costspricerate,
  rateTax: line.costspriceratetax,
  value: line.costspriceest,
  tax: line.costspricetax,
  isPending: isUnpriced({ rate: line.costspricerate, value: line.costspriceest }),
});

const totalRow = (group: string, { value, tax }: InvoiceTotals, isPending: boolean): AccountRow => ({
  kind: 'total',
  group,
  desc: 'Total Charges',
  value,
  tax,
  isPending,
});

const codeRank = ({ code }: { code: string }): number => (/^\d+$/.test(code) ? Number(code) : Number.MAX_VALUE);

const taxRows = (group: string, { taxes }: InvoiceTotals): AccountRow[] =>
  taxes.toSorted((a, b) => codeRank(a) - codeRank(b)).map(({ code, tax }) => ({ kind: 'tax', group, desc: code, tax }));

function paymentRows(group: string, { paid, due }: InvoiceTotals, isPending: boolean): AccountRow[] {
  if (amount(paid).lte(0)) return [];
  return [
    { kind: 'paid', group, desc: 'Amount Paid', value: paid },
    { kind: 'due', group, desc: 'Total Due', value: amount(due).lt(0) ? '0.00' : due, isPending },
  ];
}

function oneLineRow({ ciinv: group, cihonedesc: desc }: Custinvh, folded: readonly Custinvd[]): AccountRow {
  const { value, tax } = invoiceTotals(folded);
  const isPending = folded.some(isPendingCharge);
  return { kind: 'oneLine', group, desc, qty: '1', rate: value, rateTax: tax, value, tax, isPending };
}

/** The rows of an invoice, from its lines in their order, perhaps of one day only. With `showOne`, the marked lines stand as one. */
export function invoiceRows(header: Custinvh, all: readonly Custinvd[], showOne: boolean, day = ''): AccountRow[] {
  const { ciinv: group } = header;
  const lines = day ? all.filter(({ ciddateiso }) => ciddateiso === day) : all;
  if (!lines.length) return [{ kind: 'noCharges', group, desc: 'No Charges Listed' }];
  const isFolded = ({ cidone }: Custinvd) => showOne && varcheck.match(cidone, 'yes');
  const folded = lines.filter(isFolded);
  const totals = invoiceTotals(lines, paidOf(header), all);
  return [
    ...(folded.length ? [oneLineRow(header, folded)] : []),
    ...lines.filter((line) => !isFolded(line)).map(chargeRow),
    totalRow(group, totals, lines.some(isPendingCharge)),
    ...taxRows(group, totals),
    ...paymentRows(group, totals, all.some(isPendingCharge)),
  ];
}

const place = ({ costssort }: Costs): number => Number.parseInt(costssort, 10) || 0;

/** The rows of a cost option, from its lines in any order. */
export function optionRows({ chid: group }: Costsh, lines: readonly Costs[]): AccountRow[] {
  const sorted = lines.toSorted((a, b) => place(a) - place(b));
  const rows = sorted.map(costRow);
  const totals = invoiceTotals(
    sorted.map(({ costspriceest: cidvalue, costspricetax: cidtax, gstcode }) => ({ cidvalue, cidtax, gstcode })),
  );
  const waits = rows.some(({ isPending }) => isPending);
  return [...rows, ...taxRows(group, totals), totalRow(group, totals, waits)];
}
