/*
 * Checks the rows that `chargeRows` puts on a report: the charges, then their total, the taxes,
 * what was paid and what is due.
 */
import { expect, test } from 'vitest';
import { chargeRows, type TaxDisplay } from './chargeRows';

/**
 * The rate and the value include the tax, so without it they are 50 and 100.
 */
const line = {
  ciddesc: 'Removal',
  ciddateiso: '',
  cidqty: '2',
  gstcode: 'VAT',
  cidrate: '55',
  cidratetax: '5',
  cidvalue: '110',
  cidtax: '10',
  cidtype: 'I',
};

/**
 * Joins the filled cells of each row; an empty cell leaves no trace in the text.
 */
const shown = (display: TaxDisplay, deposit = '50', lines = [line]) =>
  chargeRows(lines, deposit, display).map((row) =>
    [row.ciddesc, row.cidrate, row.cidvalue, row.cidtax].filter(Boolean).join(' '),
  );

test('what is due includes the tax, also where the lines are shown without it', () => {
  const end = ['VAT 10.00', 'Amount Paid 50.00', 'Amount Due 60.00'];
  expect(shown({ isExTax: false })).toEqual(['Removal 55.00 110.00 10.00', 'Total Charges 110.00 10.00', ...end]);
  expect(shown({ isExTax: true })).toEqual(['Removal 50.00 100.00 10.00', 'Total Charges 100.00 10.00', ...end]);
  expect(shown({ isExTax: false }, '').slice(-2)).toEqual(['Amount Paid 0.00', 'Amount Due 110.00']);
  expect(shown({ isExTax: false }, '120').at(-1)).toBe('Amount Due -10.00');
});

test('the charges of one day say what is due on the whole invoice', () => {
  // Both lines belong to the invoice, so 220 less the 150 paid leaves 70 due, although the day's
  // total is 110. The `undefined` is the tax row, which has no value.
  const lines = [{ ...line, ciddateiso: '2026-03-01' }, line];
  const rowsOf = (day: string) => chargeRows(lines, '150', { isExTax: false }, day);
  expect(rowsOf('2026-03-01').map(({ cidvalue }) => cidvalue)).toEqual([
    '110.00',
    '110.00',
    undefined,
    '150.00',
    '70.00',
  ]);
  expect(rowsOf('2026-03-02')).toEqual([]);
});

// Half of 0.05 is rounded to 0.03, and the rest is 0.02, so no cent is lost. Without a fraction
// nothing is split, and with an unreadable one the rows have no amounts.
test.each([
  ['State,0.4,Federal', '10', ['Federal 4.00', 'State 6.00']],
  ['State,0.5', '0.05', ['VAT 0.03', 'State 0.02']],
  ['State', '10', ['VAT 10.00']],
  ['State,half', '10', ['VAT', 'State']],
  ['State,0.4', '0', []],
])('"%s" splits a tax of %s', (taxsubset, cidtax, rows) => {
  expect(shown({ isExTax: false, taxsubset }, '', [{ ...line, cidtax }]).slice(2, -2)).toEqual(rows);
});

test('a line without a price is not offered for nothing, and the sums over it say so', () => {
  const unpriced = { ...line, ciddesc: 'Storage', cidrate: '', cidratetax: '', cidvalue: '', cidtax: '' };
  const rows = chargeRows([line, unpriced], '', { isExTax: false });
  expect(rows[1]).toMatchObject({ cidrate: '---', cidvalue: '---' });
  expect(rows.filter(({ isPending }) => isPending).map(({ ciddesc }) => ciddesc)).toEqual([
    'Total Charges',
    'Amount Due',
  ]);
});
