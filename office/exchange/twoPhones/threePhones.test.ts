import { expect, test, vi } from 'vitest';
import { isTextOnly } from '#core/review/question';
import { Review } from '#core/review/review';
import { sync, syncWorker } from '#core/sync/sync';
import { database } from '#database/database';
import { remcost } from '#records/items/remcost';
import { JOB } from '../testDevice';
import { device, switchToPhoneOf, syncJob } from './bothPhones';

const extraQuantities = { JS: '1', KB: '2', AB: '3' };
type Name = keyof typeof extraQuantities;
const users = Object.keys(extraQuantities) as Name[];

/** Each phone adds the same line and the same answer, without knowing of the others. */
async function addMaterialAndAnswer(name: Name): Promise<void> {
  const material = { rpidnumber: JOB, rctype: 'Packing', inid: 'BLUE', rcautocreate: 'Y', rcest: '1' };
  await remcost.save({ ...material, rcunique: `m-${name}`, rcextra: extraQuantities[name] });
  const review = await Review.open({ type: 'JobChecklist', jobOrDay: JOB });
  const firstQuestion = review.questions.value.find((question) => !isTextOnly(question))!;
  await review.save(firstQuestion, { raanswer: 'Yes', racomments: `says ${name}` });
}

const sendingOrders: Name[][] = [
  ['AB', 'KB', 'JS'],
  ['JS', 'KB', 'AB'],
  ['KB', 'JS', 'AB'],
];

test.each(
  sendingOrders.flatMap((firstOrder) =>
    sendingOrders.map((nextOrder) => [firstOrder.join(), nextOrder.join(), firstOrder, nextOrder] as const),
  ),
)(
  'a material and an answer that three people have entered exist once, with the values of all: sent by %s, then %s',
  async (_, __, firstOrder, nextOrder) => {
    await switchToPhoneOf('AB');
    await database.deleteData(true);
    await syncJob();
    for (const name of users) {
      await switchToPhoneOf(name);
      await addMaterialAndAnswer(name);
    }
    for (const name of [...firstOrder, ...nextOrder]) {
      await switchToPhoneOf(name);
      // Send only one request. If the phone merges duplicates after the reply, the result is sent with the next one.
      await sync.sendRequest({ silent: true, userDriven: true, rp: JOB }, 'withChanges');
    }
    for (const name of [...nextOrder, ...nextOrder]) {
      await switchToPhoneOf(name);
      await syncJob();
    }
    const expectedMaterials = [expect.objectContaining({ rcextra: '6' })];
    const expectedComments = ['says AB', 'says JS', 'says KB'];
    const findComments = (answers: readonly { racomments?: string }[]) =>
      answers.flatMap(({ racomments }) => racomments?.split('\n').sort() ?? []).filter(Boolean);
    expect(await device.officeRows('Remcost', { inid: 'BLUE' })).toEqual(expectedMaterials);
    const officeAnswers = await device.officeRows('Rating', { rpidnumber: JOB, ratype: 'JobChecklist' });
    expect(findComments(officeAnswers)).toEqual(expectedComments);
    for (const name of users) {
      await switchToPhoneOf(name);
      expect((await remcost.get({ rp: JOB })).filter(({ inid }) => inid === 'BLUE')).toEqual(expectedMaterials);
      const { rows } = await Review.open({ type: 'JobChecklist', jobOrDay: JOB });
      expect(findComments(rows)).toEqual(expectedComments);
    }
  },
);

test('after a phone has merged the duplicates of two colleagues, it sends the result within seconds', async () => {
  for (const name of ['JS', 'KB'] as const) {
    await switchToPhoneOf(name);
    await addMaterialAndAnswer(name);
  }
  await switchToPhoneOf('JS');
  await syncJob();
  await switchToPhoneOf('KB');
  // The short delay has a random part, which is 0 here.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  const setTimer = vi.spyOn(globalThis, 'setTimeout');
  await syncWorker('ChatSync', 'now');
  expect(setTimer).toHaveBeenCalledWith(expect.anything(), 10_000);
});
