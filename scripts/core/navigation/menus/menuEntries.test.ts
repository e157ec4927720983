import { beforeEach, describe, expect, it, test } from 'vitest';
import { fillCodes } from '#session/codes.fixture';
import { blankDiary, blankRemoval, current, setCurrentDefaults } from '#session/current';
import { blankRow, type DiaryEntryRow, type JobRow, type ReferenceRow } from '#session/rows';
import { dayState, type Task } from '../workflow/dayTasks';
import { isMenuEntryHidden } from './hiddenEntries';
import { getMenuEntries } from './menuEntries';

const setting = (ccode: string, cvalue: string) => blankRow<ReferenceRow>({ ctype: 'Setting', ccode, cvalue });
const entry = (ccode: string, more: Partial<ReferenceRow> = {}) =>
  blankRow<ReferenceRow>({ ctype: 'Menu', ccode, cdesc: ccode, cprogram: 'Jobs', ckeyaction: 'jobs.html', ...more });
const task = (rcmenutype: string, rcstatus: string, more: Partial<Task> = {}): Task => ({
  tableID: 1,
  rpidnumber: '',
  ddid: '',
  rcmenutype,
  rcstatus,
  ...more,
});

const job = (columns: Partial<JobRow>) => Object.assign(blankRemoval(), columns);
const diaryEntry = (columns: Partial<DiaryEntryRow>) => Object.assign(blankDiary(), columns);
const readTitles = (menu: string, mode: string) => getMenuEntries(menu, mode).map(({ title }) => title);

beforeEach(() => {
  setCurrentDefaults();
  dayState.value = { tasks: [], answers: [] };
});

describe('a menu entry', () => {
  const uplift = { removal: { rbrch: 'HAL', rtype: 'DOM' }, diary: { ddtype: 'UPL', ddkeyaction: 'Uplift' } };
  test.each<[string, Partial<ReferenceRow>, boolean]>([
    ['every job, if the office has set no limits', {}, true],
    ['jobs of its branch', { cbranches: 'WES,HAL' }, true],
    ['jobs of another branch', { cbranches: 'WES' }, false],
    ['jobs of a branch whose name only begins like the own one', { cbranches: 'HALL' }, false],
    ['its job type', { cdomtypes: 'DOM' }, true],
    ['another job type', { cdomtypes: 'ART' }, false],
    ['all job types except some', { cextypes: 'ART,DOM' }, false],
    ['its action, in upper or lower case', { cjobtypes: 'survey,uplift' }, true],
    ['another action', { cjobtypes: 'SURVEY' }, false],
    ['all actions except this one', { cjobtypes: 'HIDE,UPLIFT' }, false],
    ['all actions except another one', { cjobtypes: 'HIDE,SURVEY' }, true],
    ['all actions except those after "HIDE"', { cjobtypes: 'ALL,HIDE,UPLIFT' }, false],
    ['no action', { cjobtypes: 'HIDE,ALL' }, false],
    ['no job, because it is a heading', { cdefault: 'heading' }, false],
  ])('is a task of the day for %s (%j): %s', (_, columns, isShown) => {
    expect(isMenuEntryHidden({ menu: entry('E', columns), menuMode: 'Daily', ...uplift })).toBe(!isShown);
  });

  it('is a task for the branch of the user if there is no job, and for all actions if there is no diary entry', () => {
    current.user = { ...current.user, cbranch: 'WES' };
    const isShown = (columns: Partial<ReferenceRow>) =>
      !isMenuEntryHidden({ menu: entry('E', columns), menuMode: 'Daily' });
    expect(isShown({ cbranches: 'WES', cjobtypes: 'SURVEY' })).toBe(true);
    expect(isShown({ cbranches: 'HAL' })).toBe(false);
    expect(isShown({ cdomtypes: 'DOM' })).toBe(false);
  });

  it('that opens a questionnaire is hidden in the plain job menu, unless its address has "show=true"', () => {
    const isReviewHidden = (ckeyaction: string) =>
      isMenuEntryHidden({ menu: entry('E', { ckeyaction }), menuMode: 'Jobs' });
    expect([isReviewHidden('Review.html?isJob=true'), isReviewHidden('review.html?show=true')]).toEqual([true, false]);
  });
});

test('a menu has its own active entries for the current job, sorted by number and then by name', () => {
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
  expect(readTitles('Jobs', 'Jobs')).toEqual(['First', 'Also nine', 'Nine', 'Ten', 'Head', '']);
  fillCodes([...codes, setting('Mode', 'Beta')]);
  expect(readTitles('Jobs', 'Daily')).toEqual(['1. First', '2. New', '3. Also nine', '4. Nine', '5. Ten', '']);
});

describe('the state of a task', () => {
  /** "S" is a started task, "Y" a finished one, and `undefined` an entry without a task. */
  const readStates = (...statuses: (string | undefined)[]) => {
    const codes = statuses.map((_, index) => entry(`T${index}`, { cprogram: 'Daily', csort: String(index) }));
    fillCodes([...codes, setting('WorkflowOrderEnforced', 'Yes')]);
    const tasks = statuses.flatMap((status, index) => (status === undefined ? [] : [task(`T${index}`, status)]));
    dayState.value = { tasks, answers: [] };
    return getMenuEntries('Daily', '').map(({ state }) => state || 'open');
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
    // An entry without a task of today can't be finished, so it doesn't lock the tasks after it.
    [
      ['Y', undefined, ''],
      ['Finished', 'open', 'open'],
    ],
    [
      ['S', undefined, ''],
      ['Started', 'Locked', 'Locked'],
    ],
  ])('is "Locked" behind an unfinished one, if the office enforces the order: %j shows %j', (statuses, expected) =>
    expect(readStates(...statuses)).toEqual(expected),
  );

  it('is the one for the current job and diary entry, because other jobs have the same tasks', () => {
    fillCodes([entry('Load'), entry('Sign')]);
    const ofEntry = (rpidnumber: string, ddid: string) => ({ rpidnumber, ddid });
    dayState.value = {
      tasks: [
        task('Load', 'Y', ofEntry('R1', '1')),
        task('Load', 'S', ofEntry('R2', '2')),
        task('Load', '', ofEntry('R1', '3')),
      ],
      answers: [],
    };
    const stateFor = (rnumber: string, ddid: string) => {
      current.removal = job({ rnumber });
      current.diary = diaryEntry({ ddid });
      return getMenuEntries('Jobs', 'Daily')[0]?.state;
    };
    expect([stateFor('R1', '1'), stateFor('R2', '2'), stateFor('R1', '3'), stateFor('R3', '4')]).toEqual([
      'Finished',
      'Started',
      '',
      '',
    ]);
  });

  test.each([
    ['the customer has not begun', [], ['', '', '']],
    ['the second was not opened', [['A', 'Yes']], ['Finished', '', '']],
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
  ])("of the customer's three questionnaires, if %s", (_, answers, expected) => {
    fillCodes([
      ...['A', 'B', 'C'].map((type, index) =>
        entry(`Client${index}`, { cprogram: 'Client', cvalue: `Client${type}`, csort: String(index) }),
      ),
      blankRow<ReferenceRow>({ ctype: 'Rating', ccode: 'Content', cdefault: 'ClientB' }),
    ]);
    const answerRows = answers.map(([type = '', raanswer = '', raparent = '']) => ({
      tableID: 1,
      ratype: `Client${type}`,
      raanswer,
      raparent,
    }));
    dayState.value = { tasks: [], answers: answerRows };
    expect(getMenuEntries('Client', 'Client').map(({ state }) => state)).toEqual(expected);
  });
});
