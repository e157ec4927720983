import { expect, test } from 'vitest';
import { Review } from '#core/review/review';
import { file } from '#records/files/file';
import { JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, workOnBothPhones } from './bothPhones';

const openReview = () => Review.open({ type: 'ClientFeedback', key: JOB });

async function answer(racode: string, raanswer: string, ratime = '08:00:00'): Promise<void> {
  const review = await openReview();
  await review.save(review.questions.value.find(({ row }) => row.value.racode === racode)!, { raanswer, ratime });
}

async function sign(fidata: string): Promise<void> {
  const review = await openReview();
  const { id, ...question } = review.questions.value.find(({ kind }) => kind === 'signature')!;
  await file.save({ rpidnumber: JOB, fitype: 'Signature', firef: String(id), fidata });
  await review.save({ id, ...question }, { raanswer: 'Signed' });
}

/** What stands beneath the answers on each phone: whether they are signed, and with which of the pictures there. */
async function signatures() {
  const found = [];
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    const row = (await openReview()).rows.find(({ racode }) => racode === 'FeedbackSign');
    const pictures = await file.get({ type: 'Signature', ref: String(row?.tableID) });
    found.push([row?.raanswer, ...pictures.map(({ fidata }) => fidata)]);
  }
  return found;
}

test.each(sendingOrders)('a signature stays when a colleague changes an answer, %s sends first', async (...order) => {
  await workOnBothPhones(order, async (name) => {
    await answer('FeedbackCrew', name === 'JS' ? 'Very good' : 'Poor', name === 'JS' ? '08:00:00' : '08:05:00');
    if (name === 'JS') await sign('for Very good');
  });
  expect(await signatures()).toEqual([['Signed', 'for Very good'], ['Signed']]);
  expect(await device.officeRows('Rating', { racode: 'FeedbackSign', rpidnumber: JOB })).toMatchObject([
    { raanswer: 'Signed' },
  ]);
});
