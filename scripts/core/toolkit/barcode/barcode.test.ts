/*
 * Checks the path of a barcode from single keys or camera pictures to a finished code. The key
 * buffer and the repeat filter get their times as arguments, so only the camera test needs fake
 * timers.
 */
import { expect, test, vi } from 'vitest';
import { getOpenModals } from '#core/view/dialogs/modals';
import { scanWithCamera } from './cameraScan';
import { createRepeatFilter } from './repeatFilter';
import { createScanBuffer } from './scanBuffer';

/**
 * Vitest moves `vi.mock` above the imports, so its factory can only use a variable that
 * `vi.hoisted` creates equally early.
 */
const camera = vi.hoisted(() => ({ open: vi.fn(), read: vi.fn(), close: vi.fn() }));
vi.mock('#device/hardware/scanner', () => ({ scanner: camera }));

// Backspace doesn't delete the 2 here, it is skipped like the arrow keys. The backtick ends a code
// as Enter does, and a terminator without characters before it gives no code.
test.each([
  ['1 2 Backspace 3 Enter', ['123']],
  ['Shift a b Tab', ['Ab']],
  ['1 ` 2 Return Enter', ['1', '2']],
  ['Escape CapsLock 4 ArrowLeft Unidentified 2 Enter', ['42']],
])('the keys "%s" from a scanner result in the codes %j', (keys, codes) => {
  const { addKey } = createScanBuffer();
  expect(keys.split(' ').flatMap((key) => addKey(key)?.code ?? [])).toEqual(codes);
});

test.each([
  ['from a scanner with a cable', '10234005', 4, true],
  ['from a wireless scanner', '10234005', 45, true],
  ['from a scanner that reads a short barcode', '470', 15, true],
  ['from a very fast typist', '10234005', 60, false],
  ['from a person who presses two keys almost at once', '7', 35, false],
])('the speed of the keys shows that a code comes %s', (_, code, interval, isFast) => {
  const { addKey } = createScanBuffer();
  const results = [...code, 'Enter'].map((key, index) => addKey(key, 1000 + index * interval));
  expect(results.at(-1)).toEqual({ code, isFast });
});

test('a barcode that stays in front of the camera counts once, and again after it has been away', () => {
  const filter = createRepeatFilter();
  const readPictures = (...pictures: string[][]) => pictures.flatMap((codes) => filter.selectNewCode(codes, 100) ?? []);
  // Two empty pictures aren't enough to forget A, so only B is new in the fifth one. After ten
  // empty pictures, B counts again, although the time is still 100.
  expect(readPictures(['A'], ['A'], [], [], ['A', 'B'], ['B', 'A'])).toEqual(['A', 'B']);
  expect(readPictures(...Array(10).fill([]), ['B'])).toEqual(['B']);
  expect(filter.startSeries(200)).toBe('B');
  expect(filter.startSeries(9000)).toBe('');
  expect(readPictures(['B'])).toEqual(['B']);
});

test('if the phone takes the camera away, the app opens it again, but only after a pause', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { createElement: () => ({}) });
  const streams: { active: boolean }[] = [];
  // The length is read before the push, so the first three streams are inactive and the fourth is
  // active. With a pause of 1000 ms after each lost stream, the fourth opens after about 3000 ms.
  camera.open.mockImplementation(async () => streams[streams.push({ active: streams.length > 2 }) - 1]);
  camera.read.mockImplementation(async () => (streams.at(-1)?.active ? ['R7'] : []));
  const code = scanWithCamera({});
  getOpenModals()[0]?.draw();
  await vi.advanceTimersByTimeAsync(500);
  expect(streams).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(9000);
  expect(streams).toHaveLength(4);
  expect(await code).toBe('R7');
});
