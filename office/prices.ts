import type { Custinvh } from '#database/rows';
import { amountPaidOf, distributePayments } from '#records/account/paid';
import { parseReceipt } from '#records/account/paymentReceipt';
import { sum, toDecimal, toTwoDecimals } from '#values/money';
import { product as times } from '#values/units';
import type { RowsByTable } from './company/company';
import type { OfficeRow } from './company/createRows';
import { type OfficeDatabase, officeKeyColumn } from './officeDatabase';

/** Rate, tax in the rate, value and tax in the value, with the tax that they were worked out by. */
function priceOf(books: OfficeDatabase, isProduct: (code: OfficeRow) => boolean, count = '') {
  const codes = books.rows('Code');
  const product = codes.find(isProduct);
  const tax = codes.find(({ ctype, ccode }) => ctype === 'Tax' && ccode === product?.ctax);
  const rateTax = times(product?.ccost, Number(tax?.ccost ?? 0) / 100, 2);
  const rate = (Number(product?.ccost ?? 0) + Number(rateTax)).toFixed(2);
  const [value, valueTax] = [times(rate, count || 1, 2), times(rateTax, count || 1, 2)];
  return { rate, rateTax, value, valueTax, gstcode: tax?.ccode ?? '', percent: tax?.ccost ?? '' };
}

export function chargePrice(books: OfficeDatabase, line: OfficeRow): OfficeRow {
  const { rate, rateTax, value, valueTax, gstcode, percent } = priceOf(
    books,
    ({ ctype, ccode, cdesc }) => ctype === 'Remprod' && (ccode === line.rpdid || cdesc === line.ciddesc),
    line.cidqty,
  );
  return { cidrate: rate, cidratetax: rateTax, cidvalue: value, cidtax: valueTax, gstcode, cidtaxrate: percent };
}

function costPrice(books: OfficeDatabase, line: OfficeRow): OfficeRow {
  const { rate, rateTax, value, valueTax, gstcode, percent } = priceOf(
    books,
    ({ ctype, ccode }) => ctype === 'Credprod' && ccode === line.cpdid,
    line.costsqtyest,
  );
  return {
    costspricerate: rate,
    costspriceratetax: rateTax,
    costspriceest: value,
    costspricetax: valueTax,
    gstcode,
    costspricetaxrate: percent,
  };
}

function materialPrice(books: OfficeDatabase, { rctype, inid, rcest, rcact }: OfficeRow): OfficeRow {
  const rate = books.rows('Code').find(({ ctype, ccode }) => ctype === rctype && ccode === inid)?.cprice;
  return rate ? { rcactrate: rate, rcprice: times(rate, Number(rcact) >= 1 ? rcact : rcest, 2) } : {};
}

/** Lines that crews add come without a price or with "---"; the office knows what they cost. */
function price(books: OfficeDatabase, table: string, line: OfficeRow): OfficeRow {
  if (table === 'Custinvd' && !line.cidrate && !line.cidvalue) return chargePrice(books, line);
  if (table === 'Costs' && !line.costspricerate && !line.costspriceest) return costPrice(books, line);
  return table === 'Remcost' && line.rcprice === '---' ? materialPrice(books, line) : {};
}

/**
 * Prices what has no price yet on these jobs: materials whenever a user asks for the job, costs when he asks for a refresh, and
 * charges when he has sent them with it. Answers the received rows with their prices, and the other priced ones behind them.
 */
export function addMissingPrices(
  books: OfficeDatabase,
  received: RowsByTable,
  jobs: string[],
  header: OfficeRow,
  user: string,
): RowsByTable {
  const tables = [
    ...(header.userDriven === 'Yes' && header.sendOnly !== 'Yes' ? ['Remcost'] : []),
    ...(header.refreshCharges === 'Yes' ? ['Custinvd', 'Costs'] : []),
  ];
  const answer = { ...received };
  for (const table of tables) {
    const key = officeKeyColumn(table);
    const sent = received[table] ?? [];
    const isAsked = (row: OfficeRow) =>
      (table !== 'Custinvd' && jobs.includes(row.rpidnumber ?? '')) || sent.some((one) => one[key] === row[key]);
    for (const row of books.rows(table).filter(isAsked)) {
      const cells = price(books, table, row);
      if (!Object.keys(cells).length) continue;
      const priced = books.save(table, { ...cells, [key]: row[key]! }, user).row;
      const rows = answer[table] ?? [];
      const at = rows.findIndex((one) => one[key] === row[key]);
      answer[table] = at < 0 ? [...rows, priced] : rows.with(at, { ...rows[at], ...cells });
    }
  }
  return answer;
}

const inOrder = (one: OfficeRow, other: OfficeRow): number => one.ciinv!.localeCompare(other.ciinv!);

/** What crews have taken for a job counts on its open accounts, but for what those that are closed hold of it. */
export function bookPayments(books: OfficeDatabase, job: string): void {
  const [entries, invoices, charges] = ['Diary', 'Custinvh', 'Custinvd'].map((table) =>
    books.rows(table).filter((row) => row.rpidnumber === job),
  ) as [OfficeRow[], OfficeRow[], OfficeRow[]];
  const taken = entries.filter(({ ddtype }) => ddtype === 'Payment').map(({ dddebrief }) => parseReceipt(dddebrief));
  if (!taken.length) return;
  const [open, closed] = [true, false].map((isOpen) => invoices.filter((row) => (row.cihupdated === 'N') === isOpen));
  const payments = [
    ...taken.map(({ receiptClient: payer, receiptAmount }) => ({ payer, paid: toDecimal(receiptAmount) })),
    { payer: '', paid: sum(closed!.map((row) => amountPaidOf(row as never))).neg() },
  ];
  const isMore = sum(payments.map(({ paid }) => paid)).gt(0);
  const unpaid = open!.toSorted(inOrder).map((row) => ({ ...row, cihdeposit: '', cihreceipt: '' }));
  for (const { ciinv, cihdeposit } of distributePayments(
    unpaid as never[] as Custinvh[],
    charges as never,
    isMore ? payments : [],
  ))
    if (toTwoDecimals(books.find('Custinvh', ciinv)?.row.cihdeposit) !== toTwoDecimals(cihdeposit))
      books.save('Custinvh', { ciinv, cihdeposit }, 'OFFICE');
}
