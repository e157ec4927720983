import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { encoding } from './scrambler';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const MS_PER_HOUR = 3_600_000;
const createValue = (length: number) => 'setsync-10/4 b'.repeat(20).slice(0, length);

test('values of all lengths can be read on each day of a leap year, and an hour later after midnight', () => {
  for (let day = 0; day < 366; day++) {
    vi.setSystemTime(Date.UTC(2024, 0, 1 + day, 23, 59));
    const maxLength = new Date().getUTCDate() + 257;
    // The first month tests every length. The other months test a few.
    for (let length = 1; length <= maxLength; length += day < 31 ? 1 : 64) {
      const scrambled = encoding.webEncode(createValue(length));
      const readingTimes = [new Date(), new Date(Date.now() + MS_PER_HOUR)];
      const decodedValues = readingTimes.map((now) => encoding.webDecodePlain(scrambled, now));
      if (decodedValues.some((value) => value !== createValue(length)))
        expect.fail(`${new Date().toISOString()}, length ${length}`);
    }
    expect(() => encoding.webEncode('x'.repeat(maxLength + 1))).toThrow(RangeError);
  }
});

test.each(['p', 'Jörg@møve.example', 'pass=word+/~_. -&%?#', '密码🔑', '~b64.u8'])(
  'the password %s can be scrambled and read again',
  (password) => {
    const scrambled = encoding.webEncode(password, true);
    expect(scrambled).toMatch(/^\d+-[\w.~!*$]+$/);
    expect(encodeURI(scrambled)).toBe(scrambled);
    expect(encoding.webEncode(password, true)).not.toBe(scrambled);
    expect(encoding.webDecode(scrambled)).toMatch(/^~b64\.u8[\w.~]+$/);
    expect(encoding.webDecodePlain(scrambled)).toBe(password);
  },
);

test('a value that is two days old, cut off or invalid is read as an empty text', () => {
  const scrambled = encoding.webEncode('setsync');
  const twoDaysLater = new Date(Date.now() + 48 * MS_PER_HOUR);
  expect(encoding.webDecodePlain(scrambled, twoDaysLater)).toBe('');
  for (const text of ['', undefined, '-', 'abc', '1-a', scrambled.slice(0, -3), `1${scrambled}`]) {
    expect(encoding.webDecodePlain(text)).toBe('');
  }
});
