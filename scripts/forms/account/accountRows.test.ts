import { expect, test } from 'vitest';
import type { Costs, Costsh, Custinvd, Custinvh } from '#database/rows';
import { blankRow } from '#session/rows';
import { type AccountRow, accountPageRows, calcVal, costOptionRows, invoiceRows } from './accountRows';

const header = (cells: Partial<Custinvh> = {}) => blankRow<Custinvh>({ ciinv: '1', cihonedesc: 'Move', ...cells });
const line = (ciddesc: string, cidvalue: string, cidtax: string, cells: Partial<Custinvd> = {}) =>
  blankRow<Custinvd>({ ciddesc, cidvalue, cidtax, cidrate: cidvalue, cidtype: 'I', gstcode: 'GST', ...cells });
const read = (rows: AccountRow[], incTax = false) => rows.map((row) => `${row.desc} ${calcVal(row, incTax)}`.trim());

const lines = [line('A', '110.00', '10.00', { cidone: 'YES' }), line('B', '55.00', '5.00')];

test.each([
  [{}, []],
  [{ cihdeposit: '50' }, ['Amount Paid 50.00', 'Total Due 115.00']],
  [{ cihdeposit: '50', cihreceipt: '20' }, ['Amount Paid 20.00', 'Total Due 145.00']],
  [{ cihreceipt: '200' }, ['Amount Paid 200.00', 'Total Due 0.00']],
])('an invoice with %o ends in %o, with or without tax', (paid, end) => {
  const rows = accountPageRows(header(paid), lines, true);
  expect(read(rows)).toEqual(['Move 100.00', 'B 50.00', 'Total Charges 150.00', 'GST', ...end]);
  expect(read(rows, true)).toEqual(['Move 110.00', 'B 55.00', 'Total Charges 165.00', 'GST', ...end]);
});

test('where one day is listed, what is due is still that of the whole invoice', () => {
  const own = [line('A', '110.00', '10.00', { ciddateiso: '2026-03-01' }), line('B', '55.00', '5.00')];
  const on = (day: string) => read(invoiceRows(header({ cihreceipt: '130' }), own, true, day));
  const end = ['Amount Paid 130.00', 'Total Due 35.00'];
  const ofFirst = ['A 100.00', 'Total Charges 100.00', 'GST', 'Other Days (Inc Tax) 55.00'];
  expect(on('2026-03-01')).toEqual([...ofFirst, ...end]);
  expect(on('2026-03-02')).toEqual(['No Charges Listed']);
});

test('a line without a price is not shown as nothing, and its total says so', () => {
  const rows = invoiceRows(header(), [line('A', '', ''), line('B', '-20.00', '-2.00', { cidrate: '' })], false);
  expect(read(rows).slice(0, 3)).toEqual(['A ---', 'B -18.00', 'Total Charges -18.00']);
  expect(rows.map(({ isPending }) => isPending)).toEqual([true, false, true, undefined, true]);
});

test('folded lines are one piece at the price of them all', () => {
  const [one] = invoiceRows(header(), [...lines, line('C', '22.00', '2.00', { cidone: 'yes' })], true);
  expect([one?.qty, calcVal(one!, false, 'Rate'), calcVal(one!, true, 'Rate')]).toEqual(['1', '120.00', '132.00']);
});

test('a price that is missing among folded lines shows there, and in what is due', () => {
  const rows = invoiceRows(header({ cihdeposit: '5' }), [line('A', '', '', { cidone: 'yes' })], true);
  expect(rows.filter(({ isPending }) => isPending).map(({ kind }) => kind)).toEqual(['oneLine', 'total', 'due']);
});

test('10.05 with a tax of 1.005 still reads 10.05', () => {
  expect(read(invoiceRows(header(), [line('A', '11.06', '1.005')], false))).toContain('A 10.05');
});

test('an option lists its lines by number, then its tax, then its total', () => {
  const cost = (costssort: string) =>
    blankRow<Costs>({ costssort, costsdesc: costssort, costspriceest: '11', costspricetax: '1', gstcode: 'GST' });
  const option = blankRow<Costsh>({ chid: '7' });
  expect(read(costOptionRows(option, [cost('10'), cost('2')]))).toEqual([
    '2 10.00',
    '10 10.00',
    'GST',
    'Total Charges 20.00',
  ]);
  expect(read(costOptionRows(option, []))).toEqual(['Total Charges 0.00']);
});
