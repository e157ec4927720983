/*
 * Notes in `enteredLines` what the user has entered, and checks in `end` that the office and the
 * phone both have it. `begin` sets up the charge that the office refuses throughout the run. The
 * user's actions store rows, and `sync` sends what is pending over a network that loses messages.
 * `end` synchronises without losses before it compares.
 */
import { expect, test, vi } from 'vitest';
import { syncWorker } from '#core/sync/sync';
import { database } from '#database/database';
import type { JobLine } from '#database/rows';
import { pickRandom } from '../dice';
import { addChair, JOB, readStoredLine } from '../testDevice';
import { device } from '../twoPhones/bothPhones';
import { type RandomActions, runRandomTest, seeds } from './randomTest';

/*
 * One user packs and enters hours on a weak network, while the office refuses a charge of the same job. The refusal
 * must not keep the other changes from the office.
 */

/** By row ID. */
const enteredLines = new Map<number, Partial<JobLine>>();
let refusedChargeId = '';
let entryKey = '';

/**
 * Only the date is faked, so the clock is moved by hand: five minutes for each call.
 */
async function runRegularSync(): Promise<void> {
  vi.setSystemTime(Date.now() + 300_000);
  await syncWorker('ChatSync', 'now');
}

const userActions: RandomActions = {
  async packChair() {
    // Nothing is removed from the map during a run, so its size gives a new ID each time: `u-0`,
    // `u-1` and so on.
    const values = { rcunique: `u-${enteredLines.size}`, rcroom: 'Hall' };
    enteredLines.set(await addChair(values.rcunique, values), values);
    return `packs ${values.rcunique}`;
  },
  async startWork() {
    const values = { rcunique: `u-${enteredLines.size}`, rcstart: '08:00' };
    const line = { rpidnumber: JOB, ddid: entryKey, rctype: 'Labour', inid: values.rcunique, ...values };
    const [tableID] = await database.save('Remcost', line);
    enteredLines.set(tableID!, values);
    return `enters the start of work for ${values.rcunique}`;
  },
  async changeLine(dice) {
    // Only the three newest lines are changed, as they are the likeliest to be unsent or
    // unconfirmed. Without any lines, `values` is undefined.
    const [tableID, values] = pickRandom(dice, [...enteredLines].slice(-3)) ?? [];
    if (!values) return undefined;
    const newValues = values.rcstart
      ? { rcfinish: `1${dice(10)}:00` }
      : { rcroom: pickRandom(dice, ['Attic', 'Cellar'])! };
    await database.save('Remcost', { tableID, ...newValues });
    // The map holds this same object, so `end` expects the latest value.
    Object.assign(values, newValues);
    return `enters ${Object.values(newValues)} for ${values.rcunique}`;
  },
};

const phoneActions: RandomActions = {
  /** Synchronises on a network that loses one request in seven, and one reply in seven. */
  async sync(dice) {
    const { fetch } = globalThis;
    const lostMessages: string[] = [];
    // A refused charge is only sent again after an hour, unless the user changes it.
    const costspricerate = String(9000 + dice(1000));
    if (dice(2)) await database.save('Costs', { tableID: refusedChargeId, costspricerate });
    vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
      // 0 loses the request before the office sees it. 1 loses only the reply, so the office may
      // have stored rows that the app believes unsent. From 2 to 6, the reply arrives.
      const luck = dice(7);
      const reply = luck ? await fetch(url, init) : undefined;
      if (reply && luck > 1) return reply;
      lostMessages.push(reply ? 'a reply' : 'a request');
      throw new TypeError('No network');
    });
    await runRegularSync();
    // Later calls and `end` need the real network, otherwise the losses would add up.
    vi.stubGlobal('fetch', fetch);
    return `sends, and ${lostMessages.join(' and ') || 'nothing'} is lost`;
  },
};

const randomTest = {
  async begin() {
    vi.useFakeTimers({ toFake: ['Date'] });
    // 8 o'clock on the next day.
    vi.setSystemTime(new Date().setHours(32, 0, 0, 0));
    enteredLines.clear();
    await device.post('reset');
    await database.deleteData(true);
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
    entryKey = (await device.officeRows('Diary', { rpidnumber: JOB }))[0]!.ddid!;
    refusedChargeId = String(await database.save('Costs', { rpidnumber: JOB, costsdesc: 'Piano' }));
    await device.simulateFault({ about: 'Piano', error: 'FALSE The price is too high.', times: 9999 });
  },
  actions: { User: userActions, Phone: phoneActions },
  async end() {
    for (const __ of [1, 2, 3]) await runRegularSync();
    // Only the refused charge may still be waiting.
    expect((await device.pendingChanges()).filter(({ stable }) => stable !== 'Costs')).toEqual([]);
    const officeLines = [...(await device.officeRows('Remcost')), ...(await device.officeRows('Reminvent'))];
    for (const [tableID, values] of enteredLines) {
      // The list with one element demands exactly one row: none means a lost line, and two mean
      // that a repeated request was stored twice.
      expect(officeLines.filter(({ rcunique }) => rcunique === values.rcunique)).toMatchObject([values]);
      expect(await readStoredLine(tableID)).toMatchObject(values);
    }
  },
};

test.each(seeds)(
  'while the office refuses a charge, all other changes arrive, even on a weak network: seed %i',
  { timeout: 120_000 },
  (seed) => runRandomTest(randomTest, seed, 80),
);
