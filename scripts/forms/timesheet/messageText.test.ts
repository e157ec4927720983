/*
 * Checks who gets the message about saved times and how it reads. Each case stores one setting,
 * builds rows that share a job and a kind of diary entry, and compares recipient and text as one
 * string.
 */
import { expect, test } from 'vitest';
import type { DiaryEntry, JobLine } from '#database/rows';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import type { ResourceRow } from './lines';
import { composeTimesMessage } from './messageText';

/**
 * In a plain replacement string, "$&" would insert the matched placeholder, so this name proves
 * that values are inserted literally. The note after the first number must not reach the
 * recipient.
 */
const removal = {
  rnumber: 'R1',
  rtype: 'DOM',
  rbrch: 'N',
  rname: 'Ann $&',
  rfmobile: '07700 900111 (wife)',
  rtname: 'Tom',
  rtmobile: '07700 900222',
};

/** Returns the message about saved lines, after its recipient: "07700 900111: …" for a customer, or "office: …". */
function composeMessage(
  setting: Partial<ReferenceRow>,
  ddkeyaction: string,
  ...lines: Partial<JobLine>[]
): string | undefined {
  // The codes must be filled before the message is composed, because it reads the setting from
  // them.
  fillCodes([
    blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'SendSMSOnDiaryEdit', cvalue: '0700 900', ...setting }),
  ]);
  const rows = lines.map((line) => ({
    remcost: blankRow<JobLine>({ rcno: 'Jo', rpidnumber: 'R1', rcstart: '08:00', ...line }),
    removal,
    diary: blankRow<DiaryEntry>({ dddesc: 'Pack', ddkeyaction }),
  }));
  const timesMessage = composeTimesMessage(rows as ResourceRow[], true);
  return timesMessage && `${timesMessage.isFinish ? 'office' : timesMessage.mobile}: ${timesMessage.text}`;
}

/**
 * Only the first occurrence of a placeholder is filled in, so the second one stays in the expected
 * texts.
 */
const template = { ccomments: '<ClientName> <StartTime> <StartTime>' };
const startText = 'Job: R1\nDiary: Pack\nAssigned: Jo\nStart: 08:00';

// An excluded job type wins over a listed one. A survey has no customer to write to, so the number
// in the setting is used, and "Yes" contains none. A finish at 00:30 after a start at 08:00 still
// counts.
test.each<[Partial<ReferenceRow>, string, Partial<JobLine>, string | undefined]>([
  [{ cvalue: 'NO' }, 'Uplift', {}, undefined],
  [{ cdomtypes: 'DOM', cextypes: 'DOM' }, 'Uplift', {}, undefined],
  [{ cbranches: 'S' }, 'Uplift', {}, undefined],
  [{ cvalue: 'Yes' }, 'Survey', {}, `: ${startText}`],
  [{ cvalue: 'Yes' }, 'Uplift', {}, `07700 900111: ${startText}`],
  [{}, 'Survey', {}, `0700 900: ${startText}`],
  [template, 'Uplift', {}, '07700 900111: Ann $& 08:00 <StartTime>'],
  [template, 'Delivery', {}, '07700 900222: Tom 08:00 <StartTime>'],
  [template, 'Delivery', { rcfinish: '00:30', rcact: '2' }, `office: ${startText}\nFinish: 00:30\nActual: 2.00`],
  [template, 'Uplift', { rcstart: '' }, '0700 900: '],
  [
    template,
    'Uplift',
    { rcfinish: '17:00', rcbreaks: '0.5', rcact: '8.5' },
    `office: ${startText}\nFinish: 17:00\nBreak: 0.50\nActual: 8.50`,
  ],
])(
  'the setting %j, an entry of the kind "%s" and a line with %j give the message %j',
  (setting, kind, line, expected) => {
    expect(composeMessage(setting, kind, line)).toBe(expected);
  },
);

// The last row decides: its finish turns off the template for both lines, so the colleague's start
// is listed in plain form too.
test('the office gets a message when somebody has finished, even if a colleague is still working', () => {
  const text = composeMessage(template, 'Uplift', {}, { rcfinish: '17:00', rcact: '9' });
  expect(text).toBe(`office: ${startText}\n${startText}\nFinish: 17:00\nActual: 9.00`);
});
