import { expect, test, vi } from 'vitest';
import { openModals } from '#core/view/dialogs/modals';
import { scanWithCamera } from './cameraScan';
import { createRepeatFilter } from './repeatFilter';
import { createScanBuffer } from './scanBuffer';

const camera = vi.hoisted(() => ({ open: vi.fn(), read: vi.fn(), close: vi.fn() }));
vi.mock('#device/hardware/scanner', () => ({ scanner: camera }));

test.each([
  ['1 2 Backspace 3 Enter', ['123']],
  ['Shift a b Tab', ['Ab']],
  ['1 ` 2 Return Enter', ['1', '2']],
  ['Escape CapsLock 4 ArrowLeft Unidentified 2 Enter', ['42']],
])('the keys %s are the codes %j', (keys, codes) => {
  const { read } = createScanBuffer();
  expect(keys.split(' ').flatMap((key) => read(key)?.code ?? [])).toEqual(codes);
});

test.each([
  ['a scanner at a cable', '10234005', 4, true],
  ['a scanner over the air', '10234005', 45, true],
  ['a short label', '470', 15, true],
  ['the fastest typist', '10234005', 60, false],
  ['two fingers that come down almost at once', '7', 35, false],
])('%s is told by its pace', (_, code, pace, isFast) => {
  const { read } = createScanBuffer();
  const ends = [...code, 'Enter'].map((key, place) => read(key, 1000 + place * pace));
  expect(ends.at(-1)).toEqual({ code, isFast });
});

test('a label that stays before the camera counts once, and again when it has been away', () => {
  const series = createRepeatFilter();
  const look = (...pictures: string[][]) => pictures.flatMap((codes) => series.selectNewCode(codes, 100) ?? []);
  expect(look(['A'], ['A'], [], [], ['A', 'B'], ['B', 'A'])).toEqual(['A', 'B']);
  expect(look(...Array(10).fill([]), ['B'])).toEqual(['B']);
  expect(series.startSeries(200)).toBe('B');
  expect(series.startSeries(9000)).toBe('');
  expect(look(['B'])).toEqual(['B']);
});

test('a camera that the phone takes away is opened again, but not without a pause', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { createElement: () => ({}) });
  const streams: { active: boolean }[] = [];
  camera.open.mockImplementation(async () => streams[streams.push({ active: streams.length > 2 }) - 1]);
  camera.read.mockImplementation(async () => (streams.at(-1)?.active ? ['R7'] : []));
  const code = scanWithCamera({});
  openModals()[0]?.draw();
  await vi.advanceTimersByTimeAsync(500);
  expect(streams).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(9000);
  expect(streams).toHaveLength(4);
  expect(await code).toBe('R7');
});
