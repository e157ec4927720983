import type { DateInput } from '#values/time/dates';
import { dateRange, rangeSetters } from '../base/dateRange';
import { type Condition, toUpperAscii } from '../base/filter';
import { createRecordModule } from '../base/record';

/** Finds the entries of any of these diaries, such as "O,W". An entry lists its diaries without commas: "XOW". */
const createDiaryCondition = (diaryLetters: string): Condition<'Diary'> =>
  diaryLetters.split(',').map((letter) => [{ name: 'dddiary', op: 'co', val: letter }]);

const diaryRecords = createRecordModule('Diary', {
  label: 'Diary',
  key: 'ddid',
  filter: {
    type: 'ddtype',
    typeNot: (types) => ({ name: 'upper(ddtype)', op: 'nin', val: toUpperAscii(types) }),
    desc: 'dddesc',
    completed: ['sw', 'ddcompleted'], // starts with the value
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

/** `start` is the first day or the name of a range, such as "today". */
function wrapper(start?: DateInput, end?: DateInput) {
  return {
    ...diaryRecords.wrapper({ dateField: 'dddateiso' }),
    ...(start && dateRange(start, end)),
    ...rangeSetters,
  };
}

export type DiaryFilter = ReturnType<typeof diaryRecords.wrapper>;
export const diaryTable = { ...diaryRecords, wrapper };
