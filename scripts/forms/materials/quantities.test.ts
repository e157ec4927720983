import { expect, test } from 'vitest';
import {
  incrementQuantity,
  mapQuantities,
  type QuantityColumn,
  quantityColumns,
  recalculatePrice,
} from '#records/items/materials/quantities';
import { groupTotal, priceText } from './materialRows';

/** The order is estimated, extra, taken out, used and returned. */
const createLine = (quantities: string) =>
  mapQuantities((column) => quantities.split(' ')[quantityColumns.indexOf(column)] ?? '');

test.each<[string, QuantityColumn, string]>([
  ['2 0 0 0 0', 'rcest', '3 0 3 0 0'],
  ['2 0 0 2 0', 'rcact', '2 1 3 3 0'],
  ['5 0 0 0 0', 'rcact', '5 0 5 1 4'],
  ['5 0 5 1 4', 'rcact', '5 0 5 2 3'],
  ['5 0 0 0 0', 'rcunits', '5 0 4 0 1'],
  ['2 0 0 2 0', 'rcunits', '2 1 0 2 1'],
  ['2 0 0 2 0', 'rcout', '2 0 2 2 0'],
  ['2 0 0 0 0', 'rcout', '2 1 3 0 0'],
  ['', 'rcout', ' 1 1  '],
])('the quantities %s become, after a tap on %s, %s', (before, column, after) => {
  expect(incrementQuantity(createLine(before), column)).toEqual(createLine(after));
});

test.each([
  [{}, { rcest: '3' }, '30.00'],
  [{ rcactrate: '7' }, { rcest: '3' }, '21.00'],
  [{ rcactrate: '0' }, { rcest: '3' }, '30.00'],
  [{}, { rcact: '1' }, '10.00'],
  [{}, { rcact: '0.5' }, '20.00'],
  [{ rcact: '1' }, {}, '20.00'],
  [{ rcactrate: '7' }, {}, '20.00'],
  [{ rcprice: '---', rcactrate: '7' }, { rcest: '3' }, '---'],
  [{ rceach: '7' }, { rcest: '3' }, '30.00'],
  [{ rcprice: '0' }, { rcest: '3' }, '0'],
])('two pieces for 20.00 with the values %o cost, after the change %o, %s', (values, changes, price) => {
  const stored = { rcest: '2', rcact: '0', rcprice: '20.00', rcactrate: '', rceach: '', ...values };
  expect(recalculatePrice(stored, { ...stored, ...changes }).rcprice).toBe(price);
});

test.each([
  ['30.00', ['0', '2'], '20.00'],
  ['10.00', ['4', '5', '6'], '20.00'],
  ['10.00', ['0', '3'], '10.00'],
  ['0.00', ['0', '3'], '---'],
])('if three pieces cost %s, the price after the quantities %j is %s', (rcprice, quantities, price) => {
  let line = { rcest: '3', rcact: '0', rcprice, rcactrate: '', rceach: '' };
  for (const rcest of quantities) line = { ...line, rcest, ...recalculatePrice(line, { ...line, rcest }) };
  expect(line.rcprice).toBe(price);
});

test('as soon as any material is used, those that are only estimated cost nothing', () => {
  const lines = [
    { rcact: '2', rcprice: '10' },
    { rcact: '0', rcprice: '5' },
    { rcact: '0', rcprice: '---' },
  ];
  expect(lines.map((line) => priceText(line, true))).toEqual(['10.00', '0.00', '---']);
  expect([groupTotal(lines, true), groupTotal(lines.slice(1), false)]).toEqual(['10.00', '5.00']);
});
