import { expect, test, vi } from 'vitest';
import { syncWorker } from '#core/sync/sync';
import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { addChair, JOB, readStoredLine } from '../testDevice';
import { device } from '../twoPhones/bothPhones';
import { type RandomActions, runRandomTest } from './randomTest';
import { pickRandom, seeds } from './randomWork';

/*
 * A day of packing on a weak network, on which the office refuses one of the charges. A calculator is told of each entry.
 */

/** What was entered, by row id. */
const told = new Map<number, Partial<Remcost>>();
let [charge, visit] = ['', ''];

async function run(): Promise<void> {
  vi.setSystemTime(Date.now() + 300_000);
  await syncWorker('ChatSync', 'now');
}

const crew: RandomActions = {
  async pack() {
    const said = { rcunique: `u-${told.size}`, rcroom: 'Hall' };
    told.set(await addChair(said.rcunique, said), said);
    return `packs ${said.rcunique}`;
  },
  async start() {
    const said = { rcunique: `u-${told.size}`, rcstart: '08:00' };
    const line = { rpidnumber: JOB, ddid: visit, rctype: 'Labour', inid: said.rcunique, ...said };
    const [tableID] = await database.save('Remcost', line);
    told.set(tableID!, said);
    return `starts as ${said.rcunique}`;
  },
  async change(dice) {
    const [tableID, said] = pickRandom(dice, [...told].slice(-3)) ?? [];
    if (!said) return undefined;
    const now = said.rcstart ? { rcfinish: `1${dice(10)}:00` } : { rcroom: pickRandom(dice, ['Attic', 'Cellar'])! };
    await database.save('Remcost', { tableID, ...now });
    Object.assign(said, now);
    return `says ${Object.values(now)} of ${said.rcunique}`;
  },
};

/** One message in seven never arrives, and one answer in seven is lost. */
const network: RandomActions = {
  async run(dice) {
    const { fetch } = globalThis;
    const lost: string[] = [];
    // Else it rests for an hour.
    const costspricerate = String(9000 + dice(1000));
    if (dice(2)) await database.save('Costs', { tableID: charge, costspricerate });
    vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
      const luck = dice(7);
      const answer = luck ? await fetch(url, init) : undefined;
      if (answer && luck > 1) return answer;
      lost.push(answer ? 'an answer' : 'a message');
      throw new TypeError('No network');
    });
    await run();
    vi.stubGlobal('fetch', fetch);
    return `sends, and ${lost.join(' and ') || 'nothing'} is lost`;
  },
};

const game = {
  async begin() {
    vi.useFakeTimers({ toFake: ['Date'] });
    vi.setSystemTime(new Date().setHours(32, 0, 0, 0));
    told.clear();
    await device.post('reset');
    await database.deleteData(true);
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
    visit = (await device.officeRows('Diary', { rpidnumber: JOB }))[0]!.ddid!;
    charge = String(await database.save('Costs', { rpidnumber: JOB, costsdesc: 'Piano' }));
    await device.simulateFault({ about: 'Piano', error: 'FALSE The price is too high.', times: 9999 });
  },
  actions: { He: crew, Phone: network },
  async end() {
    for (const __ of [1, 2, 3]) await run();
    expect((await device.pendingChanges()).filter(({ stable }) => stable !== 'Costs')).toEqual([]);
    const there = [...(await device.officeRows('Remcost')), ...(await device.officeRows('Reminvent'))];
    for (const [tableID, said] of told) {
      expect(there.filter(({ rcunique }) => rcunique === said.rcunique)).toMatchObject([said]);
      expect(await readStoredLine(tableID)).toMatchObject(said);
    }
  },
};

test.each(seeds)('a day on which a charge is refused: story %i', { timeout: 120_000 }, (seed) =>
  runRandomTest(game, seed, 80),
);
