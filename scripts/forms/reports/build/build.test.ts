import { expect, test } from 'vitest';
import { code } from '#records/codes/code';
import { office, startDay } from '#records/items/remcost.fixture';
import { dates } from '#values/time/dates';
import { choicesIn, defaultsOf, paramLines, reportParams } from '../print/paramLines';
import { chosenSections } from './choice';
import { layoutOf } from './layout';
import { readParagraphs } from './paragraphs';

const linesOf = (cjobtypes: string) => paramLines({ cjobtypes, cdefault: '', ccomments: '' });

test.each([
  ['Group;Group By;combo;Room,Destination,None;Room', { group: 'Room' }],
  ['group;Group By;combo;Room,Destination', { group: 'Room,Destination' }],
  ['rp;Job;text', { rp: 'text' }],
  ['a;A;combo;A,fg-B,dk-C\r\n\r\nno label\nb;', { a: 'B', b: '' }],
])('the line %j starts with its last entry', (text, defaults) => {
  expect(defaultsOf(linesOf(text))).toEqual(defaults);
});

test('marked choices are not offered, and a typed semicolon adds no parameter', () => {
  expect(choicesIn('A,fg-B,dk-C')).toEqual(['A']);
  expect(reportParams({ rp: 'R1;all,Yes', group: 'Room' })).toBe('rp,R1 all,Yes;group,Room;');
});

test.each([
  [{ rpname: 'Receipt', sections: 'photos,Yes;' }, ['job', 'receipt']],
  [{ rpname: 'Own', sections: 'rp,R1;' }, ['job']],
  [{ rpname: 'Own', sections: 'InventorySummary,Yes;' }, ['inventory']],
])('%j has the sections %j', (settings, names) => {
  expect(chosenSections(settings)).toEqual(names);
});

test('the office orders the sections by their names, or lays them out by their ids', () => {
  const ordered = (names: string) => layoutOf({ rpparams: `enforcesectionorder,Yes;sections,${names};` });
  expect(ordered('Logo,Job')).toEqual(['reportLogo', 'reportJob']);
  expect(ordered('CheckSummary,Nothing,Job').slice(3)).toEqual([
    'reportSubTitle',
    'reportCheckSummaryDiv',
    'reportJob',
    'reportJobFooter',
    'TavuReportFooter',
  ]);
  expect(layoutOf({ rebuild: 'reportJob,review-Survey-noHeader' })).toEqual([
    'reportJob',
    { id: 'review-SurveyDiv', listId: 'reportReviewreview-Survey', type: 'Survey', hasHeader: false },
  ]);
});

test('a paper has one way to write a date, also in the words of the office', async () => {
  await startDay();
  office({ DateDisplayFormat: 'MM/DD/YYYY' });
  await code.save({ ctype: 'Paragraph', ccode: 'TavuReportClosing', ccomments: 'Signed on <Date>' }, { bypass: true });
  const texts = [...(await readParagraphs('')).values()];
  expect(texts).toEqual([`Signed on ${dates.format(undefined, 'MM/DD/YY')}`]);
});
