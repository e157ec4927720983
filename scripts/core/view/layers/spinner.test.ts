import { beforeEach, expect, test } from 'vitest';
import { spinner } from './spinner';

type Call = [on: boolean, lockCode?: string];

beforeEach(() => spinner.forceReset());

test.each<[string, Call[], boolean, string | undefined]>([
  ['a stop of somebody else', [[true, 'A'], [false]], true, 'A'],
  [
    'work that overlaps',
    [
      [true, 'A'],
      [true, 'B'],
      [false, 'B'],
    ],
    true,
    'A',
  ],
  [
    'its own stop',
    [
      [true, 'A'],
      [true, 'B'],
      [false, 'B'],
      [false, 'A'],
    ],
    false,
    undefined,
  ],
  ['a stop with a code that nobody holds', [[true], [false, 'A']], false, undefined],
])('the busy indicator after %s', (_, calls, spins, lock) => {
  for (const [on, code] of calls) spinner.spin(on, '', code);
  expect([spinner.isSpinning(), spinner.checkLock()]).toEqual([spins, lock]);
});

test('a sign-in frees the screen, whatever was going on', () => {
  spinner.spin(true, '', 'syncing');
  spinner.canSpin(false);
  spinner.forceReset();
  expect([spinner.isSpinning(), spinner.checkLock()]).toEqual([false, undefined]);
  spinner.spin(true);
  expect(spinner.isSpinning()).toBe(true);
});
