import { expect, test, vi } from 'vitest';
import { Review } from '#core/review/review';
import { saveAnswer, saveTypedAnswer } from '#core/review/view/answering';
import { PageVisit } from '#core/view/pages/visit';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { fillCodes } from '#session/codes.fixture';
import { setDiary } from '#session/current';
import { blankRow, type DiaryEntryRow } from '#session/rows';
import { finishReviewPdfs } from './finishDocuments';
import { ReviewReport } from './reviewReport';
import { ReviewSession } from './reviewSession';

const visit = { throwIfEnded: (work: unknown) => work } as PageVisit;

test('the answers of another diary entry can only be read', async () => {
  await database.open();
  await database.openUser('KIM');
  setDiary([blankRow<DiaryEntryRow>({ ddid: '3007' })]);
  const session = new ReviewSession(await Review.open({ type: 'JobFinish', jobOrDay: 'R1', ddid: '3001' }), visit, '');
  await session.begin(false);
  expect(session.view.value).toBe('answered');
});

test('completing the review "JobFinish" completes the diary entry, even if it has other tasks', async () => {
  await database.open();
  await database.openUser('KIM');
  const [tableID = 0] = await diary.save({ ddid: '3001', ddcompleted: '' });
  setDiary(await diary.getByTid(tableID));
  const session = new ReviewSession(await Review.open({ type: 'JobFinish', jobOrDay: 'R1', ddid: '3001' }), visit, '');
  await session.complete();
  expect(await diary.getByTid(tableID)).toMatchObject([{ ddcompleted: 'Y' }]);
});

async function setQuestions(type: string, questions: readonly object[]): Promise<void> {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  await code.del('Rating', { column: 'ctype' });
  await code.save(
    questions.map((question) => ({ ctype: 'Rating', cdefault: type, ...question })),
    { bypass: true },
  );
  fillCodes(await code.getByType('Rating'));
}

test.each([
  ['a comment', { ckeyaction: 'Conditional (No)' }, [], 'editable'],
  ['a signature', {}, [{ ccode: 'Sign', cex: 'Signature' }], 'editable'],
  ['nothing', {}, [], 'complete'],
])(
  'leaving a review with %s missing finishes its task, but only a full review shows as complete',
  async (...parameters) => {
    const [, rule, otherQuestions, view] = parameters;
    await setQuestions('Check', [{ ccode: 'Tyres', cex: 'radio', ...rule }, ...otherQuestions]);
    const review = await Review.open({ type: 'Check', jobOrDay: 'R1' });
    const session = new ReviewSession(review, visit, '');
    const finishTask = vi.spyOn(remcost, 'finishPendingTask');
    await review.save(review.questions.value.find(({ kind }) => kind === 'radio')!, { raanswer: 'No' });
    await session.leave();
    expect([finishTask.mock.lastCall, session.view.value]).toEqual([['Jobs'], view]);
    vi.restoreAllMocks();
  },
);

test.each([
  ['was signed before the name was entered', 'Signed', 'Name', 1],
  ['was signed earlier, and is only read', 'Signed', '', 0],
  ['isn’t signed', '', 'Name', 0],
])('leaving a review that %s makes a PDF or not (signature %j, answered %j: %i PDFs)', async (...parameters) => {
  const [, signature, answeredQuestion, pdfCount] = parameters;
  const questionTypes = { Remarks: 'Editor', Sign: 'Signature', Name: 'textbox' };
  await setQuestions(
    'Handover',
    Object.entries(questionTypes).map(([ccode, cex]) => ({ ccode, cex })),
  );
  const answer = (review: Review, name: string, raanswer: string) =>
    review.save(review.questions.value.find(({ code }) => code.ccode === name)!, { raanswer });
  await answer(await Review.open({ type: 'Handover', jobOrDay: 'R1' }), 'Sign', signature);
  const review = await Review.open({ type: 'Handover', jobOrDay: 'R1' });
  const session = new ReviewSession(review, visit, '');
  const print = vi.spyOn(session.report, 'printAll').mockResolvedValue(1);
  if (answeredQuestion) await answer(review, answeredQuestion, 'Ines');
  await session.leave();
  expect(print).toHaveBeenCalledTimes(pdfCount);
});

async function openPage(kinds: readonly string[]) {
  storage.clear();
  await setQuestions(
    'Check',
    kinds.map((cex, index) => ({ ccode: `Q${index}`, cex })),
  );
  const review = await Review.open({ type: 'Check', jobOrDay: 'R1' });
  const pageVisit = new PageVisit();
  const session = new ReviewSession(review, pageVisit, 'Check');
  const questionAt = (index: number) => ({ ...review.questions.value[index]!, host: session.host });
  return {
    answer: (index: number, raanswer: string) => saveAnswer(questionAt(index), { raanswer }),
    type: (index: number, raanswer: string) => saveTypedAnswer(questionAt(index), { raanswer }),
    answerElsewhere: (index: number, raanswer: string) => review.save(questionAt(index), { raanswer }),
    leave() {
      void session.leave();
      pageVisit.end();
    },
  };
}

type OpenPage = Awaited<ReturnType<typeof openPage>>;

test.each<[string, string[], (page: OpenPage) => Promise<unknown>, number]>([
  ['full', ['radio'], ({ answer }) => answer(0, 'Yes'), 1],
  ['half full', ['radio', 'radio'], ({ answer }) => answer(0, 'Yes'), 0],
  [
    'signed, and the name is being typed',
    ['Signature', 'textbox'],
    async ({ answerElsewhere, type }) => {
      await answerElsewhere(0, 'Signed');
      await type(1, 'Ines');
    },
    1,
  ],
  [
    'left half full, and a colleague has completed it',
    ['radio', 'radio'],
    async ({ answer, leave, answerElsewhere }) => {
      await answer(0, 'No');
      const storing = answer(0, 'Yes');
      leave();
      await storing;
      await answerElsewhere(1, 'Yes');
    },
    0,
  ],
])('if the app ends when a review is %s, its next start makes a PDF or not', async (_, kinds, edit, pdfCount) => {
  await edit(await openPage(kinds));
  const storePdf = vi.spyOn(ReviewReport.prototype, 'storePdfFor').mockResolvedValue(1);
  await finishReviewPdfs();
  expect(storePdf).toHaveBeenCalledTimes(pdfCount);
  vi.restoreAllMocks();
});
