import { expect, test } from 'vitest';
import { invoiceTotals } from './invoiceTotals';

const line = (cidvalue: string, cidtax: string, gstcode = 'GST') => ({ cidvalue, cidtax, gstcode });

test('an invoice is summed to the cent, and what is no number counts as nothing', () => {
  expect(invoiceTotals([line('110.00', '10.00'), line('55.00', '5.00'), line('', '---')], '50')).toEqual({
    value: '165.00',
    net: '150.00',
    tax: '15.00',
    paid: '50.00',
    due: '115.00',
    taxes: [{ code: 'GST', tax: '15.00' }],
  });
  expect(invoiceTotals([line('1.005', '0.001')], '1.006')).toMatchObject({ value: '1.01', due: '0.00' });
});

test('a total is the sum of its lines as they are shown', () => {
  const lines = Array(3).fill(line('11.3625', '1.2625'));
  expect(invoiceTotals(lines)).toMatchObject({ value: '34.08', net: '30.30', tax: '3.78', taxes: [{ tax: '3.78' }] });
});

test('a code that a credit brings below nothing has no row, but counts in the total', () => {
  const lines = [line('12', '2', 'B'), line('-22', '-2', 'C'), line('11', '1', 'A'), line('5', '1', '')];
  expect(invoiceTotals(lines, '10')).toMatchObject({
    tax: '2.00',
    due: '-4.00',
    taxes: [{ code: 'B' }, { code: 'A' }],
  });
});
