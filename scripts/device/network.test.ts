import { afterEach, expect, test, vi } from 'vitest';
import { network } from './network';

afterEach(() => void vi.unstubAllGlobals());

test('a change to Wi-Fi is noticed without being offline in between, and a change of speed is ignored', async () => {
  const connection = Object.assign(new EventTarget(), { type: 'cellular' });
  vi.stubGlobal('navigator', { onLine: true, connection });
  vi.stubGlobal('window', Object.assign(new EventTarget(), { navigator }));
  await network.watch();
  const reportedTypes: string[] = [];
  network.state.subscribe(({ type }) => void reportedTypes.push(type));
  for (const type of ['cellular', 'wifi', 'wifi']) {
    connection.type = type;
    connection.dispatchEvent(new Event('change'));
    await new Promise((resolve) => setTimeout(resolve));
  }
  expect(reportedTypes).toEqual(['cellular', 'wifi']);
});
