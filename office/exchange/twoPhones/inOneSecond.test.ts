import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { http } from '#device/http';
import { storage } from '#device/storage';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { createDice, type Dice } from '../simulation';
import { JOB } from '../testDevice';
import { device, syncJob, switchToPhoneOf as useOf } from './bothPhones';

const crew = ['KB', 'AB', 'JS'];

/** Each phone has heard the office at a time of its own. */
const answers = new Map<string, string>();
async function phoneOf(name: string): Promise<void> {
  answers.set(current.sync.username, storage.get('lastAnswer') ?? '');
  await useOf(name);
  storage.set('lastAnswer', answers.get(name) ?? '');
}

const pieces = () => remcost.get({ rp: JOB, estAct: 'A', reminvent: 'Y', type: 'Furniture' }, { order: 'rcid' });
const tick = async (place: number, checked = 'N') => {
  const { tableID } = (await pieces())[place]!;
  await remcost.checked({ id: tableID, checked }, { num: 1, typeAll: 'Loading' });
};
const change = async (place: number, cells: (piece: Remcost) => object) => {
  const piece = (await pieces())[place]!;
  await remcost.save({ tableID: piece.tableID, ...cells(piece) });
};

const pass = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000);

/** Three phones know a job on which nobody has ticked anything. */
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  await phoneOf('KB');
  for (let names = await remcost.getCheckTypes(JOB); names; names = await remcost.getCheckTypes(JOB))
    await remcost.deleteCheck(names.split(','), JOB, 1);
  for (const name of crew) {
    await phoneOf(name);
    if (name === 'AB') await database.deleteData(true);
    await syncJob();
    pass(1);
  }
  pass(60);
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const post = globalThis.fetch;

type Letter = () => Promise<unknown>;

/**
 * All send in one second, in any order. A letter may arrive late, though its writer has long heard the news: after those that
 * were written later, or between what another hears and what he sends.
 */
async function sendAtOnce(dice: Dice): Promise<void> {
  const late: Letter[] = [];
  const way = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const body = init?.body instanceof Blob ? await init.body.text() : '';
    if (!/<size>[1-9]/.test(body)) return post(url, init);
    if (dice(2)) await late.pop()?.();
    if (dice(2)) return post(url, init);
    late.push(() => post(url, { method: 'POST', body }));
    throw new TypeError('On its way');
  });
  for (const name of crew.toSorted(() => dice(3) - 1)) {
    await phoneOf(name);
    await device.send({ rp: JOB });
  }
  way.mockRestore();
  for (const arrive of late) await arrive();
}

async function settle(): Promise<void> {
  for (const name of [...crew, ...crew, ...crew]) {
    pass(3);
    await phoneOf(name);
    await syncJob();
  }
}

/** Days on which a colleague's row bears the time of one's own: that alone doesn't make it a correction by the office. */
test.each([
  [2, 'one check'],
  [6, 'one check'],
  [21, 'a check each'],
])('of three who tick in the same second and send at once, each tick stays: day %i, %s', async (seed, checks) => {
  const placesOf = (name: string) => [0, 1, 2, 3].map((place) => 4 * crew.indexOf(name) + place);
  for (const name of crew) {
    await phoneOf(name);
    const typeAll = checks === 'one check' ? 'Loading' : `Loading ${name}`;
    await remcost.saveCheckNames(typeAll, JOB, { by: name });
    const all = await pieces();
    for (const place of placesOf(name)) await remcost.checked({ id: all[place]!.tableID }, { num: 1, typeAll });
  }
  await sendAtOnce(createDice(seed));
  await settle();
  for (const name of crew) {
    await phoneOf(name);
    const ticks = (await pieces()).flatMap((piece, place) =>
      ([1, 2, 3] as const).flatMap((check) =>
        piece[`rcmarkoff${check}`] === 'Y' ? `${place} ${piece[`rcmarkby${check}`]}` : [],
      ),
    );
    expect(ticks).toEqual(crew.flatMap((one) => placesOf(one).map((place) => `${place} ${one}`)));
    expect(await device.pendingChanges()).toEqual([]);
  }
});

const seeds = Array.from({ length: Number(process.env.SEEDS ?? 2) }, (_, n) => n + Number(process.env.SEED ?? 1));

test.each(seeds)('three who work without a network and send in one second lose nothing, day %i', async (seed) => {
  const dice = createDice(seed);
  const before = Number((await pieces())[17]!.rcest);
  // An app that was started without a network knows no other clock than its own, until the office has answered.
  const clocks = new Map(crew.toSorted(() => dice(3) - 1).map((name, n) => [name, (n - 1) * dice(4) * 60_000]));
  const by = async (name: string, work: () => Promise<unknown>) => {
    await phoneOf(name);
    const clock = vi.spyOn(http, 'serverTime');
    clock.mockImplementation((moment = Date.now()) => new Date(moment + clocks.get(name)!));
    await work();
    clock.mockRestore();
    pass(1 + dice(20));
  };
  const words = { KB: 'rcdesc', AB: 'rcto', JS: 'rcroom' } as const;
  const places = new Map(crew.map((name) => [name, 12 + dice(4)]));
  for (const [n, name] of crew.entries())
    await by(name, async () => {
      await remcost.saveCheckNames('Loading', JOB, { by: name });
      for (let place = 0; place < 4; place++) await tick(n * 4 + place);
      await change(places.get(name)!, () => ({ [words[name as keyof typeof words]]: `Said by ${name}` }));
      await change(16, ({ rccondition }) => ({
        rccondition: [rccondition, `Noted by ${name}`].filter(Boolean).join('\n'),
      }));
      await change(17, ({ rcest }) => ({ rcest: String(Number(rcest) + n + 1), _countedColumns: ['rcest'] }));
    });
  await sendAtOnce(dice);
  await settle();

  const found = async () => {
    const all = await pieces();
    // What was counted in a message whose answer is lost may be missing, but is never there twice.
    expect(Number(all[17]!.rcest)).toBeLessThanOrEqual(before + 6);
    return {
      ticks: all.flatMap(({ rcmarkoff1, rcmarkby1 }, place) => (rcmarkoff1 === 'Y' ? `${place} ${rcmarkby1}` : [])),
      words: crew.map((name) => all[places.get(name)!]![words[name as keyof typeof words]]),
      notes: all[16]!.rccondition
        .split('\n')
        .filter((line) => line.startsWith('Noted'))
        .sort(),
    };
  };
  const expected = {
    ticks: crew.flatMap((name, n) => [0, 1, 2, 3].map((place) => `${n * 4 + place} ${name}`)),
    words: crew.map((name) => `Said by ${name}`),
    notes: ['Noted by AB', 'Noted by JS', 'Noted by KB'],
  };
  const check = async () => {
    for (const name of crew) {
      await phoneOf(name);
      expect([name, await found(), await device.pendingChanges()]).toEqual([name, expected, []]);
    }
  };
  await check();

  // Colleagues correct what they have heard of, seconds ago.
  const [one, other, third] = crew.toSorted(() => dice(3) - 1) as [string, string, string];
  const place = dice(12);
  await by(one, () => tick(place, 'Y'));
  await by(other, () => change(places.get(one)!, () => ({ [words[one as keyof typeof words]]: '' })));
  await by(third, () => change(16, ({ rccondition }) => ({ rccondition: rccondition.replace(/\n?Noted by AB/, '') })));
  await sendAtOnce(dice);
  await settle();
  expected.ticks.splice(place, 1);
  expected.words[crew.indexOf(one)] = '';
  expected.notes.shift();
  await check();
});
