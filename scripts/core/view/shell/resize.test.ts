import { afterEach, expect, test, vi } from 'vitest';
import { screenResized } from './resize';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('the keyboard stays while somebody types, and can come up again after the device was turned with it', () => {
  class Field {
    blur = vi.fn();
  }
  const field = new Field();
  vi.useFakeTimers();
  vi.stubGlobal('HTMLElement', Field);
  vi.stubGlobal('document', { activeElement: field });
  const losesFocusAt = (width: number, height: number) => {
    field.blur.mockClear();
    vi.stubGlobal('innerWidth', width);
    vi.stubGlobal('innerHeight', height);
    screenResized();
    vi.runAllTimers();
    return field.blur.mock.calls.length > 0;
  };
  expect(losesFocusAt(768, 1024)).toBe(false);
  expect(losesFocusAt(1024, 400)).toBe(false);
  expect([768, 400, 768].map((height) => losesFocusAt(1024, height))).toEqual([true, false, true]);
});
