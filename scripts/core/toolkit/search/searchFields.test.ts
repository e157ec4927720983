/*
 * Checks how entered texts become conditions. The number in a name is the field's place, counted
 * from 0, so `searchFrom2` belongs to "Job". A To without a From gives no condition.
 */
import { expect, test } from 'vitest';
import { conditionsOf, type SearchField } from './searchFields';

const fields: SearchField<'Removal'>[] = [
  { text: 'Name', value: 'rlast' },
  { text: 'Branch', value: 'rbrch', type: 'lookup' },
  { text: 'Job', value: 'rnumber', range: true },
];

test.each([
  [{ search0: 'Har', search1: 'LON' }, ['rlast co Har', 'rbrch eq LON']],
  [{ searchFrom2: '1', searchTo2: '5' }, ['rnumber gte 1', 'rnumber lte 5']],
  [{ searchFrom2: '1' }, ['rnumber eq 1']],
  [{ search0: '', searchTo2: '5' }, []],
])('%j asks for %j', (texts, conditions) => {
  expect(conditionsOf(fields, texts).map(({ name, op, val }) => `${name} ${op} ${val}`)).toEqual(conditions);
});
