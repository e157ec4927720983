import { type Books, keyColumn } from './books';
import type { Tables } from './company/company';
import type { Cells } from './company/table';

const money = (value: number) => value.toFixed(2);

export function chargePrice(books: Books, line: Cells): Cells {
  const codes = books.rows('Code');
  const product = codes.find(
    ({ ctype, ccode, cdesc }) => ctype === 'Remprod' && (ccode === line.rpdid || cdesc === line.ciddesc),
  );
  const net = Number(product?.ccost ?? 0);
  const share = Number(codes.find(({ ctype, ccode }) => ctype === 'Tax' && ccode === product?.ctax)?.ccost ?? 0) / 100;
  const count = Number(line.cidqty || 1);
  return {
    cidrate: money(net * (1 + share)),
    cidratetax: money(net * share),
    cidvalue: money(net * (1 + share) * count),
    cidtax: money(net * share * count),
  };
}

function materialPrice(books: Books, line: Cells): Cells {
  const price = books.rows('Code').find(({ ctype, ccode }) => ctype === line.rctype && ccode === line.inid)?.cprice;
  return price ? { rcprice: price, rcactrate: price } : {};
}

/** Lines that crews add come without a price or with "---"; the office knows what they cost. */
function price(books: Books, table: string, line: Cells): Cells {
  if (table === 'Custinvd' && !Number(line.cidrate)) return chargePrice(books, line);
  return table === 'Remcost' && line.rcprice === '---' ? materialPrice(books, line) : {};
}

/** Prices the lines that a device has just sent, in the books and in the answer. */
export function refreshCharges(books: Books, received: Tables, user: string): Tables {
  const priced = ([table, rows]: [string, Cells[]]) => {
    const update = (row: Cells) => {
      const cells = price(books, table, row);
      const key = keyColumn(table);
      if (Object.keys(cells).length) books.save(table, { ...cells, [key]: row[key]! }, user);
      return { ...row, ...cells };
    };
    return [table, rows.map(update)];
  };
  return Object.fromEntries(Object.entries(received).map(priced));
}
