import type { ColumnOf, DynamicModalField, Form } from '#core/toolkit/editor/field';
import { message } from '#core/view/dialogs/message';
import type { DiaryEntry, JobLine } from '#database/rows';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import { minutesSinceMidnight } from '#values/time/clock';
import { hours, toWholeMinutes } from '#values/time/hours';
import { isFinishBeforeStart, isNightShift, recalculateTimes, type TimeField, type Times } from './times';

export type TimeColumns<R> = Record<TimeField, ColumnOf<R>>;

export const lineTimeColumns = { start: 'rcstart', breaks: 'rcbreaks', finish: 'rcfinish', actual: 'rcact' } as const;

export const diaryEntryTimeColumns = {
  start: 'ddtime',
  breaks: 'ddbreak',
  finish: 'ddfinish',
  actual: 'ddhoursact',
} as const;

export const timeFields = Object.keys(lineTimeColumns) as TimeField[];

const dayOf = (row: object): string | undefined => {
  const { rcdateiso: dayOfLine, dddateiso: dayOfEntry } = row as Partial<JobLine & DiaryEntry>;
  return dayOfLine ?? dayOfEntry;
};

/**
 * For example, a new finish changes the worked hours. The calculation starts from the stored row, because a colleague
 * may have changed the row while the form was open.
 */
function calculateDependentTimes<R>(
  columns: TimeColumns<R>,
  stored: R,
  entered: Partial<R>,
  changedField: TimeField,
  isOvernight?: boolean,
) {
  const readTimes = (row: R) => {
    const textOf = (field: TimeField) => String(row[columns[field]] ?? '');
    return {
      start: textOf('start'),
      finish: textOf('finish'),
      breaks: toWholeMinutes(textOf('breaks')),
      actual: toWholeMinutes(textOf('actual')),
      day: dayOf(row as object),
    };
  };
  const times = readTimes({ ...stored, ...entered });
  if (!times.finish) return {};
  const overnight = isOvernight ?? (isNightShift(readTimes(stored)) || undefined);
  const newTimes = recalculateTimes({ ...times, overnight }, changedField);
  const changedFields = timeFields.filter((field) => newTimes[field] !== times[field]);
  // Durations are stored as decimal hours.
  const toStoredValue = (value: string | number) => (typeof value === 'number' ? String(value / 60) : value);
  return Object.fromEntries(
    changedFields.map((field) => [columns[field], toStoredValue(newTimes[field])]),
  ) as Partial<R>;
}

const pickColumns = <R>(row: Partial<R>, columns: readonly ColumnOf<R>[]) =>
  Object.fromEntries(columns.map((column) => [column, row[column]])) as Partial<R>;

const isEmptyOrTime = (text: string): boolean => !text || minutesSinceMidnight(text) !== undefined;

/**
 * When the user changes one of the fields, the others are recalculated. Pass `onOpen` and `mergeStoredTimes` to the
 * form, too.
 *
 * `defaultStart` is filled in with the first finish if there is no start. This concerns people who were added to the
 * crew later: normally they have begun with the others.
 */
export function createTimeFields<R>(columns: TimeColumns<R>, defaultStart = '') {
  let overnight: boolean | undefined;
  let lastChangedField: TimeField = 'finish';
  const minutesIn = (form: Form<R>, field: TimeField) => Number(hours.hoursToMinutes(form.number(columns[field])));
  const readForm = (form: Form<R>): Times => ({
    start: form.get(columns.start),
    finish: form.get(columns.finish),
    breaks: minutesIn(form, 'breaks'),
    actual: minutesIn(form, 'actual'),
    overnight,
    day: dayOf(form.item as object),
  });
  const editValues = async (form: Form<R>, changedField: TimeField) => {
    // Don't calculate with a time such as "8:7". The user reads about the mistake when they save.
    if (!isEmptyOrTime(form.get(columns.start)) || !isEmptyOrTime(form.get(columns.finish))) return;
    if (changedField === 'finish' && form.get(columns.finish) && !form.get(columns.start))
      form.set(columns.start, defaultStart);
    if (changedField === 'finish' && isFinishBeforeStart(readForm(form))) {
      overnight ??= await message.askYesNo('Do you wish for this action to continue overnight, into the next day?', {
        title: 'Continue Overnight?',
      });
    }
    const times = recalculateTimes(readForm(form), changedField);
    overnight = times.overnight;
    for (const field of timeFields) {
      const value = times[field];
      form.set(columns[field], typeof value === 'number' ? hours.minutesToHours(value) : value);
    }
  };
  /** A finish alone would mean that nobody has worked. */
  const validateStart = (row: Partial<R>) => ({
    result: !row[columns.finish] || !!row[columns.start],
    msg: translate('%1 is required', translate('Start')),
  });
  // Durations are shown as hours with the minutes behind the point, so a step of 15 minutes is "0.15".
  const step = ((Number(getSetting('TimesheetInterval').value) || 15) / 100).toFixed(2);
  const createField = (text: string, field: TimeField): DynamicModalField<R> => ({
    text,
    value: columns[field],
    onChange(form) {
      lastChangedField = field;
      return editValues(form, field);
    },
    ...(field === 'start' && { validate: { func: validateStart } }),
    ...(field === 'start' || field === 'finish'
      ? { type: 'time' }
      : { type: 'hour', convert: 'hours', disabled: true, step }),
  });
  return {
    fields: [
      createField('Start', 'start'),
      createField('Break', 'breaks'),
      createField('Finish', 'finish'),
      createField('Actual', 'actual'),
    ],

    async onOpen(form: Form<R>) {
      const storedTimes = readForm(form);
      if (!storedTimes.start || !storedTimes.finish) return;
      overnight = isNightShift(storedTimes) || undefined;
      // Worked time that somebody has entered stays, even if it doesn't match the start and the finish.
      if (storedTimes.actual || (isFinishBeforeStart(storedTimes) && !overnight)) return;
      await editValues(form, 'finish');
    },

    /**
     * If a colleague has changed times while the form was open, their values are kept for the fields that the user
     * hasn't changed, and the hours are recalculated.
     *
     * With the first finish, the break of the form is saved as entered, even if it is empty. Otherwise a break that a
     * colleague fills in at the same time would shorten the hours.
     */
    mergeStoredTimes(
      row: Partial<R>,
      openedItem: Partial<R>,
      changedColumns: ColumnOf<R>[],
      stored = openedItem as R,
    ): Partial<R> {
      const timeColumns = Object.values(columns);
      const changedTimes = timeColumns.filter((column) => changedColumns.includes(column));
      if (!changedTimes.length) return row;
      const isFirstFinish = changedTimes.includes(columns.finish) && !openedItem[columns.finish];
      const enteredRow = isFirstFinish
        ? { ...row, [columns.breaks]: row[columns.breaks] || '0', _enteredColumns: [columns.breaks] }
        : row;
      if (timeColumns.every((column) => stored[column] === openedItem[column])) return enteredRow;
      const enteredTimes = pickColumns(enteredRow, isFirstFinish ? [...changedTimes, columns.breaks] : changedTimes);
      return {
        ...enteredRow,
        ...calculateDependentTimes(columns, stored, enteredTimes, lastChangedField, overnight),
      };
    },
  };
}
