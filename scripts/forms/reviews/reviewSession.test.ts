import { expect, test, vi } from 'vitest';
import { Review } from '#core/review/review';
import type { Visit } from '#core/view/pages/visit';
import { database } from '#database/database';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { fillCodes } from '#session/codes.fixture';
import { setDiary } from '#session/current';
import { blankRow, type DiaryRow } from '#session/rows';
import { ReviewSession } from './reviewSession';

const visit = { throwIfEnded: (work: unknown) => work } as Visit;

test('what was said at another visit can only be read, also by who comes back to it', async () => {
  await database.open();
  await database.openUser('KIM');
  setDiary([blankRow<DiaryRow>({ ddid: '3007' })]);
  const sitting = new ReviewSession(await Review.open({ type: 'JobFinish', key: 'R1', ddid: '3001' }), visit, '');
  await sitting.begin(false);
  expect(sitting.view.value).toBe('answered');
});

test('the last answer of "JobFinish" finishes the visit, whatever else is to be done there', async () => {
  await database.open();
  await database.openUser('KIM');
  const [tableID = 0] = await diary.save({ ddid: '3001', ddcompleted: '' });
  setDiary(await diary.getByTid(tableID));
  const sitting = new ReviewSession(await Review.open({ type: 'JobFinish', key: 'R1', ddid: '3001' }), visit, '');
  await sitting.complete();
  expect(await diary.getByTid(tableID)).toMatchObject([{ ddcompleted: 'Y' }]);
});

/** What the office asks under this type, and nothing else. */
async function ask(type: string, questions: readonly object[]): Promise<void> {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  await code.del('Rating', { column: 'ctype' });
  await code.save(
    questions.map((one) => ({ ctype: 'Rating', cdefault: type, ...one })),
    { bypass: true },
  );
  fillCodes(await code.getByType('Rating'));
}

test.each([
  ['a comment', { ckeyaction: 'Conditional (No)' }, [], 'editable'],
  ['a signature', {}, [{ ccode: 'Sign', cex: 'Signature' }], 'editable'],
  ['nothing', {}, [], 'complete'],
])('a review that is left with %s missing has done its task; it is complete when nothing is', async (...given) => {
  const [, rule, more, view] = given;
  await ask('Check', [{ ccode: 'Tyres', cex: 'radio', ...rule }, ...more]);
  const review = await Review.open({ type: 'Check', key: 'R1' });
  const sitting = new ReviewSession(review, visit, '');
  const done = vi.spyOn(remcost, 'finishPendingTask');
  await review.save(review.questions.value.find(({ kind }) => kind === 'radio')!, { raanswer: 'No' });
  await sitting.leave();
  expect([done.mock.lastCall, sitting.view.value]).toEqual([['Jobs'], view]);
  vi.restoreAllMocks();
});

test.each([
  ['was signed before his name was typed', 'Signed', 'Name', 1],
  ['was signed, and only read', 'Signed', '', 0],
  ['nobody has signed', '', 'Name', 0],
])('who leaves a review that %s files a paper of it: %s, %s, %i', async (...given) => {
  const [, signed, answered, papers] = given;
  const asked = { Remarks: 'Editor', Sign: 'Signature', Name: 'textbox' };
  await ask(
    'Handover',
    Object.entries(asked).map(([ccode, cex]) => ({ ccode, cex })),
  );
  const answer = (review: Review, name: string, raanswer: string) =>
    review.save(review.questions.value.find(({ code }) => code.ccode === name)!, { raanswer });
  await answer(await Review.open({ type: 'Handover', key: 'R1' }), 'Sign', signed);
  const review = await Review.open({ type: 'Handover', key: 'R1' });
  const sitting = new ReviewSession(review, visit, '');
  const print = vi.spyOn(sitting.report, 'printAll').mockResolvedValue(1);
  if (answered) await answer(review, answered, 'Ines');
  await sitting.leave();
  expect(print).toHaveBeenCalledTimes(papers);
});
