import { expect, test } from 'vitest';
import { setRemoval } from '#session/current';
import { blankRow, type JobRow } from '#session/rows';
import { latestCopyNumber } from '#values/time/dayKey';
import { getType, maskAnswer, stepQuarterHour, valuationOptions } from './answerKinds';
import { parseComments } from './view/wording';

test.each([
  ['', 'combo'],
  ['S', 'signature'],
  ['Credit Card No', 'credit card no'],
  ['constructor', 'constructor'],
])('the office’s code %j stands for answers of the kind "%s"', (cex, kind) => expect(getType(cex)).toBe(kind));

test('a choice of a valuation question can have a warning, with its own text for the button', () => {
  expect(valuationOptions('Low;Mid[Are you sure?];High[Call us|I called]')).toEqual([
    { text: 'Low' },
    { text: 'Mid', warning: { text: 'Are you sure?', button: 'Okay' } },
    { text: 'High', warning: { text: 'Call us', button: 'I called' } },
  ]);
});

test.each([
  ['credit card no', '4111-1111 1111 12 34', 'XXXX-XXXX XXXX 12 34'],
  ['credit card no', 'XXXX-1234', 'XXXX-1234'],
  ['credit card csc', '98a', 'XXX'],
])('in the answer of a "%s", the digits of %j are hidden: %j', (kind, typedText, maskedText) =>
  expect(maskAnswer(kind, typedText)).toBe(maskedText),
);

test.each<[string, 1 | -1, string]>([
  ['10:00', 1, '10:15'],
  ['10:14', 1, '10:15'],
  ['10:07', -1, '10:00'],
  ['00:00', -1, '23:45'],
  ['23:52', 1, '00:00'],
])('from %s, a tap with step %i leads to the full quarter of an hour at %s', (time, direction, newTime) =>
  expect(stepQuarterHour(time, direction)).toBe(newTime),
);

test('the tenth copy of a review counts as later than the ninth', () => {
  expect(latestCopyNumber(['2024-05-01', '2024-05-01-10', '2024-05-01-9'].map((rpidnumber) => ({ rpidnumber })))).toBe(
    10,
  );
});

test('placeholders are replaced once. Braces in the inserted text stay as they are', () => {
  setRemoval(blankRow<JobRow>({ rnumber: '1', rname: '{removal.rname}' }));
  expect(parseComments('{Removal.rname} {other} {branch.cdesc}{open')).toBe('{removal.rname} other {open');
});
