/*
 * Checks the rows below an invoice as short texts, above all how amounts are rounded and which tax
 * codes get a row.
 */
import { expect, test } from 'vitest';
import { invoiceTotals } from './invoiceTotals';

const line = (cidvalue: string, cidtax: string, gstcode = 'GST') => ({
  cidvalue,
  cidtax,
  gstcode,
  cidtype: 'I',
  cidrate: cidvalue,
});

const formatTotals = (...parameters: Parameters<typeof invoiceTotals>) =>
  invoiceTotals(...parameters).map(({ desc, value, tax }) => [desc, value, tax].filter(Boolean).join(' '));

test('the totals of an invoice are exact to the cent, and a text that is no number counts as 0', () => {
  expect(formatTotals([line('110.00', '10.00'), line('55.00', '5.00'), line('', '---')], '50')).toEqual([
    'Total Charges 165.00 15.00',
    'GST 15.00',
    'Amount Paid 50.00',
    'Total Due 115.00',
  ]);
  // Both 1.005 and 1.006 become 1.01 before they are subtracted, so nothing is due. The tax rounds
  // to 0.00 and gets no row.
  expect(formatTotals([line('1.005', '0.001')], '1.006')).toEqual([
    'Total Charges 1.01 0.00',
    'Amount Paid 1.01',
    'Total Due 0.00',
  ]);
});

test('a total is the sum of the amounts that are shown', () => {
  // Three times 11.36 is 34.08, whereas rounding only the sum, 34.0875, would give 34.09.
  const [total, tax] = formatTotals(Array(3).fill(line('11.3625', '1.2625')));
  expect([total, tax]).toEqual(['Total Charges 34.08 3.78', 'GST 3.78']);
});

test('a tax code with a negative sum has no row but counts in the total, and numeric codes come first', () => {
  // The total tax is 2 - 2 + 1 + 1 = 2.00, including the line without a code.
  const lines = [line('12', '2', 'B'), line('-22', '-2', 'C'), line('11', '1', '7'), line('5', '1', '')];
  expect(formatTotals(lines, '10')).toEqual([
    'Total Charges 6.00 2.00',
    '7 1.00',
    'B 2.00',
    'Amount Paid 10.00',
    'Total Due -4.00',
  ]);
});
