import { expect, test } from 'vitest';
import type { Diary, Remcost } from '#database/rows';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type CodeRow } from '#session/rows';
import type { LineRow } from './lines';
import { composeTimesMessage } from './messageText';

const removal = {
  rnumber: 'R1',
  rtype: 'DOM',
  rbrch: 'N',
  rname: 'Ann $&',
  rfmobile: '07700 900111 (wife)',
  rtname: 'Tom',
  rtmobile: '07700 900222',
};

function said(setting: Partial<CodeRow>, ddkeyaction: string, ...lines: Partial<Remcost>[]): string | undefined {
  fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode: 'SendSMSOnDiaryEdit', cvalue: '0700 900', ...setting })]);
  const rows = lines.map((line) => ({
    remcost: blankRow<Remcost>({ rcno: 'Jo', rpidnumber: 'R1', rcstart: '08:00', ...line }),
    removal,
    diary: blankRow<Diary>({ dddesc: 'Pack', ddkeyaction }),
  }));
  const composed = composeTimesMessage(rows as LineRow[], true);
  return composed && `${composed.isFinish ? 'office' : composed.mobile}: ${composed.text}`;
}

const template = { ccomments: '<ClientName> <StartTime> <StartTime>' };
const plain = 'Job: R1\nDiary: Pack\nAssigned: Jo\nStart: 08:00';

test.each<[Partial<CodeRow>, string, Partial<Remcost>, string | undefined]>([
  [{ cvalue: 'NO' }, 'Uplift', {}, undefined],
  [{ cdomtypes: 'DOM', cextypes: 'DOM' }, 'Uplift', {}, undefined],
  [{ cbranches: 'S' }, 'Uplift', {}, undefined],
  [{ cvalue: 'Yes' }, 'Survey', {}, `: ${plain}`],
  [{ cvalue: 'Yes' }, 'Uplift', {}, `07700 900111: ${plain}`],
  [{}, 'Survey', {}, `0700 900: ${plain}`],
  [template, 'Uplift', {}, '07700 900111: Ann $& 08:00 <StartTime>'],
  [template, 'Delivery', {}, '07700 900222: Tom 08:00 <StartTime>'],
  [template, 'Delivery', { rcfinish: '00:30', rcact: '2' }, `office: ${plain}\nFinish: 00:30\nActual: 2.00`],
  [template, 'Uplift', { rcstart: '' }, '0700 900: '],
  [
    template,
    'Uplift',
    { rcfinish: '17:00', rcbreaks: '0.5', rcact: '8.5' },
    `office: ${plain}\nFinish: 17:00\nBreak: 0.50\nActual: 8.50`,
  ],
])('under %j, an edit of a %s line with %j', (setting, action, line, expected) => {
  expect(said(setting, action, line)).toBe(expected);
});

test('the office hears who has finished, also while a colleague is still at work', () => {
  const text = said(template, 'Uplift', {}, { rcfinish: '17:00', rcact: '9' });
  expect(text).toBe(`office: ${plain}\n${plain}\nFinish: 17:00\nActual: 9.00`);
});
