/*
 * Checks that a signature given on one phone survives when a colleague answers a question of the
 * same feedback differently. JS answers and signs, KB answers without knowing of it, and after the
 * synchronisation the signature is read on both phones and at the office. The answer travels
 * between the phones, the picture does not.
 */
import { expect, test } from 'vitest';
import { Review } from '#core/review/review';
import { file } from '#records/files/file';
import { JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, workOnBothPhones } from './bothPhones';

const openReview = () => Review.open({ type: 'ClientFeedback', jobOrDay: JOB });

async function answerQuestion(questionCode: string, raanswer: string, ratime: string): Promise<void> {
  const review = await openReview();
  const question = review.questions.value.find(({ row }) => row.value.racode === questionCode)!;
  await review.save(question, { raanswer, ratime });
}

/** `picture` is any text, which stands for the picture of the signature. */
async function signFeedback(picture: string): Promise<void> {
  // The picture is filed under the id of the signature question, which is how readSignatures finds
  // it again through the tableID of the answer.
  const review = await openReview();
  const { id, ...question } = review.questions.value.find(({ kind }) => kind === 'signature')!;
  await file.save({ rpidnumber: JOB, fitype: 'Signature', firef: String(id), fidata: picture });
  await review.save({ id, ...question }, { raanswer: 'Signed' });
}

/**
 * Gives one list per phone, JS first: the answer, followed by any pictures stored there. A phone
 * without the picture gives just ['Signed'].
 */
async function readSignatures() {
  const signatures = [];
  for (const name of ['JS', 'KB']) {
    await switchToPhoneOf(name);
    const answer = (await openReview()).rows.find(({ racode }) => racode === 'FeedbackSign');
    const pictures = await file.get({ type: 'Signature', ref: String(answer?.tableID) });
    signatures.push([answer?.raanswer, ...pictures.map(({ fidata }) => fidata)]);
  }
  return signatures;
}

test.each(sendingOrders)(
  'feedback that the customer has signed on one phone stays signed if a colleague changes an answer: %s sends first',
  async (...order) => {
    await workOnBothPhones(order, async (name) => {
      // KB's answer has the later time, five minutes after the one that the customer signed for.
      if (name === 'KB') return answerQuestion('FeedbackCrew', 'Poor', '08:05:00');
      await answerQuestion('FeedbackCrew', 'Very good', '08:00:00');
      await signFeedback('for Very good');
    });
    // The picture stays on the phone on which the customer has signed.
    expect(await readSignatures()).toEqual([['Signed', 'for Very good'], ['Signed']]);
    expect(await device.officeRows('Rating', { racode: 'FeedbackSign', rpidnumber: JOB })).toMatchObject([
      { raanswer: 'Signed' },
    ]);
  },
);
