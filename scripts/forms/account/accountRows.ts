import type { Charge, CostLine, CostOption, InvoiceHeader } from '#database/rows';
import { type ChargeLine, invoiceTotals, type TotalRow } from '#records/account/invoiceTotals';
import { amountPaidOf } from '#records/account/paid';
import { hasNoPrice, isPricePending } from '#records/account/prices';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { formatRate, toDecimal, toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';

/** A row of an invoice or of a cost option, on the account page and in reports. All amounts include their tax. */
export interface AccountRow extends Omit<TotalRow, 'kind'> {
  /** Besides the totals: a single charge ("line"), or several charges that are shown as one ("oneLine"). */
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
 * Returns "---" if the office still has to set the price, and an empty text if a row of this kind has none. For
 * example, a total has no price of one piece ('Rate').
 */
export function calcVal(row: AccountRow, includesTax: boolean, priceType?: 'Rate'): string {
  if (hasNoPrice(row)) return PRICE_PENDING;
  const [valueWithTax, tax] = priceType ? [row.rate, row.rateTax] : [row.value, row.tax];
  if (valueWithTax === undefined) return '';
  const value = includesTax ? valueWithTax : toDecimal(valueWithTax).minus(toTwoDecimals(tax ?? ''));
  return (priceType ? formatRate : toTwoDecimals)(value);
}

/** A charge on an invoice, or a line of a cost option in the columns of a charge. */
type ChargeOrCost = ChargeLine &
  Pick<Charge, 'ciinv' | 'tableID' | 'ciddesc' | 'cidqty' | 'cidratetax'> &
  Partial<Charge>;

const chargeRow = (charge: ChargeOrCost): AccountRow => ({
  kind: 'line',
  group: charge.ciinv,
  tableID: charge.tableID,
  desc: charge.ciddesc,
  dateiso: charge.ciddateiso,
  qty: charge.cidqty,
  rate: charge.cidrate,
  rateTax: charge.cidratetax,
  value: charge.cidvalue,
  tax: charge.cidtax,
  isPending: isPricePending(charge),
});

function collapsedRow({ ciinv: group, cihonedesc: desc }: InvoiceHeader, charges: readonly Charge[]): AccountRow {
  const [{ value, tax, isPending } = {} as TotalRow] = invoiceTotals(charges);
  return { kind: 'oneLine', group, desc, qty: '1', rate: value, rateTax: tax, value, tax, isPending };
}

/** With `collapsesRelatedCharges`, all charges with "yes" in `cidone` are shown as a single row. */
export function invoiceRows(
  invoice: InvoiceHeader,
  allCharges: readonly Charge[],
  collapsesRelatedCharges: boolean,
  day = '',
): AccountRow[] {
  const { ciinv: invoiceKey } = invoice;
  const charges = day ? allCharges.filter(({ ciddateiso: dayOfCharge }) => dayOfCharge === day) : allCharges;
  if (!charges.length) return [{ kind: 'noCharges', group: invoiceKey, desc: 'No Charges Listed' }];
  const isCollapsed = ({ cidone: belongsTogether }: Charge) =>
    collapsesRelatedCharges && varcheck.match(belongsTogether, 'yes');
  const collapsedCharges = charges.filter(isCollapsed);
  return [
    ...(collapsedCharges.length ? [collapsedRow(invoice, collapsedCharges)] : []),
    ...charges.filter((charge) => !isCollapsed(charge)).map(chargeRow),
    ...invoiceTotals(charges, amountPaidOf(invoice), allCharges).map((row) => ({ ...row, group: invoiceKey })),
  ];
}

/**
 * Unlike in a report, the amount due is only shown if something was paid, together with what it is calculated from: the
 * charges of other days, and the amount paid.
 */
export function accountPageRows(
  invoice: InvoiceHeader,
  ...options: [allCharges: readonly Charge[], collapsesRelatedCharges: boolean, day?: string]
) {
  const hasPayment = toDecimal(amountPaidOf(invoice)).gt(0);
  const belongsToAmountDue = ({ kind }: AccountRow) => ['otherDays', 'paid', 'due'].includes(kind);
  return invoiceRows(invoice, ...options).flatMap((row) => {
    const isOverpaid = row.kind === 'due' && toDecimal(row.value).lt(0);
    if (isOverpaid) return { ...row, value: '0.00' };
    return hasPayment || !belongsToAmountDue(row) ? row : [];
  });
}

const sortNumberOf = ({ costssort }: CostLine): number => Number.parseInt(costssort, 10) || 0;

const toCharge = (cost: CostLine): ChargeOrCost => ({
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

/** Payments are left out, because this is only an offer. */
export function costOptionRows({ chid: group }: CostOption, costs: readonly CostLine[]): AccountRow[] {
  const charges = costs.toSorted((a, b) => sortNumberOf(a) - sortNumberOf(b)).map(toCharge);
  const totals = invoiceTotals(charges).map((row) => ({ ...row, group }));
  const totalsOfKind = (kind: TotalRow['kind']) => totals.filter((row) => row.kind === kind);
  return [...charges.map(chargeRow), ...totalsOfKind('tax'), ...totalsOfKind('total')];
}
