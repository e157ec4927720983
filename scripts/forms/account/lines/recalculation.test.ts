import { expect, test } from 'vitest';
import {
  type LineFigures,
  recalculateFromRate,
  recalculateFromValue,
  recalculateWithTaxRate,
  toEditorFigures,
  toStoredFigures,
} from './recalculation';

const figures = (some: Partial<LineFigures>): LineFigures => ({
  qty: '2',
  rate: '',
  rateTax: '',
  value: '',
  tax: '',
  taxRate: '10',
  gross: '',
  ...some,
});

test.each([
  ['rate', { rate: '10' }, { value: '20.00', tax: '2.00', gross: '22.00' }, { rate: '11.00', value: '22.00' }],
  ['rate', { qty: '2.5', rate: '33.335' }, { value: '83.34' }, { rate: '36.665', value: '91.67' }],
  ['value', { qty: '3', value: '100' }, { rate: '33.33', tax: '10.00' }, { rate: '36.66', value: '110.00' }],
  ['value', { qty: '0', value: '5' }, { rate: '0.00', tax: '0.50' }, { rate: '0.00', value: '5.50' }],
  ['rate', { qty: '1', rate: '10.05' }, { tax: '1.01' }, { rate: '11.06', value: '11.06' }],
  ['rate', { rate: '---', value: '---' }, {}, { rate: '', value: '' }],
] as const)('a new %s in %o', (mode, entered, shown, saved) => {
  const result = (mode === 'rate' ? recalculateFromRate : recalculateFromValue)(figures(entered));
  expect(result).toMatchObject(shown);
  expect(toStoredFigures(figures({ ...entered, ...result }))).toEqual(saved);
});

test('the editor opens without tax, and on dashes where an amount is missing', () => {
  const line = figures({ rate: '11.00', rateTax: '1.00', value: '22.00', tax: '2.00' });
  expect(toEditorFigures(line)).toEqual({ rate: '10.00', value: '20.00', gross: '22.00' });
  expect(toEditorFigures({ ...line, rate: '36.665', rateTax: '3.33' })).toMatchObject({ rate: '33.335' });
  expect(toEditorFigures({ ...line, rate: '' })).toEqual({ rate: '---', value: '---', gross: '' });
});

test('a tax code works the taxes out exactly, and leaves a line without a price alone', () => {
  expect(recalculateWithTaxRate(figures({ value: '10.10' }), '12.5')).toMatchObject({ tax: '1.2625', gross: '11.36' });
  expect(recalculateWithTaxRate(figures({ rate: '---', value: '---' }), '12.5')).toEqual({ taxRate: '12.5' });
});

test.each([
  ['0.38', '20', '0.46'],
  // The tax is 2.5 cents.
  ['0.25', '10', '0.28'],
])('the rate is still %s when the line is opened again, whatever tax was picked for it', (rate, tax, gross) => {
  const entered = figures({ qty: '1', rate, value: rate });
  const picked = { ...entered, ...recalculateWithTaxRate(entered, tax) };
  expect(toEditorFigures({ ...picked, ...toStoredFigures(picked) })).toEqual({ rate, value: rate, gross });
});
