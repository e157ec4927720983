import { afterEach, expect, test, vi } from 'vitest';
import { http } from '#device/http';
import { encoding } from '#libs/scrambler';
import { getFromOffice, pingOffice } from './send';
import { web } from './web';

afterEach(() => void vi.useRealTimers().unstubAllGlobals());

const DAYS = 3 * 86_400_000;

/** Understands what was scrambled for its own day. */
const officeAt = (there: () => Date) =>
  vi.fn(async (url: string) => {
    const isRead = encoding.webDecodePlain(new URL(url, 'http://office').searchParams.get('p'), there());
    const text = isRead ? 'TRUE' : 'FALSE The office does not know this name and password.';
    return new Response(text, { headers: { Date: there().toUTCString() } });
  });

test('a device with a wrong date is understood, and keeps to the office’s day whatever others answer', async () => {
  const office = officeAt(() => new Date(Date.now() - DAYS));
  vi.stubGlobal('fetch', office);
  expect(await pingOffice()).toBe('TRUE');
  vi.stubGlobal('fetch', async () => new Response('a map'));
  await http.send({ url: 'https://maps.example' });
  office.mockClear();
  vi.stubGlobal('fetch', office);
  expect(await pingOffice()).toBe('TRUE');
  expect(office).toHaveBeenCalledOnce();
});

test('the office reads name and password as they were typed, in whatever letters', () => {
  const typed = { username: 'jo.smith@lantern.example', password: 'Flügel #7!' };
  const sent = new URL(web.getSyncURL({ process: 'getsync', ...typed }), 'http://office').searchParams;
  expect([sent.get('a'), sent.get('b')].map((value) => encoding.webDecodePlain(value, http.serverTime()))).toEqual(
    Object.values(typed),
  );
});

test('once a wrong date is corrected, the office understands the very next question', async () => {
  vi.stubGlobal(
    'fetch',
    officeAt(() => new Date(Date.now() - DAYS)),
  );
  await pingOffice();
  expect(Math.round(http.clockGap() / DAYS)).toBe(1);
  // Where the device can't tell that its clock was set, the answer does.
  vi.stubGlobal(
    'fetch',
    officeAt(() => new Date()),
  );
  expect(await getFromOffice({ process: 'getsync' })).toBe('TRUE');
  vi.stubGlobal(
    'fetch',
    officeAt(() => new Date(Date.now() - DAYS)),
  );
  await pingOffice();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - DAYS });
  expect(http.clockGap()).toBe(0);
});

test.each([
  { slept: 600_000, answers: 9000, reply: 'TRUE' },
  { slept: 7_200_000, answers: 3000, reply: 'TRUE' },
  { slept: 7_200_000, answers: 9000, reply: 'request timeout' },
])(
  'a request during which its phone sleeps for $slept ms, with an answer $answers ms later, ends with $reply',
  async (how) => {
    vi.useFakeTimers();
    vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
      return new Promise((resolve, reject) => {
        setTimeout(() => resolve(new Response('TRUE')), how.answers);
        signal!.addEventListener('abort', reject);
      });
    });
    const reply = getFromOffice({ process: 'getsync' }).catch((error) => error.message);
    vi.setSystemTime(Date.now() + how.slept);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await reply).toBe(how.reply);
  },
);
