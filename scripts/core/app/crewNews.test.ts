/*
 * Checks when news are told, when they wait and when they count as read, with fake timers in place
 * of real waiting. One teller is registered for all tests, and told records what it was given. The
 * tests share the module's state and the device's storage, so each one has to leave no news untold
 * and no question open for the next. Pages are only simulated: open ends one visit, starts another
 * and announces the page.
 */
import { html } from 'lit';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { visited } from '#core/navigation/history/visited';
import { message } from '#core/view/layers/message';
import { modals } from '#core/view/layers/modals';
import { noteCode } from '#core/view/pages/atWork';
import { currentVisit, startVisit } from '#core/view/pages/visit';
import { storage } from '#device/storage';
import { setHandedOver } from '#session/access/handOver';
import { current, setCurrentDefaults } from '#session/current';
import { events } from '#session/events';
import { untilRead } from './crewNews';

const told = vi.fn<(news: string) => unknown>();
const hear = untilRead('test', told);
const news = () => told.mock.calls.flat();
const signIn = (username: string) => Object.assign(current, { sync: { username, password: '', salt: '' } });
/**
 * Twice the second that passes between two looks at whether the user is busy, so news that may be
 * told have come by then.
 */
const wait = () => vi.advanceTimersByTimeAsync(2000);

async function open(address: string, isHandedOver = false): Promise<void> {
  // Ending the visit releases news that wait for the user to leave the page, and the event starts
  // the telling if none is under way.
  currentVisit().end();
  startVisit();
  visited.add(address);
  setHandedOver(isHandedOver);
  events.emit('pageOpens', { name: '', bare: false });
  await wait();
}

beforeEach(async () => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { activeElement: null });
  signIn('JS');
  await open('views/jobs.html');
  // Comes last, so that calls made while the page opened don't count in the test. It also takes
  // away the behaviour that the last test gave the mock.
  told.mockReset();
});
afterEach(() => void vi.useRealTimers());

test('news leave an open form alone, and come when it is closed', async () => {
  void modals.show(() => ({ title: 'Edit', content: html`` }));
  hear('You have new messages');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(news()).toEqual([]);
  modals.closeAll();
  await wait();
  expect(news()).toEqual(['You have new messages']);
});

test('news leave alone who is writing on a page or scanning a row of labels', async () => {
  const note = { matches: () => true, value: 'The piano is' };
  vi.stubGlobal('document', { activeElement: note });
  hear('You have new messages');
  await vi.advanceTimersByTimeAsync(300_000);
  expect(news()).toEqual([]);
  noteCode();
  vi.stubGlobal('document', { activeElement: null });
  await vi.advanceTimersByTimeAsync(60_000);
  noteCode();
  // The second code starts the quiet time anew: 160 seconds after the first and 100 after the
  // second, the user still counts as scanning. At 130 seconds after the second, he no longer does.
  await vi.advanceTimersByTimeAsync(100_000);
  expect(news()).toEqual([]);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(news()).toEqual(['You have new messages']);
  noteCode();
  hear('Job deleted');
  // The code was noted a moment ago, but a new page ends the run of scans, so the news come within
  // the two seconds that open waits.
  await open('views/menu.html');
  expect(news()).toEqual(['You have new messages', 'Job deleted']);
});

test('news are read when the page comes to which they led; who writes about them finds them again after a restart', async () => {
  const kept = () => JSON.parse(storage.get('crewNews JS')!);
  const goTo = (isWriting: boolean) => async () => {
    currentVisit().end();
    startVisit();
    return isWriting;
  };
  // The first news lead to a page and are forgotten at once. The second ones lead to a page where
  // the user writes, so they stay in storage until that visit ends.
  told.mockImplementationOnce(goTo(false)).mockImplementationOnce(goTo(true));
  hear('You have new messages');
  hear('Job deleted');
  await wait();
  expect(kept()).toEqual([['test', 'Job deleted']].map((piece) => JSON.stringify(piece)));
  await open('views/menu.html');
  expect(kept()).toHaveLength(1);
  await open('views/menu.html');
  expect(kept()).toEqual([]);
});

test('what came while a customer had the phone waits for its user, whoever signs in before him', async () => {
  await open('views/review.html?lock=true', true);
  hear('Job deleted');
  await wait();
  setCurrentDefaults();
  signIn('KB');
  await open('views/menu.html');
  expect(news()).toEqual([]);
  signIn('JS');
  await open('views/menu.html');
  // Opening one more page shows that the news were forgotten after they had been told once.
  await open('views/jobs.html');
  expect(news()).toEqual(['Job deleted']);
});

test('a question that closed with the session comes again', async () => {
  told.mockImplementation((text) => message.confirm(text));
  hear('Job deleted');
  await wait();
  setCurrentDefaults();
  // The closed question must come to its end while JS is signed out. If he were back already, the
  // news would count as read and be dropped.
  await wait();
  signIn('JS');
  await open('views/menu.html');
  expect(news()).toEqual(['Job deleted', 'Job deleted']);
  // Answers the second question, so that the telling comes to an end and doesn't block the next
  // test.
  message.back();
  await wait();
});

test('the next news wait until the page is left to which the last ones led, and come once', async () => {
  told.mockImplementationOnce(() => open('views/message.html'));
  for (const text of ['Job 1 deleted', 'Job 2 deleted', 'Job 2 deleted']) hear(text);
  await wait();
  expect(news()).toEqual(['Job 1 deleted']);
  // The same text as the first news, but those have been read and forgotten, so it counts as new.
  // The repeated Job 2 was still waiting and is kept once.
  hear('Job 1 deleted');
  await open('views/menu.html');
  expect(news()).toEqual(['Job 1 deleted', 'Job 2 deleted', 'Job 1 deleted']);
});
