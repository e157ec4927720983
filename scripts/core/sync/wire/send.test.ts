import { afterEach, expect, test, vi } from 'vitest';
import { http } from '#device/http';
import { encoding } from '#libs/scrambler';
import { connect } from './send';

afterEach(() => vi.unstubAllGlobals());

const DAYS = 3 * 86_400_000;

test('a device with a wrong date is understood, and keeps to the office’s day whatever others answer', async () => {
  const there = () => new Date(Date.now() - DAYS);
  const isRead = (url: string) => encoding.webRead(new URL(url, 'http://office').searchParams.get('p'), there());
  const office = vi.fn(async (url: string) => {
    const text = isRead(url) ? 'TRUE' : 'FALSE The office does not know this name and password.';
    return new Response(text, { headers: { Date: there().toUTCString() } });
  });
  vi.stubGlobal('fetch', office);
  expect(await connect()).toBe('TRUE');
  vi.stubGlobal('fetch', async () => new Response('a map'));
  await http.send({ url: 'https://maps.example' });
  office.mockClear();
  vi.stubGlobal('fetch', office);
  expect(await connect()).toBe('TRUE');
  expect(office).toHaveBeenCalledOnce();
});

test.each([
  [403, 'FALSE Unknown user'],
  [423, 'Locked'],
])('with status %i the office’s own words count', async (status, text) => {
  vi.stubGlobal('fetch', async () => new Response(text, { status }));
  expect(await connect()).toBe(text);
});
