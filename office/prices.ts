import type { InvoiceHeader } from '#database/rows';
import { amountPaidOf, distributePayments } from '#records/account/paid';
import { parseReceipt } from '#records/account/paymentReceipt';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { sum, toDecimal, toTwoDecimals } from '#values/money';
import { product as multiply } from '#values/units';
import type { RowsByTable } from './company/company';
import type { OfficeRow } from './company/createRows';
import { type OfficeDatabase, officeKeyColumn } from './officeDatabase';

/**
 * The office's price list has prices without tax (`ccost`), but the lines of invoices and quotes need prices that
 * include the tax: `rate` for one piece and `total` for all.
 */
function calculatePrice(database: OfficeDatabase, isProduct: (code: OfficeRow) => boolean, quantity = '') {
  const codes = database.rows('Code');
  const product = codes.find(isProduct);
  const tax = codes.find(({ ctype, ccode }) => ctype === 'Tax' && ccode === product?.ctax);
  const taxPercent = tax?.ccost ?? '';
  const rateTax = multiply(product?.ccost, Number(taxPercent) / 100, 2);
  const rate = (Number(product?.ccost ?? 0) + Number(rateTax)).toFixed(2);
  return {
    rate,
    rateTax,
    total: multiply(rate, quantity || 1, 2),
    totalTax: multiply(rateTax, quantity || 1, 2),
    taxCode: tax?.ccode ?? '',
    taxPercent,
  };
}

export function chargePrice(database: OfficeDatabase, charge: OfficeRow): OfficeRow {
  const { rate, rateTax, total, totalTax, taxCode, taxPercent } = calculatePrice(
    database,
    ({ ctype, ccode, cdesc }) => ctype === 'Remprod' && (ccode === charge.rpdid || cdesc === charge.ciddesc),
    charge.cidqty,
  );
  return {
    cidrate: rate,
    cidratetax: rateTax,
    cidvalue: total,
    cidtax: totalTax,
    gstcode: taxCode,
    cidtaxrate: taxPercent,
  };
}

/** A cost is a line of a quote, such as "Ferry". */
function costPrice(database: OfficeDatabase, cost: OfficeRow): OfficeRow {
  const { rate, rateTax, total, totalTax, taxCode, taxPercent } = calculatePrice(
    database,
    ({ ctype, ccode }) => ctype === 'Credprod' && ccode === cost.cpdid,
    cost.costsqtyest,
  );
  return {
    costspricerate: rate,
    costspriceratetax: rateTax,
    costspriceest: total,
    costspricetax: totalTax,
    gstcode: taxCode,
    costspricetaxrate: taxPercent,
  };
}

function materialPrice(
  database: OfficeDatabase,
  { rctype, inid, rcest: estimated, rcact: used }: OfficeRow,
): OfficeRow {
  const rate = database.rows('Code').find(({ ctype, ccode }) => ctype === rctype && ccode === inid)?.cprice;
  if (!rate) return {};
  const quantity = Number(used) >= 1 ? used : estimated;
  return { rcactrate: rate, rcprice: multiply(rate, quantity, 2) };
}

/** Crews add lines without a price, because only the office knows what they cost. */
function findMissingPrice(database: OfficeDatabase, table: string, line: OfficeRow): OfficeRow {
  if (table === 'Custinvd' && !line.cidrate && !line.cidvalue) return chargePrice(database, line);
  if (table === 'Costs' && !line.costspricerate && !line.costspriceest) return costPrice(database, line);
  return table === 'Remcost' && line.rcprice === PRICE_PENDING ? materialPrice(database, line) : {};
}

/**
 * What gets a price depends on the request:
 *  - materials if the user has started the request and also wants to receive
 *  - costs and charges if the app asks for prices (`refreshCharges`), but only those charges that it has just sent
 *
 * `receivedRows` is the reply to the rows that the device has sent. Returns this reply with the new prices.
 */
export function addMissingPrices(
  database: OfficeDatabase,
  receivedRows: RowsByTable,
  jobNumbers: string[],
  header: OfficeRow,
  user: string,
): RowsByTable {
  const tables = [
    ...(header.userDriven === 'Yes' && header.sendOnly !== 'Yes' ? ['Remcost'] : []),
    ...(header.refreshCharges === 'Yes' ? ['Custinvd', 'Costs'] : []),
  ];
  const reply = { ...receivedRows };
  for (const table of tables) {
    const keyColumn = officeKeyColumn(table);
    const isSameRow = (row: OfficeRow, otherRow: OfficeRow) => row[keyColumn] === otherRow[keyColumn];
    const wasSent = (row: OfficeRow) => !!receivedRows[table]?.some((receivedRow) => isSameRow(receivedRow, row));
    const isRequested = (row: OfficeRow) => table !== 'Custinvd' && jobNumbers.includes(row.rpidnumber ?? '');
    for (const row of database.rows(table).filter((line) => isRequested(line) || wasSent(line))) {
      const price = findMissingPrice(database, table, row);
      if (!Object.keys(price).length) continue;
      const pricedRow = database.save(table, { ...price, [keyColumn]: row[keyColumn]! }, user).row;
      const replyRows = reply[table] ?? [];
      const index = replyRows.findIndex((replyRow) => isSameRow(replyRow, row));
      reply[table] = index < 0 ? [...replyRows, pricedRow] : replyRows.with(index, { ...replyRows[index], ...price });
    }
  }
  return reply;
}

/**
 * The crews' receipts are in the diary. A part of these payments may already be included in closed invoices, so only
 * the rest is distributed to the open ones.
 */
export function bookPayments(database: OfficeDatabase, jobNumber: string): void {
  const getRowsOfJob = (table: string) => database.rows(table).filter(({ rpidnumber }) => rpidnumber === jobNumber);
  const receipts = getRowsOfJob('Diary')
    .filter(({ ddtype }) => ddtype === 'Payment')
    .map(({ dddebrief }) => parseReceipt(dddebrief));
  if (!receipts.length) return;
  const invoices = getRowsOfJob('Custinvh');
  const isOpen = ({ cihupdated }: OfficeRow) => cihupdated === 'N';
  const paidOnClosedInvoices = sum(
    invoices.filter((invoice) => !isOpen(invoice)).map((invoice) => amountPaidOf(invoice as never)),
  );
  const payments = [
    ...receipts.map(({ receiptClient: payer, receiptAmount }) => ({ payer, amount: toDecimal(receiptAmount) })),
    { payer: '', amount: paidOnClosedInvoices.neg() },
  ];
  const isAnythingLeft = sum(payments.map(({ amount }) => amount)).gt(0);
  const openInvoices = invoices
    .filter(isOpen)
    .toSorted((a, b) => a.ciinv!.localeCompare(b.ciinv!))
    .map((invoice) => ({ ...invoice, cihdeposit: '', cihreceipt: '' }));
  const paidInvoices = distributePayments(
    openInvoices as never[] as InvoiceHeader[],
    getRowsOfJob('Custinvd') as never,
    isAnythingLeft ? payments : [],
  );
  for (const { ciinv, cihdeposit } of paidInvoices) {
    const storedDeposit = database.find('Custinvh', ciinv)?.row.cihdeposit;
    if (toTwoDecimals(storedDeposit) !== toTwoDecimals(cihdeposit))
      database.save('Custinvh', { ciinv, cihdeposit }, 'OFFICE');
  }
}
