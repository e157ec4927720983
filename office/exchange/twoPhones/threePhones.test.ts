import { expect, test, vi } from 'vitest';
import { isTextOnly } from '#core/review/question';
import { Review } from '#core/review/review';
import { sync, syncWorker } from '#core/sync/sync';
import { database } from '#database/database';
import { remcost } from '#records/items/remcost';
import { JOB } from '../testDevice';
import { device, switchToPhoneOf, syncJob } from './bothPhones';

const taken = { JS: '1', KB: '2', AB: '3' };
type Name = keyof typeof taken;
const crew = Object.keys(taken) as Name[];

/** What each has made or written by himself. */
async function work(name: Name): Promise<void> {
  const material = { rpidnumber: JOB, rctype: 'Packing', inid: 'BLUE', rcautocreate: 'Y', rcest: '1' };
  await remcost.save({ ...material, rcunique: `m-${name}`, rcextra: taken[name] });
  const review = await Review.open({ type: 'JobChecklist', key: JOB });
  const question = review.questions.value.find((one) => !isTextOnly(one))!;
  await review.save(question, { raanswer: 'Yes', racomments: `says ${name}` });
}

const orders: Name[][] = [
  ['AB', 'KB', 'JS'],
  ['JS', 'KB', 'AB'],
  ['KB', 'JS', 'AB'],
];

test.each(orders.flatMap((order) => orders.map((next) => [order.join(), next.join(), order, next] as const)))(
  'what three have taken and written is there once, and all of it: sent by %s, then by %s',
  async (_, __, order, next) => {
    await switchToPhoneOf('AB');
    await database.deleteData(true);
    await syncJob();
    for (const name of crew) {
      await switchToPhoneOf(name);
      await work(name);
    }
    for (const name of [...order, ...next]) {
      await switchToPhoneOf(name);
      // What follows from the reply waits for the next message.
      await sync.sendRequest({ silent: true, userDriven: true, rp: JOB }, 'withChanges');
    }
    for (const name of [...next, ...next]) {
      await switchToPhoneOf(name);
      await syncJob();
    }
    const extra = [expect.objectContaining({ rcextra: '6' })];
    const comments = ['says AB', 'says JS', 'says KB'];
    const linesOf = (rows: readonly { racomments?: string }[]) =>
      rows.flatMap(({ racomments }) => racomments?.split('\n').sort() ?? []).filter(Boolean);
    expect(await device.officeRows('Remcost', { inid: 'BLUE' })).toEqual(extra);
    const there = await device.officeRows('Rating', { rpidnumber: JOB, ratype: 'JobChecklist' });
    expect(linesOf(there)).toEqual(comments);
    for (const name of crew) {
      await switchToPhoneOf(name);
      expect((await remcost.get({ rp: JOB })).filter(({ inid }) => inid === 'BLUE')).toEqual(extra);
      const { rows } = await Review.open({ type: 'JobChecklist', key: JOB });
      expect(linesOf(rows)).toEqual(comments);
    }
  },
);

test('what two phones have joined by themselves does not wait for the next regular check', async () => {
  for (const name of ['JS', 'KB'] as const) {
    await switchToPhoneOf(name);
    await work(name);
  }
  await switchToPhoneOf('JS');
  await syncJob();
  await switchToPhoneOf('KB');
  vi.spyOn(Math, 'random').mockReturnValue(0);
  const timer = vi.spyOn(globalThis, 'setTimeout');
  await syncWorker('ChatSync', 'now');
  expect(timer).toHaveBeenCalledWith(expect.anything(), 10_000);
});
