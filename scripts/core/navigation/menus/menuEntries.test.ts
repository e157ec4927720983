import { beforeEach, describe, expect, it, test } from 'vitest';
import { fillCodes } from '#session/codes.fixture';
import { blankDiary, blankRemoval, current, setCurrentDefaults } from '#session/current';
import { blankRow, type CodeRow, type DiaryRow, type RemovalRow } from '#session/rows';
import { dayState, type Task } from '../workflow/dayTasks';
import { isEntryHidden } from './hiddenEntries';
import { menuEntries } from './menuEntries';

const setting = (ccode: string, cvalue: string) => blankRow<CodeRow>({ ctype: 'Setting', ccode, cvalue });
const entry = (ccode: string, more: Partial<CodeRow> = {}) =>
  blankRow<CodeRow>({ ctype: 'Menu', ccode, cdesc: ccode, cprogram: 'Jobs', ckeyaction: 'jobs.html', ...more });
const task = (rcmenutype: string, rcstatus: string, more: Partial<Task> = {}): Task => ({
  tableID: 1,
  rpidnumber: '',
  ddid: '',
  rcmenutype,
  rcstatus,
  ...more,
});

const job = (columns: Partial<RemovalRow>) => Object.assign(blankRemoval(), columns);
const visit = (columns: Partial<DiaryRow>) => Object.assign(blankDiary(), columns);
const titles = (type: string, mode: string) => menuEntries(type, mode).map(({ title }) => title);

beforeEach(() => {
  setCurrentDefaults();
  dayState.value = { tasks: [], answers: [] };
});

describe('who sees an entry in the working day', () => {
  const uplift = { removal: { rbrch: 'HAL', rtype: 'DOM' }, diary: { ddtype: 'UPL', ddkeyaction: 'Uplift' } };
  test.each<[string, Partial<CodeRow>, boolean]>([
    ['everybody', {}, true],
    ['the branch', { cbranches: 'WES,HAL' }, true],
    ['another branch', { cbranches: 'WES' }, false],
    ['a branch whose name only begins so', { cbranches: 'HALL' }, false],
    ['the job type', { cdomtypes: 'DOM' }, true],
    ['another job type', { cdomtypes: 'ART' }, false],
    ['all types but this one', { cextypes: 'ART,DOM' }, false],
    ['the action, whatever its case', { cjobtypes: 'survey,uplift' }, true],
    ['another action', { cjobtypes: 'SURVEY' }, false],
    ['all actions but this one', { cjobtypes: 'HIDE,UPLIFT' }, false],
    ['all actions but another one', { cjobtypes: 'HIDE,SURVEY' }, true],
    ['every action but those behind "HIDE"', { cjobtypes: 'ALL,HIDE,UPLIFT' }, false],
    ['no action at all', { cjobtypes: 'HIDE,ALL' }, false],
    ['nobody: a heading', { cdefault: 'heading' }, false],
  ])('%s', (_, columns, isShown) => {
    expect(isEntryHidden({ menu: entry('E', columns), menuMode: 'Daily', ...uplift })).toBe(!isShown);
  });

  it('judges by the user where there is no job, and not by an action where there is no entry', () => {
    current.user = { ...current.user, cbranch: 'WES' };
    const isShown = (columns: Partial<CodeRow>) => !isEntryHidden({ menu: entry('E', columns), menuMode: 'Daily' });
    expect(isShown({ cbranches: 'WES', cjobtypes: 'SURVEY' })).toBe(true);
    expect(isShown({ cbranches: 'HAL' })).toBe(false);
    expect(isShown({ cdomtypes: 'DOM' })).toBe(false);
  });

  it('keeps questionnaires out of the plain job menu unless they ask to be shown', () => {
    const review = (ckeyaction: string) => isEntryHidden({ menu: entry('E', { ckeyaction }), menuMode: 'Jobs' });
    expect([review('Review.html?isJob=true'), review('review.html?show=true')]).toEqual([true, false]);
  });
});

test('a menu holds its own entries in use, by number, then by name', () => {
  current.removal = job({ rnumber: 'R1', rtype: 'DOM' });
  const codes = [
    entry('Ten', { csort: '10' }),
    entry('Nine', { csort: '9' }),
    entry('First'),
    entry('Also nine', { csort: '9' }),
    entry('Old', { cvalue: 'Inactive' }),
    entry('New', { cex: 'Beta' }),
    entry('Art', { cdomtypes: 'ART' }),
    entry('Elsewhere', { cprogram: 'Daily' }),
    entry('Head', { cdefault: 'Heading', csort: '11' }),
    entry('Line', { cdesc: 'Spacer', csort: '12' }),
  ];
  fillCodes(codes);
  expect(titles('Jobs', 'Jobs')).toEqual(['First', 'Also nine', 'Nine', 'Ten', 'Head', '']);
  fillCodes([...codes, setting('Mode', 'Beta')]);
  expect(titles('Jobs', 'Daily')).toEqual(['1. First', '2. New', '3. Also nine', '4. Nine', '5. Ten', '']);
});

describe('the state of tasks', () => {
  const states = (...statuses: (string | undefined)[]) => {
    const codes = statuses.map((_, place) => entry(`T${place}`, { cprogram: 'Daily', csort: String(place) }));
    fillCodes([...codes, setting('WorkflowOrderEnforced', 'Yes')]);
    const tasks = statuses.flatMap((status, place) => (status === undefined ? [] : [task(`T${place}`, status)]));
    dayState.value = { tasks, answers: [] };
    return menuEntries('Daily', '').map(({ state }) => state || 'open');
  };

  test.each([
    [
      ['Y', '', ''],
      ['Finished', 'open', 'Locked'],
    ],
    [
      ['S', '', ''],
      ['Started', 'Locked', 'Locked'],
    ],
    [
      ['', '', 'Y', ''],
      ['open', 'Locked', 'Finished', 'open'],
    ],
    [
      ['', 'S', ''],
      ['open', 'Started', 'Locked'],
    ],
    // Without a task of today an entry can't be finished, so the day doesn't end there.
    [
      ['Y', undefined, ''],
      ['Finished', 'open', 'open'],
    ],
    [
      ['S', undefined, ''],
      ['Started', 'Locked', 'Locked'],
    ],
  ])('in their order, %j reads %j', (statuses, words) => expect(states(...statuses)).toEqual(words));

  it('is that of the current job and of the visit there', () => {
    fillCodes([entry('Load'), entry('Sign')]);
    const of = (rpidnumber: string, ddid: string) => ({ rpidnumber, ddid });
    dayState.value = {
      tasks: [task('Load', 'Y', of('R1', '1')), task('Load', 'S', of('R2', '2')), task('Load', '', of('R1', '3'))],
      answers: [],
    };
    const stateAt = (rnumber: string, ddid: string) => {
      current.removal = job({ rnumber });
      current.diary = visit({ ddid });
      return menuEntries('Jobs', 'Daily')[0]?.state;
    };
    expect([stateAt('R1', '1'), stateAt('R2', '2'), stateAt('R1', '3'), stateAt('R3', '4')]).toEqual([
      'Finished',
      'Started',
      '',
      '',
    ]);
  });

  test.each([
    ['nothing was asked yet', [], ['', '', '']],
    ['the second was never opened', [['A', 'Yes']], ['Finished', '', '']],
    [
      'the second lacks an answer',
      [
        ['A', 'Yes'],
        ['B', ''],
        ['C', ''],
      ],
      ['Finished', 'Started', ''],
    ],
    [
      'only a signature is missing',
      [
        ['A', 'Yes'],
        ['B', '', 'Signature'],
      ],
      ['Finished', 'Finished', 'Finished'],
    ],
  ])("of the customer's questionnaires: %s", (_, answers, words) => {
    fillCodes([
      ...['A', 'B', 'C'].map((type, place) =>
        entry(`Client${place}`, { cprogram: 'Client', cvalue: `Client${type}`, csort: String(place) }),
      ),
      blankRow<CodeRow>({ ctype: 'Rating', ccode: 'Content', cdefault: 'ClientB' }),
    ]);
    const rows = answers.map(([type = '', raanswer = '', raparent = '']) => ({
      tableID: 1,
      ratype: `Client${type}`,
      raanswer,
      raparent,
    }));
    dayState.value = { tasks: [], answers: rows };
    expect(menuEntries('Client', 'Client').map(({ state }) => state)).toEqual(words);
  });
});
