import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { encoding } from './scrambler';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const HOUR = 3_600_000;
const value = (length: number) => 'setsync-10/4 b'.repeat(20).slice(0, length);

test('every length comes back on every day of a month, every day of a leap year, and until the day after', () => {
  for (let day = 0; day < 366; day++) {
    vi.setSystemTime(Date.UTC(2024, 0, 1 + day, 23, 59));
    const most = new Date().getUTCDate() + 257;
    for (let length = 1; length <= most; length += day < 31 ? 1 : 64) {
      const sent = encoding.webEncode(value(length));
      const read = [new Date(), new Date(Date.now() + HOUR)].map((now) => encoding.webDecodePlain(sent, now));
      if (read.some((text) => text !== value(length))) expect.fail(`${new Date().toISOString()}, length ${length}`);
    }
    expect(() => encoding.webEncode('x'.repeat(most + 1))).toThrow(RangeError);
  }
});

test.each(['p', 'Jörg@møve.example', 'pass=word+/~_. -&%?#', '密码🔑', '~b64.u8'])(
  '%s survives as a password',
  (text) => {
    const sent = encoding.webEncode(text, true);
    expect(sent).toMatch(/^\d+-[\w.~!*$]+$/);
    expect(encodeURI(sent)).toBe(sent);
    expect(encoding.webEncode(text, true)).not.toBe(sent);
    expect(encoding.webDecode(sent)).toMatch(/^~b64\.u8[\w.~]+$/);
    expect(encoding.webDecodePlain(sent)).toBe(text);
  },
);

test('what is old, cut off or made up reads as nothing', () => {
  const sent = encoding.webEncode('setsync');
  const late = new Date(Date.now() + 48 * HOUR);
  expect(encoding.webDecodePlain(sent, late)).toBe('');
  for (const text of ['', undefined, '-', 'abc', '1-a', sent.slice(0, -3), `1${sent}`]) {
    expect(encoding.webDecodePlain(text)).toBe('');
  }
});
