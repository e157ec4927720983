import { expect, test } from 'vitest';
import type { Charge, CostLine, CostOption, InvoiceHeader } from '#database/rows';
import { blankRow } from '#session/rows';
import { type AccountRow, accountPageRows, calcVal, costOptionRows, invoiceRows } from './accountRows';

const createInvoice = (columns: Partial<InvoiceHeader> = {}) =>
  blankRow<InvoiceHeader>({ ciinv: '1', cihonedesc: 'Move', ...columns });
const createLine = (ciddesc: string, cidvalue: string, cidtax: string, columns: Partial<Charge> = {}) =>
  blankRow<Charge>({ ciddesc, cidvalue, cidtax, cidrate: cidvalue, cidtype: 'I', gstcode: 'GST', ...columns });

const formatRows = (rows: AccountRow[], incTax = false) =>
  rows.map((row) => `${row.desc} ${calcVal(row, incTax)}`.trim());

const lines = [createLine('A', '110.00', '10.00', { cidone: 'YES' }), createLine('B', '55.00', '5.00')];

test.each([
  [{}, []],
  [{ cihdeposit: '50' }, ['Amount Paid 50.00', 'Total Due 115.00']],
  [{ cihdeposit: '50', cihreceipt: '20' }, ['Amount Paid 20.00', 'Total Due 145.00']],
  [{ cihreceipt: '200' }, ['Amount Paid 200.00', 'Total Due 0.00']],
])(
  'an invoice with the payments %o ends with %o, whether amounts are shown with or without tax',
  (payments, lastRows) => {
    const rows = accountPageRows(createInvoice(payments), lines, true);
    expect(formatRows(rows)).toEqual(['Move 100.00', 'B 50.00', 'Total Charges 150.00', 'GST', ...lastRows]);
    expect(formatRows(rows, true)).toEqual(['Move 110.00', 'B 55.00', 'Total Charges 165.00', 'GST', ...lastRows]);
  },
);

test('if only the charges of one day are shown, the amount due is still that of the whole invoice', () => {
  const linesOfTwoDays = [
    createLine('A', '110.00', '10.00', { ciddateiso: '2026-03-01' }),
    createLine('B', '55.00', '5.00'),
  ];
  const invoice = createInvoice({ cihreceipt: '130' });
  const rowsOfDay = (day: string) => formatRows(invoiceRows(invoice, linesOfTwoDays, true, day));
  expect(rowsOfDay('2026-03-01')).toEqual([
    'A 100.00',
    'Total Charges 100.00',
    'GST',
    'Other Days (Inc Tax) 55.00',
    'Amount Paid 130.00',
    'Total Due 35.00',
  ]);
  expect(rowsOfDay('2026-03-02')).toEqual(['No Charges Listed']);
});

test('a line without a price shows dashes, and the totals are marked as incomplete', () => {
  const linesWithoutPrice = [createLine('A', '', ''), createLine('B', '-20.00', '-2.00', { cidrate: '' })];
  const rows = invoiceRows(createInvoice(), linesWithoutPrice, false);
  expect(formatRows(rows).slice(0, 3)).toEqual(['A ---', 'B -18.00', 'Total Charges -18.00']);
  expect(rows.map(({ isPending }) => isPending)).toEqual([true, false, true, undefined, true]);
});

test('lines that are shown as one have the quantity 1, and their total as the rate', () => {
  const threeLines = [...lines, createLine('C', '22.00', '2.00', { cidone: 'yes' })];
  const [row] = invoiceRows(createInvoice(), threeLines, true);
  expect([row?.qty, calcVal(row!, false, 'Rate'), calcVal(row!, true, 'Rate')]).toEqual(['1', '120.00', '132.00']);
});

test('if a price is missing among lines that are shown as one, that row and the totals are marked as incomplete', () => {
  const rows = invoiceRows(createInvoice({ cihdeposit: '5' }), [createLine('A', '', '', { cidone: 'yes' })], true);
  expect(rows.filter(({ isPending }) => isPending).map(({ kind }) => kind)).toEqual(['oneLine', 'total', 'due']);
});

test('a value of 10.05 with a tax of 1.005 is shown as 10.05', () => {
  expect(formatRows(invoiceRows(createInvoice(), [createLine('A', '11.06', '1.005')], false))).toContain('A 10.05');
});

test('a cost option lists its lines by number, then the tax, then the total', () => {
  const createCost = (costssort: string) =>
    blankRow<CostLine>({ costssort, costsdesc: costssort, costspriceest: '11', costspricetax: '1', gstcode: 'GST' });
  const option = blankRow<CostOption>({ chid: '7' });
  expect(formatRows(costOptionRows(option, [createCost('10'), createCost('2')]))).toEqual([
    '2 10.00',
    '10 10.00',
    'GST',
    'Total Charges 20.00',
  ]);
  expect(formatRows(costOptionRows(option, []))).toEqual(['Total Charges 0.00']);
});
