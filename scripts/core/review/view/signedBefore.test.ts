import { beforeEach, expect, test } from 'vitest';
import { shelfIsRead } from '#core/media/stored/shelf';
import { message } from '#core/view/layers/message';
import { database } from '#database/database';
import { code } from '#records/codes/code';
import { file } from '#records/files/file';
import { fillCodes } from '#session/codes.fixture';
import { setDiary, setRemoval } from '#session/current';
import { blankRow, type DiaryRow, type RemovalRow } from '#session/rows';
import { dates } from '#values/time/dates';
import { Review } from '../review';
import { awaitsSignature, mayFinish } from './signedBefore';

const today = dates.toIso();

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  await code.del('Rating', { column: 'ctype' });
  await code.save({ ctype: 'Rating', cdefault: 'Handover', ccode: 'Sign', cex: 'Signature' }, { bypass: true });
  fillCodes(await code.getByType('Rating'));
  setRemoval(blankRow<RemovalRow>({ rnumber: 'R1' }));
  setDiary([blankRow<DiaryRow>({ rpidnumber: 'R1', ddid: '8' })]);
});

async function signed(fidateiso: string, fimark: string, key = 'R1'): Promise<Review> {
  const review = await Review.open({ type: 'Handover', key });
  const [question] = review.questions.value;
  await review.save(question!, { raanswer: 'Signed' });
  await file.save({ rpidnumber: key, fitype: 'Signature', firef: String(question!.id), fidateiso, fimark });
  await shelfIsRead();
  return review;
}

test.each([
  ['2024-05-01', true],
  [today, false],
])('a signature of %s that only a colleague has the picture of has to be given again: %s', async (radateiso, isOld) => {
  const review = await Review.open({ type: 'Handover', key: 'R1' });
  await review.save(review.questions.value[0]!, { raanswer: 'Signed', radateiso });
  expect(awaitsSignature(review)).toBe(isOld);
});

async function finish(review: Review, button: number) {
  const answer = mayFinish(review);
  const { text, buttons } = message.dialog() ?? {};
  message.dialog()?.answer(button, '');
  return { mayFinish: await answer, text, buttons };
}

test.each([
  [today, '8', false],
  [today, '', false],
  [today, '7', true],
  ['2024-05-01', '8', true],
])('a signature of %s for visit %j has to be given again: %s', async (day, visit, isOld) => {
  const review = await signed(day, visit);
  expect(awaitsSignature(review)).toBe(isOld);
  if (!isOld) return expect(await mayFinish(review)).toBe(true);
  const [SIGN, FINISH] = [1, 2];
  expect(await finish(review, FINISH)).toMatchObject({ mayFinish: true, text: expect.stringContaining('earlier') });
  expect(awaitsSignature(review)).toBe(false);

  const next = await signed(day, visit, 'R2');
  expect(await finish(next, SIGN)).toMatchObject({ mayFinish: false });
  expect(next.rows.map(({ raanswer }) => raanswer)).toEqual(['']);
  expect(await finish(next, 0)).toMatchObject({ mayFinish: false, text: 'The signature is missing.' });
});
