import type { DateInput } from '#values/time/dates';
import { dateRange, rangeSetters } from '../base/dateRange';
import { type Condition, toUpperAscii } from '../base/filter';
import { createRecordModule } from '../base/record';

/** An entry stands in several diaries, named by letters run together. */
const inDiaries = (letters: string): Condition<'Diary'> =>
  letters.split(',').map((letter) => [{ name: 'dddiary', op: 'co', val: letter }]);

const frame = createRecordModule('Diary', {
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
    diary: inDiaries,
    notnulldate: (date) => ({ name: 'dddateiso', op: 'neq', val: date === 'true' ? '' : date }),
  },
  sort: { order: ['dddateiso desc', 'ddtime'] },
});

/** Asks for diary entries: of a named range ("today", "next week" …), or from one day to another. */
function wrapper(start?: DateInput, end?: DateInput) {
  return {
    ...frame.wrapper({ dateField: 'dddateiso' }),
    ...(start && dateRange(start, end)),
    ...rangeSetters,
  };
}

export type DiaryFilter = ReturnType<typeof frame.wrapper>;
export const diaryTable = { ...frame, wrapper };
