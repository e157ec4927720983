import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { mail } from '#core/mail/mail';
import { readUnsentMessages } from '#core/mail/outbox';
import { database } from '#database/database';
import type { ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { file } from '#records/files/file';
import { clearSignedAnswer } from '#records/reviews/answerFiles';
import { rating } from '#records/reviews/rating';
import type { ReviewKey } from '#records/reviews/reviewRows';
import { fillCodes } from '#session/codes.fixture';
import { blankRow } from '#session/rows';
import { deleteFeedback } from './feedback';
import { sendAllMessages } from './messages';
import { Review } from './review';
import { needsAnswer, shouldShowAsIncomplete } from './unanswered';
import { answerText } from './view/kinds';

vi.mock('#core/mail/mail', async () => ({
  mail: {
    ...(await import('#core/mail/wrapper')),
    init: vi.fn(),
    sendPendingMessage: async () => ({ status: 'failed' }),
  },
}));

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  await code.del('Rating', { column: 'ctype' });
});

afterEach(() => void vi.useRealTimers().restoreAllMocks());

async function saveQuestions(...questions: Partial<ReferenceData>[]): Promise<void> {
  const codes = questions.map((columns, csort) => ({
    ctype: 'Rating',
    cdefault: 'Check',
    cex: 'r',
    csort,
    ...columns,
  }));
  await code.save(codes, { bypass: true });
  fillCodes(await code.getByType('Rating'));
}

const openReview = (key?: Partial<ReviewKey>) => Review.open({ type: 'Check', jobOrDay: 'R1', ...key });
const codesOf = (review: Review) => review.rows.map(({ racode }) => racode);
const saveAnswer = (review: Review, racode: string, raanswer: string) =>
  review.save(review.questions.value[codesOf(review).indexOf(racode)]!, { raanswer });

const pianoQuestions = [
  { ccode: 'Piano' },
  { ccode: 'Stairs', ccondparent: 'Piano', ccondanswers: 'Yes,Maybe' },
  { ccode: 'Floors', ccondparent: 'Stairs', ccondanswers: 'Yes' },
];

test('photos and reports of a day’s review are stored under its date, also after midnight', async () => {
  await saveQuestions({ ccode: 'Locked' });
  const fileKeyOf = async (key: string) => (await openReview({ jobOrDay: key })).fileKey;
  expect([await fileKeyOf('2026-03-01'), await fileKeyOf('2026-03-01-2'), await fileKeyOf('R1')]).toEqual([
    '2026-03-01',
    '2026-03-01',
    'R1',
  ]);
});

test.each<[Partial<ReviewKey>, Partial<ReviewKey>]>([
  [{}, { jobOrDay: 'R2' }],
  [{}, { riid: '7' }],
  [{}, { ddid: '9' }],
  [{ jobOrDay: '2024-05-01-1' }, { jobOrDay: '2024-05-01' }],
])('another answer removes the follow-up questions of the review %j, but not those of %j', async (key, otherKey) => {
  await saveQuestions(...pianoQuestions);
  const review = await openReview(key);
  const otherReview = await openReview(otherKey);
  for (const openedReview of [review, otherReview]) {
    await saveAnswer(openedReview, 'Piano', 'Maybe');
    await saveAnswer(openedReview, 'Stairs', 'Yes');
  }
  await saveAnswer(review, 'Piano', 'yes');
  expect(codesOf(await openReview(key))).toEqual(['Piano']);
  expect(codesOf(await openReview(otherKey))).toEqual(['Piano', 'Stairs', 'Floors']);
});

test('quick answers add no question twice, and a review isn’t complete while an answer may still add one', async () => {
  await saveQuestions(...pianoQuestions);
  const [review] = await Promise.all([openReview(), openReview()]);
  const saves = [saveAnswer(review, 'Piano', 'Yes'), saveAnswer(review, 'Piano', 'Maybe'), review.reload()];
  expect(review.isComplete).toBe(false);
  await Promise.all(saves);
  expect((await openReview()).rows.map(({ raanswer }) => raanswer)).toEqual(['Maybe', '']);
});

test('a text is stored while the user types it, but isn’t sent and adds no questions before they have finished', async () => {
  await saveQuestions(...pianoQuestions, { ccode: 'Name', cex: 'TextBox' }, { ccode: 'Card', cex: 'Credit Card No' });
  const review = await openReview();
  // Of a credit card, never more than four digits are stored.
  const type = (racode: string, raanswer: string) =>
    review.savePartialAnswer(review.questions.value[codesOf(review).indexOf(racode)]!, { raanswer });
  await Promise.all([type('Piano', 'Ye'), type('Name', 'Ms Har'), type('Card', '4000 1234 56')]);
  const readAnswers = async () => (await openReview()).rows.map(({ raanswer }) => raanswer);
  expect([await readAnswers(), await database.recordCount('Sync')]).toEqual([['', 'Ms Har', 'XXXX XX34 56'], 0]);
  await saveAnswer(review, 'Name', 'Ms Hartmann');
  expect(await database.recordCount('Sync')).toBe(3);
});

test.each([
  ['', 'HAL', 'Hallbrook'],
  ['', 'GONE', 'GONE'],
  ['cnumber', 'HAL', 'HAL'],
])(
  'an answer from a list that stores the column %j: for %s, the user reads %s',
  async (cprogramtype, raanswer, text) => {
    await saveQuestions({ ccode: 'Claims', cex: 'lookup', cprogram: 'Branch', cprogramtype });
    const branch = blankRow<ReferenceData>({ ctype: 'Branch', ccode: 'HAL', cdesc: 'Hallbrook' });
    fillCodes([...(await code.getByType('Rating')), branch]);
    const review = await openReview();
    await saveAnswer(review, 'Claims', raanswer);
    expect(answerText(review.questions.value[0]!)).toBe(text);
  },
);

test.each([
  ['date', '2027-04-03', '04/03/2027'],
  ['Date & Time', '2027-04-03T14:30', '04/03/2027 02:30 pm'],
  ['date', 'next week', 'next week'],
])('a %s is shown in the user’s date format: %s', async (cex, raanswer, text) => {
  await saveQuestions({ ccode: 'Start', cex });
  const monthFirst = blankRow<ReferenceData>({ ctype: 'Setting', ccode: 'DateDisplayFormat', cvalue: 'MM/DD/YYYY' });
  fillCodes([...(await code.getByType('Rating')), monthFirst]);
  const review = await openReview();
  await saveAnswer(review, 'Start', raanswer);
  expect(answerText(review.questions.value[0]!)).toBe(text);
});

test('an answer that can’t be stored disappears again', async () => {
  await saveQuestions({ ccode: 'Keys' });
  const review = await openReview();
  vi.spyOn(rating, 'answer').mockRejectedValueOnce(new Error('full'));
  await expect(saveAnswer(review, 'Keys', 'Yes')).rejects.toThrow('full');
  expect(review.isComplete).toBe(false);
});

test('a signature stays when another answer changes, and its answer is removed with its picture. Answers for a job have no date', async () => {
  await saveQuestions({ ccode: 'Damage' }, { ccode: 'Client', cex: 'Signature' });
  const review = await openReview();
  await saveAnswer(review, 'Client', 'Signed');
  await saveAnswer(review, 'Damage', 'Scratched');
  expect((await openReview()).rows).toMatchObject([{ radateiso: '' }, { raanswer: 'Signed', radateiso: '' }]);
  const firef = String(review.questions.value[1]!.id);
  await clearSignedAnswer({ fitable: '', fitype: 'Signature', firef });
  expect((await openReview()).rows[1]?.raanswer).toBe('');
});

test('if the user corrects the vehicle, the photos belong to the new one', async () => {
  await saveQuestions({ ccode: 'Vehicle', cdesc: 'Vehicle', cex: 'Lookup' }, { ccode: 'Damage' });
  const vehicles = ['T7', 'T9'].map((ccode) =>
    blankRow<ReferenceData>({ ctype: 'Vehicle', ccode: `70${ccode}`, cnumber: ccode }),
  );
  fillCodes([...(await code.getByType('Rating')), ...vehicles]);
  const review = await openReview({ jobOrDay: '2024-05-01' });
  await saveAnswer(review, 'Vehicle', 'T9');
  const firef = String(review.questions.value[1]!.id);
  await file.save({ fitable: 'Rating', fitype: 'Photo', firef, inid: '70T9' });
  await saveAnswer(review, 'Vehicle', 'T7');
  expect(await file.get()).toMatchObject([{ inid: '70T7' }]);
});

test.each([
  ['Signature', true],
  ['Heading', true],
  ['c', true],
  ['s', false],
  ['unheard of', false],
])('with an unanswered question of the kind %j, a review is complete: %s', async (cex, isComplete) => {
  await saveQuestions({ ccode: 'Only', cex });
  expect((await openReview()).isComplete).toBe(isComplete);
});

test('after the office has deleted the questions, only those that need an answer keep a review incomplete', async () => {
  await saveQuestions(...['Heading', 'Signature', 's', 'Lookup'].map((cex) => ({ ccode: cex, cex })));
  await openReview();
  fillCodes([]);
  const { questions, rows } = await openReview();
  expect(questions.value.map(({ kind }) => kind)).toEqual(['heading', 'signature', 'signature', 'combo']);
  expect(questions.value.map(({ code }) => code.ccomments)).toEqual(['', '', '', '']);
  expect(rows.map(needsAnswer)).toEqual([false, false, true, true]);
  expect(rows.some(shouldShowAsIncomplete)).toBe(false);
});

test('a message about an answer is sent when the review is complete. It is tried again until it was sent, and never sent twice', async () => {
  const messageSettings = { csendmessage: 'yes', csendtype: 'Email', csendto: 'OFFICE', csendcomment: 'Ring back' };
  await saveQuestions({ ccode: 'Happy', ...messageSettings }, { ccode: 'Why', cex: '' });
  const review = await openReview({ jobOrDay: '2024-05-01-2' });
  const sendMessage = vi.mocked(mail.init).mockResolvedValue({ status: 'sent' });
  await review.save(review.questions.value[0]!, { raanswer: 'No', racomments: 'The crew came late' });
  await sendAllMessages(review);
  expect(sendMessage).not.toHaveBeenCalled();

  await saveAnswer(review, 'Why', 'NA');
  sendMessage.mockResolvedValueOnce({ status: 'failed', error: 'offline' });
  await Promise.all([1, 2, 3].map(() => sendAllMessages(review)));
  await saveAnswer(review, 'Happy', 'No');
  await sendAllMessages(review);
  expect(sendMessage).toHaveBeenCalledTimes(2);
  expect(sendMessage.mock.lastCall?.[0]).toMatchObject({
    to: 'OFFICE',
    message: 'Responded as No by: \nComments:\nThe crew came late\nRing back',
  });
});

test('a message that the office doesn’t accept is in the outbox once', async () => {
  await saveQuestions({ ccode: 'Happy', csendmessage: 'Yes', csendtype: 'Message', csendto: 'OFFICE' });
  const review = await openReview();
  await saveAnswer(review, 'Happy', 'No');
  await Promise.all([1, 2].map(() => sendAllMessages(review)));
  expect(await readUnsentMessages()).toMatchObject([
    { chto: 'OFFICE', chhistory: expect.stringContaining('"isAutomatic":true') },
  ]);
});

test('after the feedback about the app was sent, it is deleted. The feedback of customers stays', async () => {
  const [appFeedback, customerFeedback] = await rating.save([{ ratype: 'TavuFeedback' }, { ratype: 'ClientFeedback' }]);
  for (const firef of [appFeedback, customerFeedback])
    await file.save({ fitable: 'Rating', fiitem: 'Feedback1', firef });
  await deleteFeedback(0);
  expect((await rating.get()).map(({ tableID }) => tableID)).toEqual([customerFeedback]);
  expect((await file.get()).map(({ firef }) => firef)).toEqual([String(customerFeedback)]);
});
