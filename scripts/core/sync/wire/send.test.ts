/*
 * Checks that requests get through when the device has a wrong date or sleeps. A fake global
 * `fetch` answers them, so the app's own encoding and timeout code runs without a network. The
 * clock gap that `http` learns from a reply outlives the request and isn't reset between tests, so
 * a test that relies on a gap must first bring it about.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { http } from '#device/http';
import { encoding } from '#libs/scrambler';
import { getFromServer, pingServer } from './send';
import { web } from './web';

afterEach(() => void vi.useRealTimers().unstubAllGlobals());

/**
 * Three days change the day of the month in any month. `sendWithServerDate` compares only that day
 * before it repeats a refused request.
 */
const THREE_DAYS = 3 * 86_400_000;

/** This server can only read requests that were encoded for its own date. */
const createServer = (getServerDate: () => Date) =>
  vi.fn(async (url: string) => {
    const process = new URL(url, 'http://office').searchParams.get('p');
    const canRead = encoding.webDecodePlain(process, getServerDate());
    const text = canRead ? 'TRUE' : 'FALSE The office does not know this name and password.';
    // A refusal carries the date too, or the app couldn't learn it. `toUTCString` drops the
    // milliseconds, so the learned gap is only about three days.
    return new Response(text, { headers: { Date: getServerDate().toUTCString() } });
  });

test('a device with a wrong date can reach the server, and replies of other servers don’t change the date that it uses', async () => {
  const server = createServer(() => new Date(Date.now() - THREE_DAYS));
  vi.stubGlobal('fetch', server);
  expect(await pingServer()).toBe('TRUE');
  vi.stubGlobal('fetch', async () => new Response('a map'));
  await http.send({ url: 'https://maps.example' });
  // The first ping took two calls, the refused one and its repetition. Only those of the second
  // ping should count.
  server.mockClear();
  vi.stubGlobal('fetch', server);
  expect(await pingServer()).toBe('TRUE');
  expect(server).toHaveBeenCalledOnce();
});

test('the server receives the user name and password as they were typed, with capitals and umlauts', () => {
  const login = { username: 'jo.smith@lantern.example', password: 'Flügel #7!' };
  const parameters = new URL(web.getSyncURL({ process: 'getsync', ...login }), 'http://office').searchParams;
  const sentLogin = [parameters.get('a'), parameters.get('b')];
  expect(sentLogin.map((value) => encoding.webDecodePlain(value, http.serverTime()))).toEqual(Object.values(login));
});

test('after the user has corrected a wrong date, the server can read the next request', async () => {
  vi.stubGlobal(
    'fetch',
    createServer(() => new Date(Date.now() - THREE_DAYS)),
  );
  await pingServer();
  expect(Math.round(http.clockGap() / THREE_DAYS)).toBe(1);
  // If the device can't notice that its clock was set, it learns the right date from the server's reply.
  vi.stubGlobal(
    'fetch',
    createServer(() => new Date()),
  );
  expect(await getFromServer({ process: 'getsync' })).toBe('TRUE');
  vi.stubGlobal(
    'fetch',
    createServer(() => new Date(Date.now() - THREE_DAYS)),
  );
  await pingServer();
  // No request follows, so the gap must vanish because the clock was set, not because of a reply.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - THREE_DAYS });
  expect(http.clockGap()).toBe(0);
});

// The timeout is 700,000 ms, checked every 2000 ms. After 7,200,000 ms of sleep, the check at 2000
// finds the request overdue, and the one at 4000 aborts it. So a reply at 3000 still counts, but
// one at 9000 is too late.
test.each([
  { sleepTime: 600_000, replyTime: 9000, result: 'TRUE' },
  { sleepTime: 7_200_000, replyTime: 3000, result: 'TRUE' },
  { sleepTime: 7_200_000, replyTime: 9000, result: 'request timeout' },
])(
  'if the phone sleeps for $sleepTime ms during a request, and the reply comes $replyTime ms later, the result is "$result"',
  async ({ sleepTime, replyTime, result }) => {
    vi.useFakeTimers();
    vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
      return new Promise((resolve, reject) => {
        setTimeout(() => resolve(new Response('TRUE')), replyTime);
        signal!.addEventListener('abort', reject);
      });
    });
    const reply = getFromServer({ process: 'getsync' }).catch((error) => error.message);
    vi.setSystemTime(Date.now() + sleepTime);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await reply).toBe(result);
  },
);
