import { expect, test } from 'vitest';
import { calculateInventoryTotals, largestFirst } from './sums';

const createLine = (rcroom: string, rcto: string, rcest: string, rccubetot: string, otherValues = {}) => ({
  rcroom,
  rcto,
  rcest,
  rccubetot,
  rcdesc: 'Chair',
  rckgstotal: '5',
  rclbstotal: '0',
  rctype: 'Furniture',
  rcactuals: 'E',
  ...otherValues,
});

const estimate = [
  createLine('Hall', 'Sea', '1', '0.1'),
  createLine('Attic', 'Sea Freight', '2', '0.2'),
  createLine('Garage', 'Not Going', '4', '9'),
  createLine('Cellar', 'Store', '7', '9', { rcdesc: 'Item Voided' }),
];

test('totals leave out voided items, count "Not Going" only as a destination, and have the weight in both units', () => {
  const { all, dests, rooms } = calculateInventoryTotals(estimate);
  expect(all).toEqual({ qty: 3, vol: 0.3, kgs: 10, lbs: 22.04 });
  expect(largestFirst(dests).map(({ name, qty }) => `${name} ${qty}`)).toEqual(['Not Going 4', 'Sea 3']);
  expect(largestFirst(rooms).map(({ name, qty }) => `${name} ${qty}`)).toEqual(['Attic 2', 'Hall 1', 'Garage 0']);
});
