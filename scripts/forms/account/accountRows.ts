import type { Costs, Costsh, Custinvd, Custinvh } from '#database/rows';
import { type ChargeLine, invoiceTotals, type TotalRow } from '#records/account/invoiceTotals';
import { amountPaidOf } from '#records/account/paid';
import { hasNoPrice, isPricePending } from '#records/account/prices';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { formatRate, toDecimal, toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';

/** A row of an invoice or of a cost option, on the account page and in reports. All amounts include their tax. */
export interface AccountRow extends Omit<TotalRow, 'kind'> {
  kind: TotalRow['kind'] | 'line' | 'oneLine' | 'noCharges';
  /** The key of the invoice (`ciinv`) or of the cost option (`chid`). */
  group: string;
  tableID?: number;
  dateiso?: string;
  qty?: string;
  /** The price of one. */
  rate?: string;
  rateTax?: string;
}

/**
 * Returns the value of a row as it is shown, or with 'Rate' the price of one. The text is empty if the row has none,
 * and "---" if the price is still missing.
 */
export function calcVal(row: AccountRow, incTax: boolean, type?: 'Rate'): string {
  if (hasNoPrice(row)) return PRICE_PENDING;
  const [valueWithTax, tax] = type ? [row.rate, row.rateTax] : [row.value, row.tax];
  if (valueWithTax === undefined) return '';
  const value = incTax ? valueWithTax : toDecimal(valueWithTax).minus(toTwoDecimals(tax ?? ''));
  return (type ? formatRate : toTwoDecimals)(value);
}

type Line = ChargeLine & Pick<Custinvd, 'ciinv' | 'tableID' | 'ciddesc' | 'cidqty' | 'cidratetax'> & Partial<Custinvd>;

/** Returns the row that shows a single charge. */
const lineRow = (line: Line): AccountRow => ({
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
  isPending: isPricePending(line),
});

/** Returns one row in place of several lines, with their total as its price. */
function oneLineRow({ ciinv: group, cihonedesc: desc }: Custinvh, lines: readonly Custinvd[]): AccountRow {
  const [{ value, tax, isPending } = {} as TotalRow] = invoiceTotals(lines);
  return { kind: 'oneLine', group, desc, qty: '1', rate: value, rateTax: tax, value, tax, isPending };
}

/**
 * Returns the rows of an invoice: its lines, then its totals. With `showOne`, the lines that the office has marked for
 * this (`cidone`) are shown as one row. With a day, only the lines of that day are listed.
 */
export function invoiceRows(
  invoice: Custinvh,
  allLines: readonly Custinvd[],
  showOne: boolean,
  day = '',
): AccountRow[] {
  const { ciinv: group } = invoice;
  const lines = day ? allLines.filter(({ ciddateiso }) => ciddateiso === day) : allLines;
  if (!lines.length) return [{ kind: 'noCharges', group, desc: 'No Charges Listed' }];
  const isCollapsed = ({ cidone }: Custinvd) => showOne && varcheck.match(cidone, 'yes');
  const collapsedLines = lines.filter(isCollapsed);
  return [
    ...(collapsedLines.length ? [oneLineRow(invoice, collapsedLines)] : []),
    ...lines.filter((line) => !isCollapsed(line)).map(lineRow),
    ...invoiceTotals(lines, amountPaidOf(invoice), allLines).map((row) => ({ ...row, group })),
  ];
}

/**
 * Returns the rows of an invoice for the account page. Unlike in a report, the amount due is only shown if something
 * was paid. If the customer has paid too much, it is 0.00.
 */
export function accountPageRows(
  invoice: Custinvh,
  ...options: [allLines: readonly Custinvd[], showOne: boolean, day?: string]
) {
  const isPaid = toDecimal(amountPaidOf(invoice)).gt(0);
  return invoiceRows(invoice, ...options).flatMap((row) => {
    if (row.kind === 'due' && toDecimal(row.value).lt(0)) return { ...row, value: '0.00' };
    return isPaid || !['otherDays', 'paid', 'due'].includes(row.kind) ? row : [];
  });
}

const sortNumberOf = ({ costssort }: Costs): number => Number.parseInt(costssort, 10) || 0;

/** Returns the line of a cost option with the columns of a charge, so that both can be handled in the same way. */
const toCharge = (cost: Costs): Line => ({
  ciinv: cost.chid,
  tableID: cost.tableID,
  ciddesc: cost.costsdesc,
  cidtype: 'I',
  cidqty: cost.costsqtyest,
  cidrate: cost.costspricerate,
  cidratetax: cost.costspriceratetax,
  cidvalue: cost.costspriceest,
  cidtax: cost.costspricetax,
  gstcode: cost.gstcode,
});

/**
 * Returns the rows of a cost option: its lines, the taxes and the total. Payments are left out, because it is only an
 * offer.
 */
export function costOptionRows({ chid: group }: Costsh, costs: readonly Costs[]): AccountRow[] {
  const lines = costs.toSorted((a, b) => sortNumberOf(a) - sortNumberOf(b)).map(toCharge);
  const totals = invoiceTotals(lines).map((row) => ({ ...row, group }));
  const totalsOfKind = (kind: TotalRow['kind']) => totals.filter((row) => row.kind === kind);
  return [...lines.map(lineRow), ...totalsOfKind('tax'), ...totalsOfKind('total')];
}
