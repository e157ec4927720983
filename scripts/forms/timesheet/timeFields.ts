import type { ColumnOf, DynamicModalField, Form } from '#core/toolkit/editor/field';
import { message } from '#core/view/dialogs/message';
import type { Diary, Remcost } from '#database/rows';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import { minutesSinceMidnight } from '#values/time/clock';
import { hours, toWholeMinutes } from '#values/time/hours';
import { isFinishBeforeStart, isNightShift, recalculateTimes, type TimeField, type Times } from './times';

export type TimeColumns<R> = Record<TimeField, ColumnOf<R>>;

export const lineTimeColumns = { start: 'rcstart', breaks: 'rcbreaks', finish: 'rcfinish', actual: 'rcact' } as const;
export const entryTimeColumns = {
  start: 'ddtime',
  breaks: 'ddbreak',
  finish: 'ddfinish',
  actual: 'ddhoursact',
} as const;
export const timeFields = Object.keys(lineTimeColumns) as TimeField[];

const dayOf = (row: object): string | undefined => {
  const { rcdateiso, dddateiso } = row as Partial<Remcost & Diary>;
  return rcdateiso ?? dddateiso;
};

/**
 * What follows from these new times, reckoned from those that stand beside them in the stored row. Nothing follows while
 * nobody has said when the work ended.
 */
function following<R>(columns: TimeColumns<R>, stored: R, entered: Partial<R>, lead: TimeField, night?: boolean) {
  const read = (row: R) => {
    const text = (field: TimeField) => String(row[columns[field]] ?? '');
    const [breaks, actual] = [toWholeMinutes(text('breaks')), toWholeMinutes(text('actual'))];
    return { start: text('start'), finish: text('finish'), breaks, actual, day: dayOf(row as object) };
  };
  const times = read({ ...stored, ...entered });
  if (!times.finish) return {};
  const next = recalculateTimes({ ...times, overnight: night ?? (isNightShift(read(stored)) || undefined) }, lead);
  const moved = timeFields.filter((field) => next[field] !== times[field]);
  const cell = (value: string | number) => (typeof value === 'number' ? String(value / 60) : value);
  return Object.fromEntries(moved.map((field) => [columns[field], cell(next[field])])) as Partial<R>;
}

const cellsOf = <R>(row: Partial<R>, columns: readonly ColumnOf<R>[]) =>
  Object.fromEntries(columns.map((column) => [column, row[column]])) as Partial<R>;

const isReadable = (time: string): boolean => !time || minutesSinceMidnight(time) !== undefined;

/**
 * The four fields that follow one another, and the step that puts them right when the form opens. Who was added to the crew by
 * hand has no start yet: with his finish, he gets the `usual` one.
 */
export function createTimeFields<R>(columns: TimeColumns<R>, usual = '') {
  let overnight: boolean | undefined;
  let lead: TimeField = 'finish';
  const minutes = (form: Form<R>, field: TimeField) => Number(hours.hoursToMinutes(form.number(columns[field])));
  const read = (form: Form<R>): Times => ({
    start: form.get(columns.start),
    finish: form.get(columns.finish),
    breaks: minutes(form, 'breaks'),
    actual: minutes(form, 'actual'),
    overnight,
    day: dayOf(form.item as object),
  });
  const editValues = async (form: Form<R>, changed: TimeField) => {
    // A slip of the finger is no time to reckon with; Save names it.
    if (!isReadable(form.get(columns.start)) || !isReadable(form.get(columns.finish))) return;
    if (changed === 'finish' && form.get(columns.finish) && !form.get(columns.start)) form.set(columns.start, usual);
    if (changed === 'finish' && isFinishBeforeStart(read(form))) {
      overnight ??= await message.askYesNo('Do you wish for this action to continue overnight, into the next day?', {
        title: 'Continue Overnight?',
      });
    }
    const times = recalculateTimes(read(form), changed);
    overnight = times.overnight;
    for (const field of timeFields) {
      const value = times[field];
      form.set(columns[field], typeof value === 'number' ? hours.minutesToHours(value) : value);
    }
  };
  /** A finish alone would count as no work at all. */
  const hasStart = (row: Partial<R>) => ({
    result: !row[columns.finish] || !!row[columns.start],
    msg: translate('%1 is required', translate('Start')),
  });
  const step = ((Number(getSetting('TimesheetInterval').value) || 15) / 100).toFixed(2);
  const field = (text: string, name: TimeField): DynamicModalField<R> => ({
    text,
    value: columns[name],
    onChange(form) {
      lead = name;
      return editValues(form, name);
    },
    ...(name === 'start' && { validate: { func: hasStart } }),
    ...(name === 'start' || name === 'finish'
      ? { type: 'time' }
      : { type: 'hour', convert: 'hours', disabled: true, step }),
  });
  return {
    fields: [field('Start', 'start'), field('Break', 'breaks'), field('Finish', 'finish'), field('Actual', 'actual')],
    async opened(form: Form<R>) {
      const stored = read(form);
      // What nobody has entered must not be saved as worked time.
      if (!stored.start || !stored.finish) return;
      overnight = isNightShift(stored) || undefined;
      // Hours that somebody has entered stand, whatever lies between the two.
      if (stored.actual || (isFinishBeforeStart(stored) && !overnight)) return;
      await editValues(form, 'finish');
    },
    /**
     * Of times that were corrected elsewhere while the form was open, those stand that were left alone here. Who enters the
     * first finish says his break with it: one that a colleague fills in must not shorten the hours.
     */
    mergeStoredTimes(row: Partial<R>, item: Partial<R>, changed: ColumnOf<R>[], stored = item as R): Partial<R> {
      const own = Object.values(columns).filter((column) => changed.includes(column));
      if (!own.length) return row;
      const isFirst = own.includes(columns.finish) && !item[columns.finish];
      const said = isFirst
        ? { ...row, [columns.breaks]: row[columns.breaks] || '0', _enteredColumns: [columns.breaks] }
        : row;
      if (Object.values(columns).every((column) => stored[column] === item[column])) return said;
      const ownCells = isFirst ? [...own, columns.breaks] : own;
      return { ...said, ...following(columns, stored, cellsOf(said, ownCells), lead, overnight) };
    },
  };
}
