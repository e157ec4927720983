import { expect, test } from 'vitest';
import { changedTimes, crewTimes } from './crewTimes';

const line = (text: string) => {
  const [rcstart = '', rcbreaks = '', rcfinish = '', rcact = ''] = text.split('|');
  return { rcstart, rcbreaks, rcfinish, rcact };
};

const job = (text: string) => {
  const { rcstart: ddtime, rcbreaks: ddbreak, rcfinish: ddfinish, rcact: ddhoursact } = line(text);
  return { ddtime, ddbreak, ddfinish, ddhoursact };
};

const allDay = '08:00|0.5|16:30|8';

test.each([
  ['one alone', allDay, [], allDay, []],
  ['who left early', '08:00|0|12:15|4.25', [allDay], allDay, []],
  [
    'who stayed on',
    '08:00|0.5|18:00|9.5',
    [allDay],
    '08:00|0.5|18:00|9.5',
    ['Finish: 16:30 → 18:00', 'Actual: 8.00 → 9.30'],
  ],
  ['beside planned starts', '22:00|0.5|02:00|3.5', ['08:00|||', '08:00|||'], '22:00|0.5|02:00|3.5', undefined],
  ['who begins early', '07:45|||', ['08:00|||'], '07:45|0||0', undefined],
  ['who begins later', '09:00|||', ['08:00|||'], '08:00|0||0', undefined],
  ['an evening after a morning', '22:00|0|02:00|4', ['08:00|0|12:30|4.5'], '08:00|9.5|02:00|8.5', undefined],
  ['who joins after midnight', '00:30|0|04:00|3.5', ['22:00|0|04:00|6'], '22:00|0|04:00|6', undefined],
  [
    'who takes over after midnight',
    '02:00|0|05:00|3',
    ['00:30|0|03:00|2.5', '22:00|0|01:00|3'],
    '22:00|0|05:00|7',
    undefined,
  ],
  ['who joins those still at work after midnight', '00:30|||', ['22:00|||'], '22:00|0||0', undefined],
  ['a night and an evening', '23:00|0|03:00|4', ['22:00|0|01:00|3'], '22:00|0|03:00|5', undefined],
])('%s: %s beside %j makes it %s', (_case, edited, others, times, changes) => {
  const found = crewTimes(line(edited), [edited, ...others].map(line));
  expect(found).toEqual(job(times));
  if (changes) expect(changedTimes(job(allDay), found!)).toEqual(changes);
});

test('without a start there is nothing to say', () => {
  expect(crewTimes(line('||17:00|'), [line('||17:00|')])).toBeUndefined();
});
