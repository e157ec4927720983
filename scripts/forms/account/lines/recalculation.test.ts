import { expect, test } from 'vitest';
import {
  type LinePrice,
  recalculateFromRate,
  recalculateFromValue,
  recalculateWithTaxRate,
  toFormPrice,
  toStoredPrice,
} from './recalculation';

const createPrice = (values: Partial<LinePrice>): LinePrice => ({
  qty: '2',
  rate: '',
  rateTax: '',
  value: '',
  tax: '',
  taxRate: '10',
  gross: '',
  ...values,
});

test.each([
  ['rate', { rate: '10' }, { value: '20.00', tax: '2.00', gross: '22.00' }, { rate: '11.00', value: '22.00' }],
  ['rate', { qty: '2.5', rate: '33.335' }, { value: '83.34' }, { rate: '36.665', value: '91.67' }],
  ['value', { qty: '3', value: '100' }, { rate: '33.33', tax: '10.00' }, { rate: '36.66', value: '110.00' }],
  ['value', { qty: '0', value: '5' }, { rate: '0.00', tax: '0.50' }, { rate: '0.00', value: '5.50' }],
  ['rate', { qty: '1', rate: '10.05' }, { tax: '1.01' }, { rate: '11.06', value: '11.06' }],
  ['rate', { rate: '---', value: '---' }, {}, { rate: '', value: '' }],
] as const)('a new %s in %o gives %o in the form, and %o is stored', (field, entered, formPrice, storedPrice) => {
  const change = (field === 'rate' ? recalculateFromRate : recalculateFromValue)(createPrice(entered));
  expect(change).toMatchObject(formPrice);
  expect(toStoredPrice(createPrice({ ...entered, ...change }))).toEqual(storedPrice);
});

test('the form shows prices without tax, and dashes if a price is missing', () => {
  const price = createPrice({ rate: '11.00', rateTax: '1.00', value: '22.00', tax: '2.00' });
  expect(toFormPrice(price)).toEqual({ rate: '10.00', value: '20.00', gross: '22.00' });
  expect(toFormPrice({ ...price, rate: '36.665', rateTax: '3.33' })).toMatchObject({ rate: '33.335' });
  expect(toFormPrice({ ...price, rate: '' })).toEqual({ rate: '---', value: '---', gross: '' });
});

test('another tax code gives the exact taxes, but no taxes for a line without a price', () => {
  const price = createPrice({ value: '10.10' });
  expect(recalculateWithTaxRate(price, '12.5')).toMatchObject({ tax: '1.2625', gross: '11.36' });
  const missingPrice = createPrice({ rate: '---', value: '---' });
  expect(recalculateWithTaxRate(missingPrice, '12.5')).toEqual({ taxRate: '12.5' });
});

test.each([
  ['0.38', '20', '0.46'],
  // The tax is 2.5 cents.
  ['0.25', '10', '0.28'],
])(
  'a rate of %s is still the same when the form is opened again after a new tax rate of %s',
  (rate, taxRate, gross) => {
    const price = createPrice({ qty: '1', rate, value: rate });
    const taxedPrice = { ...price, ...recalculateWithTaxRate(price, taxRate) };
    expect(toFormPrice({ ...taxedPrice, ...toStoredPrice(taxedPrice) })).toEqual({ rate, value: rate, gross });
  },
);
