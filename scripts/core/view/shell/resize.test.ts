/*
 * Replays a series of window sizes through screenResized, with fake timers to get past its
 * settling time; the calls build on each other, because the module remembers the last size and the
 * full height.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { screenResized } from './resize';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('a field loses its focus only when the user closes the keyboard, also after the device was turned', () => {
  class Field {
    blur = vi.fn();
  }
  const field = new Field();
  vi.useFakeTimers();
  // The resize code checks the focused element with instanceof HTMLElement, so the stub class must
  // take that name for blur to be called.
  vi.stubGlobal('HTMLElement', Field);
  vi.stubGlobal('document', { activeElement: field });
  const losesFocusAtSize = (width: number, height: number) => {
    field.blur.mockClear();
    vi.stubGlobal('innerWidth', width);
    vi.stubGlobal('innerHeight', height);
    screenResized();
    vi.runAllTimers();
    return field.blur.mock.calls.length > 0;
  };
  expect(losesFocusAtSize(768, 1024)).toBe(false);
  // The device is turned while the keyboard is open.
  expect(losesFocusAtSize(1024, 400)).toBe(false);
  // The keyboard closes, opens and closes.
  expect([768, 400, 768].map((height) => losesFocusAtSize(1024, height))).toEqual([true, false, true]);
});
