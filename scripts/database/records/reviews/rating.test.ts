import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { bb } from '#session/bb';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type CodeRow } from '#session/rows';
import { rating } from './rating';

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  bb.clear();
});

type RatingFilter = Parameters<typeof rating.wrapper>[0];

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
])('the filter %j', async (filter, found) => {
  await rating.save([
    { raid: 'copy', rpidnumber: '2024-05-01-2', ratype: 'Day', rasort: '10' },
    { raid: 'day', rpidnumber: '2024-05-01', ratype: 'Day', rasort: '9' },
    { raid: 'job', rpidnumber: '1234', ratype: 'Client review', rasort: '1' },
    { raid: 'visit', rowid: 'r9', rpidnumber: '1234', ratype: 'Client review', ddid: 'd1' },
    { raid: 'van', ratype: 'Van', rasort: '11', radateiso: '2024-05-01' },
  ]);
  expect((await rating.get(filter)).map(({ raid }) => raid)).toEqual(found);
});

test('the answers of a job are all there for its upload, and in diary mode', async () => {
  await rating.save([{ rpidnumber: '1234' }, { rpidnumber: '1234', ddid: 'd1' }]);
  expect(await rating.getByRp('1234')).toHaveLength(2);
  expect(await rating.get({ rp: '1234' })).toHaveLength(1);
  bb.set('isDiary', true);
  expect(await rating.get({ rp: '1234' })).toHaveLength(2);
});

const question = (ccode: string, columns: Partial<CodeRow> = {}) =>
  blankRow<CodeRow>({ ctype: 'Rating', ccode, cdefault: 'Van', ...columns });

test.each([
  ['for everybody', {}, true],
  ['for one of the branches', { cbranches: 'SYD, MEL' }, true],
  ['for a branch with a longer name', { cbranches: 'SYDNEY' }, false],
  ['for this job type', { cdomtypes: 'REM' }, true],
  ['for a longer job type', { cdomtypes: 'REMX' }, false],
  ['not for this job type', { cextypes: 'OFF,REM' }, false],
  ['for another action', { cactions: 'Pack' }, false],
  ['of another review', { cdefault: 'Client' }, false],
  ['that depends on an answer', { ccondparent: 'Q0' }, false],
])('a question %s', async (_, columns, isAsked) => {
  const request = { rpidnumber: '1', branch: 'BNE,MEL', type: 'REM', extype: 'REM', action: 'Uplift' };
  await rating.add('Van', request, [question('Q1', columns)]);
  expect(await rating.get()).toHaveLength(isAsked ? 1 : 0);
});

test('a review starts unanswered, but for the van', async () => {
  storage.set('loginVehicle', 'V7');
  const codes = [
    question('Q1', { cprogram: 'vehicle', csort: '1' }),
    question('Q2', { ccondparent: 'Q1', csort: '2' }),
  ];
  await rating.add('Van', { rpidnumber: '1' }, codes, true);
  expect(await rating.getSummary('Van')).toEqual({ Type: 'Van', Questions: 2, Answered: 1, Unanswered: 1 });
  expect(await rating.get()).toMatchObject([{ racode: 'Q1', raanswer: 'V7' }, { raanswer: '' }]);
});

test('an answer may need a comment, and may carry an amount', () => {
  fillCodes([question('Q1', { ckeyaction: 'Conditional (No)', cex: 'heading' })]);
  const needs = (raanswer: string, racomments = '') => !rating.testConditional({ racode: 'Q1', raanswer, racomments });
  expect([needs('No'), needs('No', 'Scratched'), needs('Yes')]).toEqual([true, false, false]);
  expect([{ racode: 'Q1' }, { racode: 'Q2' }, null].map(rating.testAnswerable)).toEqual([false, true, true]);
  const amounts = ['2 hours, A$ 4, $12.50', '7', 'Yes', '$'].map((raanswer) => rating.parseAnswer({ raanswer }));
  expect(amounts).toEqual(['12.50', '7', '', '']);
});
