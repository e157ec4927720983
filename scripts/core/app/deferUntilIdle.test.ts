import { html } from 'lit';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { modals } from '#core/view/dialogs/modals';
import { recordScan } from '#core/view/pages/userActivity';
import { setLeftWithCustomer } from '#session/access/handOver';
import { setCurrentDefaults } from '#session/current';
import { deferUntilIdle } from './deferUntilIdle';

const told = vi.fn<(notice: string) => unknown>();
const hear = deferUntilIdle(told);
const wait = () => vi.advanceTimersByTimeAsync(2000);

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { activeElement: null });
  told.mockReset();
});
afterEach(() => void vi.useRealTimers());

test('what waits for one user is not told to the next', async () => {
  setLeftWithCustomer(true);
  hear('Job deleted');
  setCurrentDefaults();
  setLeftWithCustomer(false);
  await wait();
  expect(told).not.toHaveBeenCalled();
});

test('what comes again while he reads it is not told twice', async () => {
  told.mockImplementationOnce(async () => {
    await Promise.resolve();
    hear('You have new messages');
  });
  hear('You have new messages');
  await wait();
  expect(told).toHaveBeenCalledTimes(1);
});

const writing = { activeElement: { matches: () => true, value: 'The piano is' } };

test.each<[string, () => unknown, () => unknown]>([
  ['has a form open', () => void modals.show(() => ({ title: 'Edit', content: html`` })), modals.closeAll],
  ['writes', () => vi.stubGlobal('document', writing), () => vi.stubGlobal('document', { activeElement: null })],
  ['has given the phone to a customer', () => setLeftWithCustomer(true), () => setLeftWithCustomer(false)],
  ['scans', recordScan, () => vi.advanceTimersByTimeAsync(120_000)],
])('who %s hears it afterwards, and once', async (_, begin, end) => {
  begin();
  hear('You have new messages');
  hear('You have new messages');
  await wait();
  expect(told).not.toHaveBeenCalled();
  await end();
  await wait();
  expect(told.mock.calls).toEqual([['You have new messages']]);
});
