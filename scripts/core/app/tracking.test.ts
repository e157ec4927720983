import { expect, test, vi } from 'vitest';
import { event } from '#records/messages/event';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { events } from '#session/events';
import type { CodeRow } from '#session/rows';
import { resetGeoEvent } from './tracking';

test('says where the device is after a whole interval in which nothing was logged', () => {
  vi.useFakeTimers();
  const said = vi.spyOn(event, 'autoEvent').mockReturnValue();
  const after = (minutes: number) => {
    vi.advanceTimersByTime(minutes * 60_000 + 1000);
    return said.mock.calls.length;
  };
  const track = (minutes: string) => {
    const settings = { EnableGPSTracking: 'Yes', TrackingIntervalSetting: minutes };
    fillCodes(Object.entries(settings).map(([ccode, cvalue]) => ({ ctype: 'Setting', ccode, cvalue }) as CodeRow));
    resetGeoEvent();
  };
  track('15');
  expect(after(100), 'nobody is signed in').toBe(0);
  current.user = { ...current.user, ccode: 'JO' };
  track('15');
  expect(after(10)).toBe(0);
  events.emit('eventLogged');
  expect(after(14)).toBe(0);
  expect(after(1)).toBe(1);
  track('Disabled');
  expect(after(100)).toBe(1);
  track('50000');
  expect(after(100)).toBe(1);
});
