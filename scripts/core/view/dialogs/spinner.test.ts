import { beforeEach, expect, test } from 'vitest';
import { choose } from './actionSheet';
import { modals } from './modals';
import { spinner } from './spinner';

beforeEach(() => spinner.forceReset());

test('it shows until the last holder has let go, and nobody lets go for another', async () => {
  const letGo = spinner.show();
  await spinner.showDuring(() => Promise.reject(new Error('no data'))).catch(() => {});
  spinner.spin(true, '', 'sync');
  spinner.spin(true, '', 'sync');
  spinner.spin(false, '', 'sync');
  spinner.spin(false, '', 'other');
  letGo();
  letGo();
  expect(spinner.isSpinning()).toBe(true);
  spinner.spin(false, '', 'sync');
  expect(spinner.isSpinning()).toBe(false);
});

test('it gives way to a window that its own work opens', () => {
  spinner.show();
  void choose(['Yes']);
  expect(spinner.isSpinning()).toBe(false);
  modals.back();
  expect(spinner.isSpinning()).toBe(true);
});

test('a sign-in frees the screen, whatever was going on', () => {
  spinner.show();
  spinner.canSpin(false);
  spinner.forceReset();
  expect(spinner.isSpinning()).toBe(false);
  spinner.show();
  expect(spinner.isSpinning()).toBe(true);
});
