import type { ColumnOf, DynamicModalField, Form } from '#core/toolkit/editor/field';
import { message } from '#core/view/layers/message';
import { getSetting } from '#session/codes';
import { minutesOf } from '#values/time/clock';
import { hours } from '#values/time/hours';
import { endsBeforeStart, recompute, type TimeField, type Times } from './times';

type Columns<R> = Record<TimeField, ColumnOf<R>>;

export const ofLine = { start: 'rcstart', breaks: 'rcbreaks', finish: 'rcfinish', actual: 'rcact' } as const;
export const ofAction = { start: 'ddtime', breaks: 'ddbreak', finish: 'ddfinish', actual: 'ddhoursact' } as const;
export const timeFields = Object.keys(ofLine) as TimeField[];

const isReadable = (time: string): boolean => !time || minutesOf(time) !== undefined;

/** The four fields that follow one another, and the step that puts them right when the form opens. */
export function timesOf<R>(columns: Columns<R>) {
  let overnight: boolean | undefined;
  const minutes = (form: Form<R>, field: TimeField) => Number(hours.hoursToMinutes(form.number(columns[field])));
  const read = (form: Form<R>): Times => ({
    start: form.get(columns.start),
    finish: form.get(columns.finish),
    breaks: minutes(form, 'breaks'),
    actual: minutes(form, 'actual'),
    overnight,
  });
  const editValues = async (form: Form<R>, changed: TimeField) => {
    // A slip of the finger is no time to reckon with; Save names it.
    if (!isReadable(form.get(columns.start)) || !isReadable(form.get(columns.finish))) return;
    if (changed === 'finish' && endsBeforeStart(read(form))) {
      overnight ??= await message.agrees('Do you wish for this action to continue overnight, into the next day?', {
        title: 'Continue Overnight?',
      });
    }
    const times = recompute(read(form), changed);
    overnight = times.overnight;
    for (const field of timeFields) {
      const value = times[field];
      form.set(columns[field], typeof value === 'number' ? hours.minutesToHours(value) : value);
    }
  };
  const step = ((Number(getSetting('TimesheetInterval').value) || 15) / 100).toFixed(2);
  const field = (text: string, name: TimeField): DynamicModalField<R> => ({
    text,
    value: columns[name],
    onChange: (form) => editValues(form, name),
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
      // "00:00" is what an unknown finish was stored as: only hours beside it make it a night's work.
      if (endsBeforeStart(stored)) overnight = stored.finish !== '00:00' || stored.actual > 0 || undefined;
      // A stored finish stands, also where no hours have been worked out for it yet.
      const hasSpan = stored.finish !== stored.start;
      if (endsBeforeStart(stored) && (!overnight || stored.actual)) return;
      await editValues(form, hasSpan ? 'finish' : 'breaks');
    },
  };
}
