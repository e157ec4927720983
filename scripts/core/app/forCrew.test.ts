/*
 * Checks with a mocked listener that news arriving while a customer has the phone is held back,
 * and goes only to the user who was signed in when it came.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { visited } from '#core/navigation/history/visited';
import { setHandedOver } from '#session/access/handOver';
import { current } from '#session/current';
import { events } from '#session/events';
import { forCrew } from './forCrew';

const tell = vi.fn();
const hear = forCrew(tell);
const signIn = (username: string) => Object.assign(current, { sync: { username, password: '', salt: '' } });

function open(address: string, isHandedOver: boolean): void {
  visited.add(address);
  setHandedOver(isHandedOver);
  events.emit('pageOpens', { name: '', bare: false });
}

beforeEach(() => {
  // The order matters: opening a plain page as JS empties what an earlier case left waiting, and
  // only then are the calls forgotten.
  signIn('JS');
  open('views/jobs.html', false);
  tell.mockClear();
});

test.each([
  ['the password is given', true, 'JS', 1],
  ['he leaves a page that has none', false, 'JS', 1],
  ['somebody else has signed in', true, 'KB', 0],
])('a customer reads no news; afterwards, when %s, they are told or not', (_, hasPassword, next, times) => {
  open('views/menu.html?lock=true', hasPassword);
  hear('Ms de Vries disputes the bill');
  open('views/review.html?lock=true', hasPassword);
  expect(tell).not.toHaveBeenCalled();
  signIn(next);
  // Two pages open, so a count of 1 also shows that the second page doesn't tell the same news
  // again. For KB the entry is dropped, not kept for JS.
  for (const page of ['jobs', 'menu']) open(`views/${page}.html`, false);
  expect(tell).toHaveBeenCalledTimes(times);
  hear('Booked twice');
  expect(tell).toHaveBeenCalledTimes(times + 1);
});
