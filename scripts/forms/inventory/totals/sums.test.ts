import { expect, test } from 'vitest';
import { largestFirst, summarize } from './sums';

const line = (rcroom: string, rcto: string, rcest: string, rccubetot: string, more = {}) => ({
  rcroom,
  rcto,
  rcest,
  rccubetot,
  rcdesc: 'Chair',
  rckgstotal: '5',
  rclbstotal: '0',
  rctype: 'Furniture',
  rcactuals: 'E',
  ...more,
});

const estimate = [
  line('Hall', 'Sea', '1', '0.1'),
  line('Attic', 'Sea Freight', '2', '0.2'),
  line('Garage', 'Not Going', '4', '9'),
  line('Cellar', 'Store', '7', '9', { rcdesc: 'Item Voided' }),
];

test('what is not going counts under its destination only, what is voided nowhere, and a weight in both units', () => {
  const { all, dests, rooms } = summarize(estimate);
  expect(all).toEqual({ qty: 3, vol: 0.3, kgs: 10, lbs: 22.04 });
  expect(largestFirst(dests).map(({ name, qty }) => `${name} ${qty}`)).toEqual(['Not Going 4', 'Sea 3']);
  expect(largestFirst(rooms).map(({ name, qty }) => `${name} ${qty}`)).toEqual(['Attic 2', 'Hall 1', 'Garage 0']);
});
