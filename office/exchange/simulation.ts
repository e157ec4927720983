import { vi } from 'vitest';
import { databaseChannel } from '../../tests/support/setup';
import { hotelLoginPage } from '../faults';
import { createOffice } from '../office';

export type Dice = (sides: number) => number;

/** The same seed throws the same numbers. */
export function createDice(seed: number): Dice {
  let state = seed * 7919 + 1;
  return (sides) => {
    state = (state * 48271) % 2147483647;
    return (state >> 8) % sides;
  };
}

/** Moments in which others go on with their work. */
export async function waitForTurns(count: number): Promise<void> {
  for (let i = 0; i < count; i++) await new Promise((resolve) => setImmediate(resolve));
}

/** Lets time pass until the work is done. */
export async function advanceTimeUntilDone<T>(work: Promise<T>): Promise<T> {
  let isOver = false;
  work.catch(() => {}).then(() => (isOver = true));
  for (let i = 0; !isOver; i++) {
    if (i > 50_000) throw new Error('Something waits for ever.');
    await waitForTurns(1);
    vi.advanceTimersByTime(10);
  }
  return work;
}

/** Others are read on a thread of their own: then no seed would show the same twice. */
class PlainBlob {
  readonly text: string;
  constructor(parts: (string | PlainBlob)[]) {
    this.text = parts.map((part) => (part instanceof PlainBlob ? part.text : part)).join('');
  }
}

/** An office, and the way there: of a hundred messages, `luck` get there and back. */
export function openUnreliableOffice(dice: Dice, weather: { luck: number }) {
  const office = createOffice();
  const ask = (url: string, body = ''): Promise<string> =>
    new Promise((resolve) => {
      const request = Object.assign(body ? [Buffer.from(body)] : [], { url, method: body ? 'POST' : 'GET' });
      office(request as never, { writeHead: () => {}, end: resolve } as never, () => {});
    });
  const mishaps: ((answer: () => Promise<string>) => Promise<string>)[] = [
    () => Promise.reject(new Error('No network.')),
    async () => hotelLoginPage,
    (answer) => answer().then(() => Promise.reject(new Error('The answer was lost.'))),
    (answer) => answer().then((text) => text.slice(0, dice(text.length))),
    (answer) => answer().then((text) => waitForTurns(300).then(() => text)),
  ];
  vi.stubGlobal('Blob', PlainBlob);
  vi.stubGlobal('fetch', async (url: string, { body, signal }: { body: PlainBlob; signal: AbortSignal }) => {
    const answer = () => waitForTurns(dice(10)).then(() => ask(url, body.text));
    const reply = dice(100) < weather.luck ? answer() : mishaps[dice(mishaps.length)]!(answer);
    const abort = new Promise<never>((_, reject) => signal.addEventListener('abort', reject));
    const text = await Promise.race([reply, abort]);
    return { ok: true, headers: new Headers(), arrayBuffer: async () => Buffer.from(text) };
  });
  return {
    rows: async (table: string): Promise<Record<string, string>[]> => JSON.parse(await ask(`/office/${table}.json`)),
    edit: (table: string, row: object) => ask(`/office/${table}.json`, JSON.stringify(row)),
  };
}

const loadApp = async () => ({
  ...(await import('#session/access/cipher')),
  ...(await import('#session/current')),
  ...(await import('#session/access/installation')),
  ...(await import('#core/sync/sync')),
  ...(await import('#database/database')),
  ...(await import('#records/jobs/removal')),
  ...(await import('#device/sql/sql')),
  ...(await import('#device/storage')),
});

/** The app after a tap on its icon, with what earlier runs have kept. It dies after so many steps of its databases. */
export async function startApp(dice: Dice, kept: Iterable<[string, string]>) {
  const now = Date.now();
  vi.clearAllTimers();
  vi.setSystemTime(now);
  vi.resetModules();
  const app = await loadApp();
  for (const [key, value] of kept) app.storage.set(key, value);
  const crash = { stepsLeft: Number.POSITIVE_INFINITY, end: () => {} };
  const storageAfterCrash = new Promise<void>((resolve) => {
    crash.end = resolve;
  }).then(() => app.storage.keys().map((key): [string, string] => [key, app.storage.get(key)!]));
  let last: Promise<unknown> = Promise.resolve();
  app.sql.connect((op, ...args) => {
    const step = last.then(async () => {
      await waitForTurns(dice(3));
      if (crash.stepsLeft-- > 0) return databaseChannel(op, ...args);
      crash.end();
      return new Promise<never>(() => {});
    });
    last = step.catch(() => {});
    return step;
  });
  return { ...app, crash, storageAfterCrash };
}

export type App = Awaited<ReturnType<typeof startApp>>;
