import { expect, test, vi } from 'vitest';
import { navigate } from '#core/navigation/navigate';
import { Review } from '#core/review/review';
import { message } from '#core/view/layers/message';
import type { Visit } from '#core/view/pages/visit';
import { database } from '#database/database';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { fillCodes } from '#session/codes.fixture';
import { setDiary } from '#session/current';
import { blankRow, type DiaryRow } from '#session/rows';
import { Sitting } from './sitting';

const visit = { keep: (work: unknown) => work } as Visit;

test('what was said at another visit can only be read, also by who comes back to it', async () => {
  await database.open();
  await database.openUser('KIM');
  setDiary([blankRow<DiaryRow>({ ddid: '3007' })]);
  const sitting = new Sitting(await Review.open({ type: 'JobFinish', key: 'R1', ddid: '3001' }), visit, '');
  await sitting.begin(false);
  expect(sitting.view.value).toBe('answered');
});

test.each([
  ['', true, 'Y'],
  ['Not finished yet: 5. Check Off', true, 'Y'],
  ['Not finished yet: 5. Check Off', false, ''],
])('a visit with "%s" is finished with its last answer: %s', async (left, isMeant, ddcompleted) => {
  await database.open();
  await database.openUser('KIM');
  const [tableID = 0] = await diary.save({ ddid: '3001', ddcompleted: '' });
  setDiary(await diary.getByTid(tableID));
  vi.spyOn(navigate, 'openTasks').mockResolvedValue(left);
  const asked = vi.spyOn(message, 'agrees').mockResolvedValue(isMeant);
  const sitting = new Sitting(await Review.open({ type: 'JobFinish', key: 'R1', ddid: '3001' }), visit, '');
  await sitting.complete();
  expect((await diary.getByTid(tableID))[0]).toMatchObject({ ddcompleted });
  expect(asked.mock.calls.map(([, options]) => options?.about)).toEqual(left ? [left] : []);
  vi.restoreAllMocks();
});

test('who is through is led to the comments that are missing', async () => {
  await database.open();
  await database.openUser('KIM');
  const question = { ctype: 'Rating', cdefault: 'Check', cex: 'radio', ckeyaction: 'Conditional (No)' };
  await code.save(
    ['Tyres', 'Lights'].map((ccode) => ({ ...question, ccode })),
    { bypass: true },
  );
  fillCodes(await code.getByType('Rating'));
  const review = await Review.open({ type: 'Check', key: 'R1' });
  const sitting = new Sitting(review, visit, '');
  const told = vi.spyOn(message, 'popup').mockReturnValue(undefined as never);
  for (const one of review.questions.value)
    await review.save(one, { raanswer: one.code.ccode === 'Tyres' ? 'No' : 'Yes' });
  await sitting.finish();
  expect(told).toHaveBeenCalledOnce();
  expect(sitting.view.value).toBe('editable');
  expect(sitting.listed().map((one) => one.code.ccode)).toEqual(['Tyres']);
});
