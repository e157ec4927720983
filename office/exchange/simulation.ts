import { vi } from 'vitest';
import { databaseChannel } from '../../tests/support/setup';
import { hotelLoginPage } from '../faults';
import { createOffice } from '../office';
import type { Dice } from './dice';

/*
 * Simulates an unreliable network and an app that may crash at any moment, for tests with random events. Everything
 * that is random comes from one seed, so that a test that has failed can be repeated exactly.
 */

/** Other pending work continues in these turns of the event loop. */
export async function waitForTurns(count: number): Promise<void> {
  for (let i = 0; i < count; i++) await new Promise((resolve) => setImmediate(resolve));
}

/** Moves the simulated clock forward, because the work may wait for timers. */
export async function advanceTimeUntilDone<T>(work: Promise<T>): Promise<T> {
  let isDone = false;
  work.catch(() => {}).then(() => (isDone = true));
  for (let i = 0; !isDone; i++) {
    if (i > 50_000) throw new Error('Something waits for ever.');
    await waitForTurns(1);
    vi.advanceTimersByTime(10);
  }
  return work;
}

/**
 * Stands in for `Blob`. A real one is read on another thread, which takes a different time in each run. Then the same
 * seed would not lead to the same events.
 */
class PlainBlob {
  readonly text: string;
  constructor(parts: (string | PlainBlob)[]) {
    this.text = parts.map((part) => (part instanceof PlainBlob ? part.text : part)).join('');
  }
}

/**
 * Replaces `fetch` by a network that leads to a practice office. `reliability` is the percentage of requests that are
 * answered without trouble.
 */
export function openUnreliableOffice(dice: Dice, network: { reliability: number }) {
  const office = createOffice();
  const sendToOffice = (url: string, body = ''): Promise<string> =>
    new Promise((resolve) => {
      const request = Object.assign(body ? [Buffer.from(body)] : [], { url, method: body ? 'POST' : 'GET' });
      office(request as never, { writeHead: () => {}, end: resolve } as never, () => {});
    });
  const failures: ((getReply: () => Promise<string>) => Promise<string>)[] = [
    () => Promise.reject(new Error('No network.')),
    async () => hotelLoginPage,
    (getReply) => getReply().then(() => Promise.reject(new Error('The answer was lost.'))),
    (getReply) => getReply().then((reply) => reply.slice(0, dice(reply.length))),
    (getReply) => getReply().then((reply) => waitForTurns(300).then(() => reply)),
  ];
  vi.stubGlobal('Blob', PlainBlob);
  vi.stubGlobal('fetch', async (url: string, { body, signal }: { body: PlainBlob; signal: AbortSignal }) => {
    const getReply = () => waitForTurns(dice(10)).then(() => sendToOffice(url, body.text));
    const reply = dice(100) < network.reliability ? getReply() : failures[dice(failures.length)]!(getReply);
    const abort = new Promise<never>((_, reject) => signal.addEventListener('abort', reject));
    const text = await Promise.race([reply, abort]);
    return { ok: true, headers: new Headers(), arrayBuffer: async () => Buffer.from(text) };
  });
  return {
    readRows: async (table: string): Promise<Record<string, string>[]> =>
      JSON.parse(await sendToOffice(`/office/${table}.json`)),
    editRow: (table: string, row: object) => sendToOffice(`/office/${table}.json`, JSON.stringify(row)),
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

/**
 * `storedEntries` is what the last run has left in the device's storage. The databases are still there as well.
 *
 * The app crashes after `crash.stepsLeft` more steps of its databases: from then on, no step is done or answered.
 * `storageAfterCrash` then resolves with the `storedEntries` for the next start.
 */
export async function startApp(dice: Dice, storedEntries: Iterable<[string, string]>) {
  const now = Date.now();
  vi.clearAllTimers();
  vi.setSystemTime(now);
  // Without this, the modules would keep the state of the app that has crashed.
  vi.resetModules();
  const app = await loadApp();
  for (const [key, value] of storedEntries) app.storage.set(key, value);
  const crash = { stepsLeft: Number.POSITIVE_INFINITY, end: () => {} };
  const storageAfterCrash = new Promise<void>((resolve) => {
    crash.end = resolve;
  }).then(() => app.storage.keys().map((key): [string, string] => [key, app.storage.get(key)!]));
  let previousStep: Promise<unknown> = Promise.resolve();
  app.sql.setChannel((operation, ...args) => {
    const step = previousStep.then(async () => {
      await waitForTurns(dice(3));
      if (crash.stepsLeft-- > 0) return databaseChannel(operation, ...args);
      crash.end();
      return new Promise<never>(() => {});
    });
    previousStep = step.catch(() => {});
    return step;
  });
  return { ...app, crash, storageAfterCrash };
}

export type App = Awaited<ReturnType<typeof startApp>>;
