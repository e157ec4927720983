import { expect, test } from 'vitest';
import {
  incrementQuantity,
  mapQuantities,
  type QuantityColumn,
  quantityColumns,
  recalculatePrice,
} from '#records/items/materials/quantities';
import { groupTotal, priceText } from './materialRows';

/** Est, Extra, Out, Used, Returned. */
const line = (figures: string) => mapQuantities((column) => figures.split(' ')[quantityColumns.indexOf(column)] ?? '');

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
])('%s and a tap on %s give %s', (before, column, after) => {
  expect(incrementQuantity(line(before), column)).toEqual(line(after));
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
])('two for 20.00 with %o, saved with %o, cost %s', (cells, changes, price) => {
  const stored = { rcest: '2', rcact: '0', rcprice: '20.00', rcactrate: '', rceach: '', ...cells };
  expect(recalculatePrice(stored, { ...stored, ...changes }).rcprice).toBe(price);
});

test.each([
  ['30.00', ['0', '2'], '20.00'],
  ['10.00', ['4', '5', '6'], '20.00'],
  ['10.00', ['0', '3'], '10.00'],
  ['0.00', ['0', '3'], '---'],
])('three for %s, changed to %j in turn, cost %s', (rcprice, quantities, price) => {
  let line = { rcest: '3', rcact: '0', rcprice, rcactrate: '', rceach: '' };
  for (const rcest of quantities) line = { ...line, rcest, ...recalculatePrice(line, { ...line, rcest }) };
  expect(line.rcprice).toBe(price);
});

test('beside what was used, estimates cost nothing', () => {
  const lines = [
    { rcact: '2', rcprice: '10' },
    { rcact: '0', rcprice: '5' },
    { rcact: '0', rcprice: '---' },
  ];
  expect(lines.map((one) => priceText(one, true))).toEqual(['10.00', '0.00', '---']);
  expect([groupTotal(lines, true), groupTotal(lines.slice(1), false)]).toEqual(['10.00', '5.00']);
});
