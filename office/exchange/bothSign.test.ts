/*
 * Tests whether a signature under a review stays valid when two phones change the answers above
 * it. `answer` and `sign` work in a newly opened review on the phone that is logged in, `bothWork`
 * lets both phones exchange, and `signatures` reads the result on each. A signature consists of
 * two records: the answer `Signed` and a picture that refers to the question by its id.
 */
import { describe, expect, test } from 'vitest';
import { Review } from '#core/review/review';
import { file } from '#records/files/file';
import { bothWork, device, orders, phoneOf } from './bothPhones';
import { JOB } from './testDevice';

const openReview = () => Review.open({ type: 'ClientFeedback', key: JOB });

async function answer(racode: string, raanswer: string, ratime = '08:00:00'): Promise<void> {
  const review = await openReview();
  await review.save(review.questions.value.find(({ row }) => row.value.racode === racode)!, { raanswer, ratime });
}

/**
 * The picture is saved first, with the id of the question in `firef`. An empty `ratime` is left
 * out of the values altogether, not saved as an empty time.
 */
async function sign(fidata: string, ratime = ''): Promise<void> {
  const review = await openReview();
  const { id, ...question } = review.questions.value.find(({ kind }) => kind === 'signature')!;
  await file.save({ rpidnumber: JOB, fitype: 'Signature', firef: String(id), fidata });
  await review.save({ id, ...question }, { raanswer: 'Signed', ...(ratime && { ratime }) });
}

/** What stands beneath the answers on each phone: whether they are signed, and with which of the pictures there. */
async function signatures() {
  const found = [];
  for (const name of ['JS', 'KB']) {
    await phoneOf(name);
    const row = (await openReview()).rows.find(({ racode }) => racode === 'FeedbackSign');
    const pictures = await file.get({ type: 'Signature', ref: String(row?.tableID) });
    found.push([row?.raanswer, ...pictures.map(({ fidata }) => fidata)]);
  }
  return found;
}

/**
 * `bothWork` calls its work for both names. This lets one of them do it, while the other only
 * exchanges.
 */
const only = (one: string, work: () => Promise<unknown>) => async (name: string) => name === one && work();

describe.each(orders)('%s sends first', (...order) => {
  test.each([
    ['Poor', '', []],
    ['Very good', 'Signed', ['for Very good']],
  ])(
    'who signs for "Very good" has signed, where a colleague has noted %s at the same time: "%s"',
    async (heard, isSigned, pictures) => {
      await bothWork(order, async (name) => {
        // JS answers at 08:00 and KB at 08:05, so KB's answer is the later one. If it is "Poor",
        // the signature given for "Very good" has to go; if it is the same answer, the signature
        // stays.
        await (name === 'JS' ? answer('FeedbackCrew', 'Very good') : answer('FeedbackCrew', heard, '08:05:00'));
        if (name === 'JS') await sign('for Very good');
      });
      // The picture is expected only on the phone where it was drawn; the other shows just that it
      // is signed.
      expect(await signatures()).toEqual([[isSigned, ...pictures], [isSigned]]);
      expect(await device.rows('Rating', { racode: 'FeedbackSign', rpidnumber: JOB })).toMatchObject([
        { raanswer: isSigned },
      ]);
    },
  );

  const signForVeryGood = () =>
    bothWork(
      order,
      only('JS', async () => {
        await answer('FeedbackCrew', 'Very good');
        await sign('for Very good');
      }),
    );

  test('a signature does not outlive what a colleague changes later, and a new one takes its place', async () => {
    await signForVeryGood();
    await bothWork(
      order,
      only('KB', () => answer('FeedbackCrew', 'Poor')),
    );
    // An empty answer and no picture on either phone: both halves of the signature are gone.
    expect(await signatures()).toEqual([[''], ['']]);
    await bothWork(
      order,
      only('KB', () => sign('for Poor', '23:59:59')),
    );
    expect(await signatures()).toEqual([['Signed'], ['Signed', 'for Poor']]);
  });

  test('a signature for answers that a colleague has changed and shown takes the place of the one before', async () => {
    await signForVeryGood();
    await bothWork(
      order,
      only('KB', async () => {
        // Unlike in the test before, no exchange lies between the new answer and the new
        // signature. JS must therefore drop his old picture although the answer still reads
        // `Signed`.
        await answer('FeedbackCrew', 'Poor');
        await sign('for Poor', '23:59:59');
      }),
    );
    expect(await signatures()).toEqual([['Signed'], ['Signed', 'for Poor']]);
  });
});
