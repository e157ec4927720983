import { html } from 'lit';
import { beforeEach, expect, test, vi } from 'vitest';
import { visited } from '#core/navigation/history/visited';
import { modals } from '#core/view/layers/modals';
import { setHandedOver } from '#session/access/handOver';
import { current } from '#session/current';
import { events } from '#session/events';
import { betweenWindows, forCrew } from './forCrew';

const tell = vi.fn();
const hear = forCrew(tell);
const signIn = (username: string) => Object.assign(current, { sync: { username, password: '', salt: '' } });

function open(address: string, isHandedOver: boolean): void {
  visited.add(address);
  setHandedOver(isHandedOver);
  events.emit('pageOpens', { name: '', bare: false });
}

beforeEach(() => {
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
  for (const page of ['jobs', 'menu']) open(`views/${page}.html`, false);
  expect(tell).toHaveBeenCalledTimes(times);
  hear('Booked twice');
  expect(tell).toHaveBeenCalledTimes(times + 1);
});

test.each([
  ['he goes on', false, 'JS', 1],
  ['a customer has the phone', true, 'JS', 0],
  ['somebody else has signed in', false, 'KB', 0],
])(
  'news leave an open form alone; once it is closed, when %s, they are told or not',
  async (_, isLocked, next, times) => {
    vi.useFakeTimers();
    open('views/jobs.html', false);
    void modals.show(() => ({ title: 'Edit', content: html`` }));
    void betweenWindows(tell)('You have new messages');
    await vi.advanceTimersByTimeAsync(60_000);
    expect(tell).not.toHaveBeenCalled();
    open(`views/menu.html?lock=${isLocked}`, isLocked);
    signIn(next);
    modals.closeAll();
    await vi.advanceTimersByTimeAsync(2000);
    expect(tell).toHaveBeenCalledTimes(times);
    vi.useRealTimers();
  },
);
