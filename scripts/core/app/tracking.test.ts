/*
 * Follows the tracking timer with a fake clock through sign-in, a logged event and changed
 * settings, counting the positions logged so far.
 */
import { expect, test, vi } from 'vitest';
import { event } from '#records/messages/event';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { events } from '#session/events';
import type { ReferenceRow } from '#session/rows';
import { resetGeoEvent } from './tracking';

test('the position of the device is logged when nothing else was logged for a whole interval', () => {
  vi.useFakeTimers();
  // The spy has to be in place before a timer starts, because the timer is given the function that
  // `event` holds at that moment.
  const logPosition = vi.spyOn(event, 'autoEvent').mockReturnValue();
  const countAfter = (minutes: number) => {
    vi.advanceTimersByTime(minutes * 60_000 + 1000);
    return logPosition.mock.calls.length;
  };
  const startTracking = (minutes: string) => {
    const settings = { EnableGPSTracking: 'Yes', TrackingIntervalSetting: minutes };
    fillCodes(Object.entries(settings).map(([ccode, cvalue]) => ({ ctype: 'Setting', ccode, cvalue }) as ReferenceRow));
    resetGeoEvent();
  };
  startTracking('15');
  expect(countAfter(100), 'nobody is signed in').toBe(0);
  current.user = { ...current.user, ccode: 'JO' };
  startTracking('15');
  expect(countAfter(10)).toBe(0);
  events.emit('eventLogged');
  expect(countAfter(14)).toBe(0);
  // The event restarted the 15 minutes, so the timer is due after 901 seconds: 841 have passed
  // above, and these 61 make 902.
  expect(countAfter(1)).toBe(1);
  startTracking('Disabled');
  expect(countAfter(100)).toBe(1);
  // This is 3,000,001,000 ms, more than a browser timer can hold. Without the cap it would fire
  // almost at once.
  startTracking('50000');
  expect(countAfter(100)).toBe(1);
});
