import type { DateInput } from '#values/time/dates';
import { dateRange, rangeSetters } from '../base/dateRange';
import { type Condition, toUpperAscii } from '../base/filter';
import { createRecordModule } from '../base/record';

/**
 * Returns the condition for the entries of several diaries, such as "O,W" for operations and warehouse. An entry lists
 * the letters of its diaries without commas, such as "XOW". The operator "co" means "contains".
 */
const createDiaryCondition = (diaryLetters: string): Condition<'Diary'> =>
  diaryLetters.split(',').map((letter) => [{ name: 'dddiary', op: 'co', val: letter }]);

/**
 * Reads and saves diary entries: appointments, tasks, payments and so on.
 *
 * `filter` maps the keys by which callers can search to columns. For example, `get({ type: 'Payment' })` finds the
 * entries with "Payment" in the column `ddtype`. Some keys also have an operator: "sw" for "starts with", "neq" for "is
 * not", "in" for one of several values, and "nin" for none of them.
 */
const diaryRecords = createRecordModule('Diary', {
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
    // With "true", finds the entries that have a date.
    notnulldate: (date) => ({ name: 'dddateiso', op: 'neq', val: date === 'true' ? '' : date }),
  },
  sort: { order: ['dddateiso desc', 'ddtime'] },
});

/**
 * Returns a filter for the diary entries in a range of dates. `start` is the name of a range, such as "today", or the
 * first day.
 */
function wrapper(start?: DateInput, end?: DateInput) {
  return {
    ...diaryRecords.wrapper({ dateField: 'dddateiso' }),
    ...(start && dateRange(start, end)),
    ...rangeSetters,
  };
}

export type DiaryFilter = ReturnType<typeof diaryRecords.wrapper>;
export const diaryTable = { ...diaryRecords, wrapper };
