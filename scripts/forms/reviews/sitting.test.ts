import { expect, test, vi } from 'vitest';
import { Review } from '#core/review/review';
import { message } from '#core/view/layers/message';
import type { Visit } from '#core/view/pages/visit';
import { database } from '#database/database';
import { code } from '#records/codes/code';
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
