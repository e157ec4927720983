/*
 * Checks that a notice waits while the user is busy or a customer has the phone, that a repeated
 * one is shown once, and that a new session doesn't inherit it. The function under test is made
 * once, because a notice counts as a repeat only if it has the same show function. Time is
 * simulated, and each wait is longer than the delay between two looks.
 */
import { html } from 'lit';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { modals } from '#core/view/dialogs/modals';
import { noteScanTime } from '#core/view/pages/userActivity';
import { setDeviceHandedToCustomer } from '#session/access/handOver';
import { setCurrentDefaults } from '#session/current';
import { deferUntilIdle } from './deferUntilIdle';

const showNotice = vi.fn<(notice: string) => unknown>();
const showWhenIdle = deferUntilIdle(showNotice);
const wait = () => vi.advanceTimersByTimeAsync(2000);

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { activeElement: null });
  showNotice.mockReset();
});
afterEach(() => void vi.useRealTimers());

test('a notice for one user is not shown to the next one', async () => {
  setDeviceHandedToCustomer(true);
  showWhenIdle('Job deleted');
  // The session ends before the phone is handed back, so the notice is still pending at this point
  // and has to be dropped, not shown.
  setCurrentDefaults();
  setDeviceHandedToCustomer(false);
  await wait();
  expect(showNotice).not.toHaveBeenCalled();
});

test('a notice that arrives again while the user is reading it is not shown twice', async () => {
  showNotice.mockImplementationOnce(async () => {
    // Lets the repeat arrive in the middle of showing, when the first notice has not yet left the
    // queue.
    await Promise.resolve();
    showWhenIdle('You have new messages');
  });
  showWhenIdle('You have new messages');
  await wait();
  expect(showNotice).toHaveBeenCalledTimes(1);
});

const writing = { activeElement: { matches: () => true, value: 'The piano is' } };

// Each row has a name, a step that makes the user busy and one that frees him. Scanning has no end
// of its own: it is over when enough time has passed without a code.
test.each<[string, () => unknown, () => unknown]>([
  ['has a form open', () => void modals.show(() => ({ title: 'Edit', content: html`` })), modals.closeAll],
  ['is writing', () => vi.stubGlobal('document', writing), () => vi.stubGlobal('document', { activeElement: null })],
  ['has given the phone to a customer', () => setDeviceHandedToCustomer(true), () => setDeviceHandedToCustomer(false)],
  ['is scanning', noteScanTime, () => vi.advanceTimersByTimeAsync(120_000)],
])('a user who %s sees a notice afterwards, and only once', async (_, begin, end) => {
  begin();
  showWhenIdle('You have new messages');
  showWhenIdle('You have new messages');
  await wait();
  expect(showNotice).not.toHaveBeenCalled();
  await end();
  await wait();
  expect(showNotice.mock.calls).toEqual([['You have new messages']]);
});
