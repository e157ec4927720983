/*
 * Checks that preSave derives the filed name and the weights from changed fields only: 100 pounds
 * become 45.36 kg, and an unchanged job stays the same.
 */
import { expect, test } from 'vitest';
import { preSave } from './derived';

const item = { rlast: 'Smith', rtitle: 'Mr', rfirst: 'John', rnl: '' };

test.each([
  [{}, {}],
  [{ rnl: '100' }, { rlbs: '100', rkgs: '45.36' }],
  [{ rtitle: '' }, { rname: 'Smith/John' }],
  [{ rlast: 'Acme Ltd', rfirst: '' }, { rname: 'Acme Ltd' }],
])('a change of %j brings %j along, and nothing else', (change, derived) => {
  expect(preSave({ ...item, ...change }, item)).toEqual({ ...item, ...change, ...derived });
});
