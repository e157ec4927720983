import type { Costs, Costsh, Custinvd, Custinvh } from '#database/rows';
import { type ChargeLine, invoiceTotals, type TotalRow } from '#records/account/invoiceTotals';
import { amountPaidOf } from '#records/account/paid';
import { hasNoPrice, isPricePending } from '#records/account/prices';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
import { formatRate, toDecimal, toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';

/** A row of an invoice or of a cost option, on the screen and on paper. Amounts are as stored: with their tax. */
export interface AccountRow extends Omit<TotalRow, 'kind'> {
  kind: TotalRow['kind'] | 'line' | 'oneLine' | 'noCharges';
  /** The invoice's `ciinv`, or the option's `chid`. */
  group: string;
  tableID?: number;
  dateiso?: string;
  qty?: string;
  rate?: string;
  rateTax?: string;
}

/** A row's value or rate as it is shown; nothing where the row has none. */
export function calcVal(row: AccountRow, incTax: boolean, type?: 'Rate'): string {
  if (hasNoPrice(row)) return PRICE_PENDING;
  const [value, tax] = type ? [row.rate, row.rateTax] : [row.value, row.tax];
  if (value === undefined) return '';
  return (type ? formatRate : toTwoDecimals)(incTax ? value : toDecimal(value).minus(toTwoDecimals(tax ?? '')));
}

type Line = ChargeLine & Pick<Custinvd, 'ciinv' | 'tableID' | 'ciddesc' | 'cidqty' | 'cidratetax'> & Partial<Custinvd>;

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

function oneLineRow({ ciinv: group, cihonedesc: desc }: Custinvh, folded: readonly Custinvd[]): AccountRow {
  const [{ value, tax, isPending } = {} as TotalRow] = invoiceTotals(folded);
  return { kind: 'oneLine', group, desc, qty: '1', rate: value, rateTax: tax, value, tax, isPending };
}

/** The rows of an invoice, from its lines in their order, perhaps of one day only. With `showOne`, the marked lines stand as one. */
export function invoiceRows(header: Custinvh, all: readonly Custinvd[], showOne: boolean, day = ''): AccountRow[] {
  const { ciinv: group } = header;
  const lines = day ? all.filter(({ ciddateiso }) => ciddateiso === day) : all;
  if (!lines.length) return [{ kind: 'noCharges', group, desc: 'No Charges Listed' }];
  const isFolded = ({ cidone }: Custinvd) => showOne && varcheck.match(cidone, 'yes');
  const folded = lines.filter(isFolded);
  return [
    ...(folded.length ? [oneLineRow(header, folded)] : []),
    ...lines.filter((line) => !isFolded(line)).map(lineRow),
    ...invoiceTotals(lines, amountPaidOf(header), all).map((row) => ({ ...row, group })),
  ];
}

/** The same on the account page: what is due stands there once something was paid, and who has paid too much owes nothing. */
export function accountPageRows(
  header: Custinvh,
  ...lines: [all: readonly Custinvd[], showOne: boolean, day?: string]
) {
  const isPaid = toDecimal(amountPaidOf(header)).gt(0);
  return invoiceRows(header, ...lines).flatMap((row) => {
    if (row.kind === 'due' && toDecimal(row.value).lt(0)) return { ...row, value: '0.00' };
    return isPaid || !['otherDays', 'paid', 'due'].includes(row.kind) ? row : [];
  });
}

const place = ({ costssort }: Costs): number => Number.parseInt(costssort, 10) || 0;

/** A cost is a charge in other columns. */
const asCharge = (line: Costs): Line => ({
  ciinv: line.chid,
  tableID: line.tableID,
  ciddesc: line.costsdesc,
  cidtype: 'I',
  cidqty: line.costsqtyest,
  cidrate: line.costspricerate,
  cidratetax: line.costspriceratetax,
  cidvalue: line.costspriceest,
  cidtax: line.costspricetax,
  gstcode: line.gstcode,
});

/** The rows of a cost option, from its lines in any order. Nothing is paid for an offer: it ends in its total. */
export function costOptionRows({ chid: group }: Costsh, costs: readonly Costs[]): AccountRow[] {
  const lines = costs.toSorted((a, b) => place(a) - place(b)).map(asCharge);
  const totals = invoiceTotals(lines).map((row) => ({ ...row, group }));
  const ofKind = (kind: TotalRow['kind']) => totals.filter((row) => row.kind === kind);
  return [...lines.map(lineRow), ...ofKind('tax'), ...ofKind('total')];
}
