/*
 * Covers the life of a review: which questions `add` turns into rows, which rows a filter finds,
 * and how answers are judged and counted. Most tests write rows to an emptied database and read
 * them back. The last one needs no rows, because its functions take an answer and look up the
 * question in the buffer that `fillCodes` fills.
 */
import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { bb } from '#session/bb';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import { rating } from './rating';

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  bb.clear();
});

type RatingFilter = Parameters<typeof rating.wrapper>[0];

// Rows with a `ddid` belong to diary entries. `{ rp: '1234' }` therefore finds "job" but not
// "visit", whereas a filter with `ddid`, `raid` or `rowid` does find it. A call without a filter
// also returns it.
test.each<[RatingFilter, string[]]>([
  [{ rp: '1234' }, ['job']],
  [undefined, ['visit', 'job', 'day', 'copy', 'van']],
  [{ rp: '1234', ddid: 'd1' }, ['visit']],
  [{ raid: 'visit' }, ['visit']],
  [{ rowid: 'r9' }, ['visit']],
  [{ rpidnumber: '2024-05-01' }, ['day']],
  [{ rpidnumber: '2024-05-01', sw: true }, ['day', 'copy']],
  [{ type: 'Van,Day' }, ['day', 'copy', 'van']],
  [{ typesw: 'Client', answer: 'Incomplete' }, ['job']],
  [{ start: '2024-04-30', end: '2024-05-02' }, ['van']],
])('the filter %j finds these reviews', async (filter, expected) => {
  // The rows are saved out of order, with positions that sort differently as text: "10" would come
  // before "9", but as numbers "day" (9) precedes "copy" (10). "visit" has no position and comes
  // first.
  await rating.save([
    { raid: 'copy', rpidnumber: '2024-05-01-2', ratype: 'Day', rasort: '10' },
    { raid: 'day', rpidnumber: '2024-05-01', ratype: 'Day', rasort: '9' },
    { raid: 'job', rpidnumber: '1234', ratype: 'Client review', rasort: '1' },
    { raid: 'visit', rowid: 'r9', rpidnumber: '1234', ratype: 'Client review', ddid: 'd1' },
    { raid: 'van', ratype: 'Van', rasort: '11', radateiso: '2024-05-01' },
  ]);
  expect((await rating.get(filter)).map(({ raid }) => raid)).toEqual(expected);
});

test('reviews of diary entries are also found when a job is sent, and while the user works on an entry', async () => {
  await rating.save([{ rpidnumber: '1234' }, { rpidnumber: '1234', ddid: 'd1' }]);
  expect(await rating.getByRp('1234')).toHaveLength(2);
  expect(await rating.get({ rp: '1234' })).toHaveLength(1);
  // While `isDiary` is set, the condition that leaves out diary entries no longer applies, so the
  // same filter finds both rows.
  bb.set('isDiary', true);
  expect(await rating.get({ rp: '1234' })).toHaveLength(2);
});

const createQuestion = (ccode: string, columns: Partial<ReferenceRow> = {}) =>
  blankRow<ReferenceRow>({ ctype: 'Rating', ccode, cdefault: 'Van', ...columns });

// Limits and requests are both lists, and one common item is enough: "BNE,MEL" meets "SYD, MEL"
// through MEL, despite the space. Items are compared whole, so REM doesn't match REMX. An
// exclusion works the other way round: a match with `extype` drops the question.
test.each([
  ['if it has no limits', {}, true],
  ['if it is for one of the branches', { cbranches: 'SYD, MEL' }, true],
  ['not if it is for a branch with a longer name', { cbranches: 'SYDNEY' }, false],
  ['if it is for this type of job', { cdomtypes: 'REM' }, true],
  ['not if it is for a type with a longer name', { cdomtypes: 'REMX' }, false],
  ['not if it excludes this type of job', { cextypes: 'OFF,REM' }, false],
  ['not if it is for another action', { cactions: 'Pack' }, false],
  ['not if it belongs to another review', { cdefault: 'Client' }, false],
  ['not if it depends on an answer', { ccondparent: 'Q0' }, false],
])('whether a question is asked: %s', async (_, columns, isAsked) => {
  const request = { rpidnumber: '1', branch: 'BNE,MEL', type: 'REM', extype: 'REM', action: 'Uplift' };
  await rating.add('Van', request, [createQuestion('Q1', columns)]);
  expect(await rating.get()).toHaveLength(isAsked ? 1 : 0);
});

test('a new review has no answers, apart from the vehicle', async () => {
  storage.set('loginVehicle', 'V7');
  const questions = [
    createQuestion('Q1', { cprogram: 'vehicle', csort: '1' }),
    createQuestion('Q2', { ccondparent: 'Q1', csort: '2' }),
  ];
  // `force` is what lets Q2 in, since it depends on Q1 and would otherwise be left out. The answer
  // "V7" comes from the stored login vehicle, because the `cprogram` of Q1 is "vehicle". With one
  // of two questions unanswered, `getSummary` doesn't mark the task as finished.
  await rating.add('Van', { rpidnumber: '1' }, questions, true);
  expect(await rating.getSummary('Van')).toEqual({ Type: 'Van', Questions: 2, Answered: 1, Unanswered: 1 });
  expect(await rating.get()).toMatchObject([{ racode: 'Q1', raanswer: 'V7' }, { raanswer: '' }]);
});

test('an answer may need a comment, and may contain an amount', () => {
  fillCodes([createQuestion('Q1', { ckeyaction: 'Conditional (No)', cex: 'heading' })]);
  // `testConditional` returns true when nothing is missing, hence the negation.
  const needsComment = (raanswer: string, racomments = '') =>
    !rating.testConditional({ racode: 'Q1', raanswer, racomments });
  expect([needsComment('No'), needsComment('No', 'Scratched'), needsComment('Yes')]).toEqual([true, false, false]);
  // The kind "heading" is compared in capitals and isn't a question. An unknown code and a missing
  // row count as questions.
  expect([{ racode: 'Q1' }, { racode: 'Q2' }, null].map(rating.testAnswerable)).toEqual([false, true, true]);
  // The amount is what follows the last dollar sign, so "A$ 4" is passed over for "12.50". Without
  // a sign the whole text is tested, which keeps "7" and rejects "Yes". Nothing follows the lone
  // "$", so the result is empty.
  const amounts = ['2 hours, A$ 4, $12.50', '7', 'Yes', '$'].map((raanswer) => rating.parseAnswer({ raanswer }));
  expect(amounts).toEqual(['12.50', '7', '', '']);
});
