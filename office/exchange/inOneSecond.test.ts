import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { http } from '#device/http';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { device, exchange, phoneOf } from './bothPhones';
import { type Dice, diceOf } from './phone';
import { JOB } from './testDevice';

const crew = ['KB', 'AB', 'JS'];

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
    await remcost.deleteCheckType(names.split(','), JOB, 1);
  for (const name of crew) {
    await phoneOf(name);
    if (name === 'AB') await database.deleteData(true);
    await exchange();
  }
  pass(60);
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const post = globalThis.fetch;

/** The phone hears the news and sends, but its rows are still on their way; answers how they arrive. */
async function send(): Promise<() => Promise<void>> {
  const letters: string[] = [];
  let address = '';
  const way = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const body = init?.body instanceof Blob ? await init.body.text() : '';
    if (!/<size>[1-9]/.test(body)) return post(url, init);
    address = String(url);
    letters.push(body);
    throw new TypeError('On its way');
  });
  await device.send({ rp: JOB });
  way.mockRestore();
  return async () => {
    for (const body of letters) await post(address, { method: 'POST', body });
  };
}

/** All send in one second, in any order; some of the letters come after others that were written later. */
async function sendAtOnce(dice: Dice): Promise<void> {
  const late: (() => Promise<void>)[] = [];
  for (const name of crew.toSorted(() => dice(3) - 1)) {
    await phoneOf(name);
    if (dice(2)) late.push(await send());
    else await exchange();
    if (dice(2)) await late.pop()?.();
  }
  for (const arrive of late) await arrive();
}

async function settle(): Promise<void> {
  for (const name of [...crew, ...crew, ...crew]) {
    pass(20);
    await phoneOf(name);
    await exchange();
  }
}

const seeds = Array.from({ length: Number(process.env.SEEDS ?? 8) }, (_, n) => n + Number(process.env.SEED ?? 1));

test.each(seeds)('three who work without a network and send in one second lose nothing, day %i', async (seed) => {
  const dice = diceOf(seed);
  const before = Number((await pieces())[17]!.rcest);
  const clocks = new Map(crew.map((name) => [name, (dice(7) - 3) * 60_000]));
  // An app that was started without a network knows no other clock than its own, until the office has answered.
  vi.spyOn(http, 'clockGap').mockImplementation(() => clocks.get(current.sync.username) ?? 0);
  const clock = vi.spyOn(http, 'serverTime');
  clock.mockImplementation((moment = Date.now()) => new Date(moment));
  const by = async (name: string, work: () => Promise<unknown>) => {
    await phoneOf(name);
    clock.mockImplementation((moment = Date.now()) => new Date(moment + clocks.get(name)!));
    await work();
    clock.mockImplementation((moment = Date.now()) => new Date(moment));
    pass(2 + dice(20));
  };
  const words = { KB: 'rcdesc', AB: 'rccondition', JS: 'rcroom' } as const;
  const places = new Map(crew.map((name) => [name, 12 + dice(4)]));
  for (const [n, name] of crew.entries())
    await by(name, async () => {
      await remcost.setCheckTypes('Loading', JOB, 1, '', '', name);
      for (let place = 0; place < 4; place++) await tick(n * 4 + place);
      await change(places.get(name)!, () => ({ [words[name as keyof typeof words]]: `Said by ${name}` }));
      await change(17, ({ rcest }) => ({ rcest: String(Number(rcest) + n + 1), _counted: ['rcest'] }));
    });
  await sendAtOnce(dice);
  await settle();
  const ticks = async () =>
    (await pieces()).flatMap(({ rcmarkoff1, rcmarkby1 }, place) => (rcmarkoff1 === 'Y' ? `${place} ${rcmarkby1}` : []));
  const said = async () => {
    const all = await pieces();
    // What was counted in a message whose answer is lost may be missing, but is never there twice.
    expect(Number(all[17]!.rcest)).toBeLessThanOrEqual(before + 6);
    return crew.map((name) => all[places.get(name)!]![words[name as keyof typeof words]]);
  };
  const spoken = crew.map((name) => `Said by ${name}`);
  const expected = crew.flatMap((name, n) => [0, 1, 2, 3].map((place) => `${n * 4 + place} ${name}`));
  for (const name of crew) {
    await phoneOf(name);
    expect([await ticks(), await said(), await device.pending()]).toEqual([expected, spoken, []]);
  }
  // A colleague takes back what he has heard of.
  await by(crew[seed % 3]!, () => tick(((seed % 3) * 4 + 5) % 12, 'Y'));
  await sendAtOnce(dice);
  await settle();
  const left = expected.filter((_, place) => place !== ((seed % 3) * 4 + 5) % 12);
  for (const name of crew) {
    await phoneOf(name);
    expect(await ticks()).toEqual(left);
  }
});
