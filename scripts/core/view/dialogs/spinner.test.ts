/*
 * Starts and ends busy work through the different functions of `spinner` and checks what
 * `isSpinning` makes of it.
 */
import { beforeEach, expect, test } from 'vitest';
import { showActionSheet } from './actionSheet';
import { modals } from './modals';
import { spinner } from './spinner';

// Running work is module-wide state, and the second test never ends its own.
beforeEach(() => spinner.forceReset());

test('the busy indicator is shown until all work has ended, and no work can end it for another', async () => {
  const hide = spinner.show();
  await spinner.showDuring(() => Promise.reject(new Error('no data'))).catch(() => {});
  spinner.spin(true, '', 'sync');
  spinner.spin(true, '', 'sync');
  spinner.spin(false, '', 'sync');
  spinner.spin(false, '', 'other');
  // Two "sync" entries began and one has ended; "other" matched none, and the second `hide` finds
  // nothing left to remove.
  hide();
  hide();
  expect(spinner.isSpinning()).toBe(true);
  spinner.spin(false, '', 'sync');
  expect(spinner.isSpinning()).toBe(false);
});

test('the busy indicator is hidden while a dialog is open that the work itself has opened', () => {
  spinner.show();
  // The work began at serial 0 and the sheet's is higher, so the indicator stays hidden until the
  // sheet closes.
  void showActionSheet(['Yes']);
  expect(spinner.isSpinning()).toBe(false);
  modals.back();
  expect(spinner.isSpinning()).toBe(true);
});

test('a login hides the busy indicator, whatever work is still running', () => {
  spinner.show();
  spinner.canSpin(false);
  spinner.forceReset();
  expect(spinner.isSpinning()).toBe(false);
  spinner.show();
  expect(spinner.isSpinning()).toBe(true);
});
