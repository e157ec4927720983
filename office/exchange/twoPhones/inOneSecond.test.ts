import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { database } from '#database/database';
import type { JobLine } from '#database/rows';
import { http } from '#device/http';
import { storage } from '#device/storage';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { createDice, type Dice } from '../dice';
import { JOB } from '../testDevice';
import { device, switchToPhoneOf, syncJob } from './bothPhones';

/*
 * Three colleagues send changes of the same items within one second, so that each overwrites what the others have sent.
 * Phones recognise this by the times of the rows, which have no fractions of a second. In the end, nothing may be lost.
 */

const crew = ['KB', 'AB', 'JS'];

/**
 * When each phone has last received a reply of the office. In this test all phones share one storage, where the app
 * would keep only the last of these times.
 */
const lastReplyTimes = new Map<string, string>();
async function switchToSeparatePhoneOf(name: string): Promise<void> {
  lastReplyTimes.set(current.sync.username, storage.get('lastAnswer') ?? '');
  await switchToPhoneOf(name);
  storage.set('lastAnswer', lastReplyTimes.get(name) ?? '');
}

const readItems = () => remcost.get({ rp: JOB, estAct: 'A', reminvent: 'Y', type: 'Furniture' }, { order: 'rcid' });

/** With "Y" in `checked`, the tick is taken back. */
const tickItem = async (index: number, checked = 'N') => {
  const { tableID } = (await readItems())[index]!;
  await remcost.checked({ id: tableID, checked }, { num: 1, typeAll: 'Loading' });
};
const changeItem = async (index: number, getChange: (item: JobLine) => object) => {
  const item = (await readItems())[index]!;
  await remcost.save({ tableID: item.tableID, ...getChange(item) });
};

const advanceClock = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000);

// At the beginning, all three phones have a job without any checks.
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  await switchToSeparatePhoneOf('KB');
  for (let checks = await remcost.getCheckTypes(JOB); checks; checks = await remcost.getCheckTypes(JOB))
    await remcost.deleteCheck(checks.split(','), JOB, 1);
  for (const name of crew) {
    await switchToSeparatePhoneOf(name);
    if (name === 'AB') await database.deleteData(true);
    await syncJob();
    advanceClock(1);
  }
  advanceClock(60);
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const realFetch = globalThis.fetch;

/**
 * Some requests arrive late: after those of the others, or after another phone has received its updates and before it
 * sends its own changes.
 */
async function sendInOneSecond(dice: Dice): Promise<void> {
  const lateDeliveries: (() => Promise<unknown>)[] = [];
  const unreliableFetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const body = init?.body instanceof Blob ? await init.body.text() : '';
    const hasRows = /<size>[1-9]/.test(body);
    if (!hasRows) return realFetch(url, init);
    if (dice(2)) await lateDeliveries.pop()?.();
    if (dice(2)) return realFetch(url, init);
    lateDeliveries.push(() => realFetch(url, { method: 'POST', body }));
    throw new TypeError('On its way');
  });
  for (const name of crew.toSorted(() => dice(3) - 1)) {
    await switchToSeparatePhoneOf(name);
    await device.send({ rp: JOB });
  }
  unreliableFetch.mockRestore();
  for (const deliver of lateDeliveries) await deliver();
}

async function syncAllPhones(): Promise<void> {
  for (const name of [...crew, ...crew, ...crew]) {
    advanceClock(3);
    await switchToSeparatePhoneOf(name);
    await syncJob();
  }
}

// With these seeds, a colleague's row has the same time as the one that this phone has sent. Usually that means that
// the office has corrected the row by hand. Here, the overwritten ticks must be sent again all the same.
test.each([
  [2, 'one check'],
  [6, 'one check'],
  [21, 'a check each'],
])('no tick is lost if three colleagues tick items and send in the same second: seed %i, %s', async (seed, checks) => {
  const itemsOf = (name: string) => [0, 1, 2, 3].map((index) => 4 * crew.indexOf(name) + index);
  for (const name of crew) {
    await switchToSeparatePhoneOf(name);
    const typeAll = checks === 'one check' ? 'Loading' : `Loading ${name}`;
    await remcost.saveCheckNames(typeAll, JOB, { person: name });
    const items = await readItems();
    for (const index of itemsOf(name)) await remcost.checked({ id: items[index]!.tableID }, { num: 1, typeAll });
  }
  await sendInOneSecond(createDice(seed));
  await syncAllPhones();
  for (const name of crew) {
    await switchToSeparatePhoneOf(name);
    const ticks = (await readItems()).flatMap((item, index) =>
      ([1, 2, 3] as const).flatMap((check) =>
        item[`rcmarkoff${check}`] === 'Y' ? `${index} ${item[`rcmarkby${check}`]}` : [],
      ),
    );
    expect(ticks).toEqual(crew.flatMap((user) => itemsOf(user).map((index) => `${index} ${user}`)));
    expect(await device.pendingChanges()).toEqual([]);
  }
});

const columnsByUser = { KB: 'rcdesc', AB: 'rcto', JS: 'rcroom' } as const;
const columnOf = (name: string) => columnsByUser[name as keyof typeof columnsByUser];

/** The indexes of items on which all three work. */
const NOTED_ITEM = 16;
const COUNTED_ITEM = 17;

const seeds = Array.from(
  { length: Number(process.env.SEEDS ?? 2) },
  (_, index) => index + Number(process.env.SEED ?? 1),
);

test.each(seeds)(
  'nothing is lost if three colleagues work without a network and then send in the same second: seed %i',
  async (seed) => {
    const dice = createDice(seed);
    const quantityBefore = Number((await readItems())[COUNTED_ITEM]!.rcest);
    // The clocks of the phones differ by some minutes. An app that was started without a network only knows the clock
    // of its phone, until the office has replied.
    const clockErrors = new Map(crew.toSorted(() => dice(3) - 1).map((name, n) => [name, (n - 1) * dice(4) * 60_000]));
    const workOnPhoneOf = async (name: string, work: () => Promise<unknown>) => {
      await switchToSeparatePhoneOf(name);
      const serverTime = vi.spyOn(http, 'serverTime');
      serverTime.mockImplementation((moment = Date.now()) => new Date(moment + clockErrors.get(name)!));
      await work();
      serverTime.mockRestore();
      advanceClock(1 + dice(20));
    };

    const editedItems = new Map(crew.map((name) => [name, 12 + dice(4)]));
    for (const [userIndex, name] of crew.entries())
      await workOnPhoneOf(name, async () => {
        await remcost.saveCheckNames('Loading', JOB, { person: name });
        for (let index = 0; index < 4; index++) await tickItem(userIndex * 4 + index);
        await changeItem(editedItems.get(name)!, () => ({ [columnOf(name)]: `Said by ${name}` }));
        await changeItem(NOTED_ITEM, ({ rccondition }) => ({
          rccondition: [rccondition, `Noted by ${name}`].filter(Boolean).join('\n'),
        }));
        await changeItem(COUNTED_ITEM, ({ rcest }) => ({
          rcest: String(Number(rcest) + userIndex + 1),
          _countedColumns: ['rcest'],
        }));
      });
    await sendInOneSecond(dice);
    await syncAllPhones();

    const readResult = async () => {
      const items = await readItems();
      // A count may be missing if the reply to it was lost. But it is never added twice.
      expect(Number(items[COUNTED_ITEM]!.rcest)).toBeLessThanOrEqual(quantityBefore + 1 + 2 + 3);
      return {
        ticks: items.flatMap(({ rcmarkoff1, rcmarkby1 }, index) => (rcmarkoff1 === 'Y' ? `${index} ${rcmarkby1}` : [])),
        texts: crew.map((name) => items[editedItems.get(name)!]![columnOf(name)]),
        notes: items[NOTED_ITEM]!.rccondition.split('\n')
          .filter((line) => line.startsWith('Noted'))
          .sort(),
      };
    };
    const expectedResult = {
      ticks: crew.flatMap((name, userIndex) => [0, 1, 2, 3].map((index) => `${userIndex * 4 + index} ${name}`)),
      texts: crew.map((name) => `Said by ${name}`),
      notes: ['Noted by AB', 'Noted by JS', 'Noted by KB'],
    };
    const expectSameOnAllPhones = async () => {
      for (const name of crew) {
        await switchToSeparatePhoneOf(name);
        expect([name, await readResult(), await device.pendingChanges()]).toEqual([name, expectedResult, []]);
      }
    };
    await expectSameOnAllPhones();

    // A few seconds later, the users correct each other.
    const [first, second, third] = crew.toSorted(() => dice(3) - 1) as [string, string, string];
    const untickedItem = dice(12);
    await workOnPhoneOf(first, () => tickItem(untickedItem, 'Y'));
    await workOnPhoneOf(second, () => changeItem(editedItems.get(first)!, () => ({ [columnOf(first)]: '' })));
    await workOnPhoneOf(third, () =>
      changeItem(NOTED_ITEM, ({ rccondition }) => ({ rccondition: rccondition.replace(/\n?Noted by AB/, '') })),
    );
    await sendInOneSecond(dice);
    await syncAllPhones();
    expectedResult.ticks.splice(untickedItem, 1);
    expectedResult.texts[crew.indexOf(first)] = '';
    expectedResult.notes.shift();
    await expectSameOnAllPhones();
  },
);
