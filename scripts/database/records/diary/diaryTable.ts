import type { DateInput } from '#values/time/dates';
import { dateRange, rangeSetters } from '../base/dateRange';
import { type Condition, toUpperAscii } from '../base/filter';
import { createRecordModule } from '../base/record';

/**
 * Finds the entries of several diaries, given as "O,W". An entry lists the letters of its diaries without commas, such
 * as "XOW".
 */
const createDiaryCondition = (diaryLetters: string): Condition<'Diary'> =>
  diaryLetters.split(',').map((letter) => [{ name: 'dddiary', op: 'co', val: letter }]);

/** Reads and saves diary entries. `filter` has the keys by which they can be found, and their columns. */
const baseModule = createRecordModule('Diary', {
  label: 'Diary',
  key: 'ddid',
  filter: {
    type: 'ddtype',
    typeNot: (types) => ({ name: 'upper(ddtype)', op: 'nin', val: toUpperAscii(types) }),
    desc: 'dddesc',
    completed: ['sw', 'ddcompleted'],
    completedNot: ['neq', 'ddcompleted'],
    isAppt: 'ddisappt',
    isTask: 'ddistask',
    assigned: (users) => ({ name: 'upper(ddassigned)', op: 'in', val: toUpperAscii(users) }),
    diary: createDiaryCondition,
    notnulldate: (date) => ({ name: 'dddateiso', op: 'neq', val: date === 'true' ? '' : date }),
  },
  sort: { order: ['dddateiso desc', 'ddtime'] },
});

/**
 * Returns a filter for diary entries in a range of dates. The range has a name, such as "today", or goes from `start`
 * to `end`.
 */
function wrapper(start?: DateInput, end?: DateInput) {
  return {
    ...baseModule.wrapper({ dateField: 'dddateiso' }),
    ...(start && dateRange(start, end)),
    ...rangeSetters,
  };
}

export type DiaryFilter = ReturnType<typeof baseModule.wrapper>;
export const diaryTable = { ...baseModule, wrapper };
