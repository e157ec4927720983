import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { mail } from '#core/mail/mail';
import { readUnsentMessages } from '#core/mail/outbox';
import { database } from '#database/database';
import type { Code } from '#database/rows';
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
import { needsAnswer, shouldMarkTile } from './unanswered';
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

async function ask(...questions: Partial<Code>[]): Promise<void> {
  const codes = questions.map((more, csort) => ({ ctype: 'Rating', cdefault: 'Check', cex: 'r', csort, ...more }));
  await code.save(codes, { bypass: true });
  fillCodes(await code.getByType('Rating'));
}

const open = (of?: Partial<ReviewKey>) => Review.open({ type: 'Check', key: 'R1', ...of });
const codesOf = (review: Review) => review.rows.map(({ racode }) => racode);
const answer = (review: Review, racode: string, raanswer: string) =>
  review.save(review.questions.value[codesOf(review).indexOf(racode)]!, { raanswer });

const piano = [
  { ccode: 'Piano' },
  { ccode: 'Stairs', ccondparent: 'Piano', ccondanswers: 'Yes,Maybe' },
  { ccode: 'Floors', ccondparent: 'Stairs', ccondanswers: 'Yes' },
];

test('the files of a day’s review are those of its day, also after midnight', async () => {
  await ask({ ccode: 'Locked' });
  const filed = async (key: string) => (await open({ key })).fileKey;
  expect([await filed('2026-03-01'), await filed('2026-03-01-2'), await filed('R1')]).toEqual([
    '2026-03-01',
    '2026-03-01',
    'R1',
  ]);
});

test.each<[Partial<ReviewKey>, Partial<ReviewKey>]>([
  [{}, { key: 'R2' }],
  [{}, { riid: '7' }],
  [{}, { ddid: '9' }],
  [{ key: '2024-05-01-1' }, { key: '2024-05-01' }],
])('follow-up questions of %j go with their parent, and those of %j stay', async (own, other) => {
  await ask(...piano);
  const [review, neighbour] = [await open(own), await open(other)];
  for (const one of [review, neighbour]) {
    await answer(one, 'Piano', 'Maybe');
    await answer(one, 'Stairs', 'Yes');
  }
  await answer(review, 'Piano', 'yes');
  expect(codesOf(await open(own))).toEqual(['Piano']);
  expect(codesOf(await open(other))).toEqual(['Piano', 'Stairs', 'Floors']);
});

test('hurry makes no doubles, and no review complete whose next question is on its way', async () => {
  await ask(...piano);
  const [review] = await Promise.all([open(), open()]);
  const saves = [answer(review, 'Piano', 'Yes'), answer(review, 'Piano', 'Maybe'), review.reload()];
  expect(review.isComplete).toBe(false);
  await Promise.all(saves);
  expect((await open()).rows.map(({ raanswer }) => raanswer)).toEqual(['Maybe', '']);
});

test('what is being typed outlives the app, and sends and asks nothing before it is whole', async () => {
  await ask(...piano, { ccode: 'Name', cex: 'TextBox' }, { ccode: 'Card', cex: 'Credit Card No' });
  const review = await open();
  // Of a card, never more than four digits can be read.
  const type = (racode: string, raanswer: string) =>
    review.savePartialAnswer(review.questions.value[codesOf(review).indexOf(racode)]!, { raanswer });
  await Promise.all([type('Piano', 'Ye'), type('Name', 'Ms Har'), type('Card', '4000 1234 56')]);
  const stored = async () => (await open()).rows.map(({ raanswer }) => raanswer);
  expect([await stored(), await database.recordCount('Sync')]).toEqual([['', 'Ms Har', 'XXXX XX34 56'], 0]);
  await answer(review, 'Name', 'Ms Hartmann');
  expect(await database.recordCount('Sync')).toBe(3);
});

test.each([
  ['', 'HAL', 'Hallbrook'],
  ['', 'GONE', 'GONE'],
  ['cnumber', 'HAL', 'HAL'],
])('a lookup for %j reads %s as %s', async (cprogramtype, raanswer, shown) => {
  await ask({ ccode: 'Claims', cex: 'lookup', cprogram: 'Branch', cprogramtype });
  const branch = blankRow<Code>({ ctype: 'Branch', ccode: 'HAL', cdesc: 'Hallbrook' });
  fillCodes([...(await code.getByType('Rating')), branch]);
  const review = await open();
  await answer(review, 'Claims', raanswer);
  expect(answerText(review.questions.value[0]!)).toBe(shown);
});

test.each([
  ['date', '2027-04-03', '04/03/2027'],
  ['Date & Time', '2027-04-03T14:30', '04/03/2027 02:30 pm'],
  ['date', 'next week', 'next week'],
])('a %s is read in the notation of the user: %s', async (cex, raanswer, shown) => {
  await ask({ ccode: 'Start', cex });
  const monthFirst = blankRow<Code>({ ctype: 'Setting', ccode: 'DateDisplayFormat', cvalue: 'MM/DD/YYYY' });
  fillCodes([...(await code.getByType('Rating')), monthFirst]);
  const review = await open();
  await answer(review, 'Start', raanswer);
  expect(answerText(review.questions.value[0]!)).toBe(shown);
});

test('an answer that cannot be stored is taken back', async () => {
  await ask({ ccode: 'Keys' });
  const review = await open();
  vi.spyOn(rating, 'answer').mockRejectedValueOnce(new Error('full'));
  await expect(answer(review, 'Keys', 'Yes')).rejects.toThrow('full');
  expect(review.isComplete).toBe(false);
});

test('a signature stays when an answer changes, and goes with its picture; no row of a job bears a date', async () => {
  await ask({ ccode: 'Damage' }, { ccode: 'Client', cex: 'Signature' });
  const review = await open();
  await answer(review, 'Client', 'Signed');
  await answer(review, 'Damage', 'Scratched');
  expect((await open()).rows).toMatchObject([{ radateiso: '' }, { raanswer: 'Signed', radateiso: '' }]);
  const firef = String(review.questions.value[1]!.id);
  await clearSignedAnswer({ fitable: '', fitype: 'Signature', firef });
  expect((await open()).rows[1]?.raanswer).toBe('');
});

test('photos go along to the vehicle that was meant', async () => {
  await ask({ ccode: 'Vehicle', cdesc: 'Vehicle', cex: 'Lookup' }, { ccode: 'Damage' });
  const trucks = ['T7', 'T9'].map((ccode) => blankRow<Code>({ ctype: 'Vehicle', ccode: `70${ccode}`, cnumber: ccode }));
  fillCodes([...(await code.getByType('Rating')), ...trucks]);
  const review = await open({ key: '2024-05-01' });
  await answer(review, 'Vehicle', 'T9');
  const firef = String(review.questions.value[1]!.id);
  await file.save({ fitable: 'Rating', fitype: 'Photo', firef, inid: '70T9' });
  await answer(review, 'Vehicle', 'T7');
  expect(await file.get()).toMatchObject([{ inid: '70T7' }]);
});

test.each([
  ['Signature', true],
  ['Heading', true],
  ['c', true],
  ['s', false],
  ['unheard of', false],
])('with an unanswered %j, complete is %s', async (cex, isComplete) => {
  await ask({ ccode: 'Only', cex });
  expect((await open()).isComplete).toBe(isComplete);
});

test('what the office takes out of the list is an open question only if it was a question', async () => {
  await ask(...['Heading', 'Signature', 's', 'Lookup'].map((cex) => ({ ccode: cex, cex })));
  await open();
  fillCodes([]);
  const { questions, rows } = await open();
  expect(questions.value.map(({ kind }) => kind)).toEqual(['heading', 'signature', 'signature', 'combo']);
  expect(questions.value.map(({ code }) => code.ccomments)).toEqual(['', '', '', '']);
  expect(rows.map(needsAnswer)).toEqual([false, false, true, true]);
  expect(rows.some(shouldMarkTile)).toBe(false);
});

test('a message waits for the review, is due until it was taken, and then never again', async () => {
  const message = { csendmessage: 'yes', csendtype: 'Email', csendto: 'OFFICE', csendcomment: 'Ring back' };
  await ask({ ccode: 'Happy', ...message }, { ccode: 'Why', cex: '' });
  const review = await open({ key: '2024-05-01-2' });
  const init = vi.mocked(mail.init).mockResolvedValue({ status: 'sent' });
  await review.save(review.questions.value[0]!, { raanswer: 'No', racomments: 'The crew came late' });
  await sendAllMessages(review);
  expect(init).not.toHaveBeenCalled();

  await answer(review, 'Why', 'NA');
  init.mockResolvedValueOnce({ status: 'failed', error: 'offline' });
  await Promise.all([1, 2, 3].map(() => sendAllMessages(review)));
  await answer(review, 'Happy', 'No');
  await sendAllMessages(review);
  expect(init).toHaveBeenCalledTimes(2);
  expect(init.mock.lastCall?.[0]).toMatchObject({
    to: 'OFFICE',
    message: 'Responded as No by: \nComments:\nThe crew came late\nRing back',
  });
});

test('a message that the office does not take waits in the outbox, once', async () => {
  await ask({ ccode: 'Happy', csendmessage: 'Yes', csendtype: 'Message', csendto: 'OFFICE' });
  const review = await open();
  await answer(review, 'Happy', 'No');
  await Promise.all([1, 2].map(() => sendAllMessages(review)));
  expect(await readUnsentMessages()).toMatchObject([
    { chto: 'OFFICE', chhistory: expect.stringContaining('"isAutomatic":true') },
  ]);
});

test("sent feedback is cleared, and a customer's feedback stays", async () => {
  const [own, other] = await rating.save([{ ratype: 'TavuFeedback' }, { ratype: 'ClientFeedback' }]);
  for (const firef of [own, other]) await file.save({ fitable: 'Rating', fiitem: 'Feedback1', firef });
  await deleteFeedback(0);
  expect((await rating.get()).map(({ tableID }) => tableID)).toEqual([other]);
  expect((await file.get()).map(({ firef }) => firef)).toEqual([String(other)]);
});
