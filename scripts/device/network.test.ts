import { afterEach, expect, test, vi } from 'vitest';
import { network } from './network';

afterEach(() => void vi.unstubAllGlobals());

test('a phone that joins a Wi-Fi without a gap is on Wi-Fi, and a change of speed is no news', async () => {
  const connection = Object.assign(new EventTarget(), { type: 'cellular' });
  vi.stubGlobal('navigator', { onLine: true, connection });
  vi.stubGlobal('window', Object.assign(new EventTarget(), { navigator }));
  await network.watch();
  const heard: string[] = [];
  network.state.subscribe(({ type }) => void heard.push(type));
  for (const type of ['cellular', 'wifi', 'wifi']) {
    connection.type = type;
    connection.dispatchEvent(new Event('change'));
    await new Promise((done) => setTimeout(done));
  }
  expect(heard).toEqual(['cellular', 'wifi']);
});
