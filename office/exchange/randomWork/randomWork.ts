import { expect, test, vi } from 'vitest';
import { sync, syncWorker } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { database, type TableName } from '#database/database';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { current } from '#session/current';
import type { Dice } from '../simulation';
import { device, switchToPhoneOf } from '../twoPhones/bothPhones';
import { type RandomActions, runRandomTest } from './randomTest';

/*
 * Two of a crew and the office work on one job, in whatever order, by the functions that the screens call. A calculator is
 * told of each entry. In the end both phones and the office say what it says, and nothing goes any more. SEEDS=300 plays
 * more than usual, from SEED=17 on.
 */

/** A small one: each story begins with it on both phones. */
export const SMALL_JOB = 'R10251';

const crew = ['JS', 'KB'];

export const pickRandom = <T>(dice: Dice, list: readonly T[]): T | undefined => list[dice(list.length)];

const later = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000);
const nextMorning = () => vi.setSystemTime(new Date().setHours(32, 0, 0, 0));

async function takePhone(name: string): Promise<void> {
  await switchToPhoneOf(name);
  await setCurrentRemoval(SMALL_JOB);
}

const refresh = async () =>
  (await sync.sendPendingChanges({ silent: true, userDriven: true, rpidnumber: SMALL_JOB })).outcome;

/** The regular run. The next one comes when the story says so. */
async function sendByItself(): Promise<boolean> {
  const isDone = await syncWorker('ChatSync', 'now');
  await syncWorker('ALL');
  return isDone;
}

/**
 * Whether changes have gone out without an answer. Where two have counted, one of the counts may then be missing: nobody can
 * tell it from the other.
 */
export const syncState = { hasUnacknowledgedChanges: false };

/** To who only sends, an office may say no more than "TRUE". */
const plain = { plain: true, about: 'tableID' };
const mishaps = [{ lose: true }, { cut: true }, { down: true }, { page: true }, plain];

/** Sends, and answers what is on its way then: the office takes it in when this is called. */
export async function sendDelayed(): Promise<() => Promise<unknown>> {
  const letters: (() => Promise<unknown>)[] = [];
  const post = globalThis.fetch;
  const way = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const body = init?.body instanceof Blob ? await init.body.text() : '';
    if (!/<size>[1-9]/.test(body)) return post(url, init);
    letters.push(() => post(url, { method: 'POST', body }));
    throw new TypeError('On its way');
  });
  await sendByItself();
  way.mockRestore();
  return () => Promise.all(letters.map((arrive) => arrive()));
}

const exchange: RandomActions = {
  async refresh() {
    expect(await refresh()).toBe('done');
    return 'refreshes the job';
  },
  async send() {
    expect(await sendByItself()).toBe(true);
    return 'sends';
  },
  async fail(dice) {
    const [mishap, isLater] = [pickRandom(dice, mishaps)!, !!dice(2)];
    syncState.hasUnacknowledgedChanges ||= (await device.pendingChanges()).length > 0;
    // The news that are asked for first come through.
    if (isLater) await device.simulateFault({ slow: 1 });
    await device.simulateFault(mishap);
    await (mishap !== plain && dice(2) ? refresh() : sendByItself());
    await device.simulateFault({});
    return `sends, and the ${isLater ? 'second' : 'first'} answer is ${Object.keys(mishap)[0]}`;
  },
  async cross() {
    const { username } = current.sync;
    syncState.hasUnacknowledgedChanges ||= (await device.pendingChanges()).length > 0;
    const arrive = await sendDelayed();
    later(2);
    await takePhone(crew.find((name) => name !== username)!);
    await sendByItself();
    await arrive();
    return 'sends, and a colleague does while it is on its way';
  },
  async sleep() {
    nextMorning();
    return 'sleeps';
  },
};

/** What the office corrects then is the last word. */
export async function hasNoPendingChanges(): Promise<boolean> {
  for (const name of crew) {
    await takePhone(name);
    if ((await device.pendingChanges()).length) return false;
  }
  return true;
}

async function begin(prepare?: () => unknown): Promise<void> {
  vi.restoreAllMocks();
  vi.useFakeTimers({ toFake: ['Date'] });
  nextMorning();
  // Whoever is asked agrees.
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  vi.spyOn(message, 'alert').mockResolvedValue(true);
  syncState.hasUnacknowledgedChanges = false;
  await device.post('reset');
  await prepare?.();
  for (const name of crew) {
    await switchToPhoneOf(name);
    await database.deleteData(true);
    expect(await refresh()).toBe('done');
  }
}

const tables = ['Removal', 'Diary', 'Remcost', 'Reminvent', 'Custinvh', 'Custinvd', 'Costs'];
const atOffice = async () => Promise.all(tables.map((table) => device.officeRows(table, { rpidnumber: SMALL_JOB })));

/** After two runs of each phone nothing goes any more. */
async function comeToRest(): Promise<void> {
  const run = async () => {
    for (const name of crew) {
      later(20);
      await takePhone(name);
      expect(await refresh()).toBe('done');
    }
  };
  await run();
  await run();
  const before = await atOffice();
  expect(await hasNoPendingChanges()).toBe(true);
  await run();
  expect(await atOffice(), 'what still goes').toEqual(before);
}

type Rows = readonly Readonly<Record<string, string>>[];

/** The rows of the job on the phone in hand; goods stand under the office's name for them. */
async function rowsHere(table: string): Promise<Rows> {
  const isOfItems = table === 'Reminvent' || table === 'Remcost';
  const conditions = [{ name: 'rpidnumber' as never, op: 'key', val: SMALL_JOB }] as const;
  const rows = await database.q({ table: isOfItems ? 'Remcost' : (table as TableName), conditions });
  return (rows as object[] as Rows).filter(
    ({ rcinvent }) => !isOfItems || (rcinvent === 'Y') === (table === 'Reminvent'),
  );
}

/** What each phone has in these columns is what the office has. No figure is as good as 0. */
export async function expectPhonesMatchOffice(table: string, key: string, columns: string): Promise<void> {
  const textsOf = (rows: Rows) =>
    rows.flatMap((row) =>
      columns.split(' ').map((column) => `${row[key]} ${column}: ${Number(row[column] ?? 0) === 0 ? '' : row[column]}`),
    );
  const there = textsOf(await device.officeRows(table, { rpidnumber: SMALL_JOB }));
  const only = (one: string[], other: string[]) => one.filter((text) => !other.includes(text)).sort();
  for (const name of crew) {
    await takePhone(name);
    const here = textsOf(await rowsHere(table));
    expect(only(here, there), `what only ${name} has, and only the office`).toEqual(only(there, here));
  }
}

/** Runs this on each phone. */
export async function forEachPhone(look: (name: string) => Promise<unknown>): Promise<void> {
  for (const name of crew) {
    await takePhone(name);
    await look(name);
  }
}

interface Work {
  begin?(): unknown;
  crew: RandomActions;
  /** What the office does by hand. */
  office?: RandomActions;
  /** Before all send for the last time. */
  beforeLastSync?(): Promise<unknown>;
  end(): Promise<unknown>;
}

const inTime = (deeds: RandomActions, name?: string): RandomActions =>
  Object.fromEntries(
    Object.entries(deeds).map(([deed, work]) => [
      deed,
      async (dice) => {
        later(5 + dice(600));
        if (name) await takePhone(name);
        return work(dice);
      },
    ]),
  );

const first = Number(process.env.SEED ?? 1);
export const seeds = Array.from({ length: Number(process.env.SEEDS ?? 2) }, (_, place) => first + place);

export function testRandomWork(title: string, work: Work): void {
  // There is more to do than to exchange.
  const often = [1, 2, 3].flatMap((time) => Object.entries(work.crew).map(([deed, does]) => [`${deed} ${time}`, does]));
  const deeds: RandomActions = { ...Object.fromEntries(often), ...exchange };
  const game = {
    begin: () => begin(work.begin),
    actions: {
      ...Object.fromEntries(crew.map((name) => [name, inTime(deeds, name)])),
      ...(work.office && { Office: inTime(work.office) }),
    },
    async end() {
      await work.beforeLastSync?.();
      await comeToRest();
      await work.end();
    },
  };
  test.each(seeds)(`${title}: story %i`, { timeout: 120_000 }, (seed) => runRandomTest(game, seed, 14));
}
