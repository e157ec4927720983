import { commitTyping } from '#core/view/controls/typing';
import { openedModals } from '#core/view/dialogs/openedModals';
import { barcode } from '../barcode/barcode';
import { calc } from '../keypad/calc';
import { openFieldLookup } from './fieldLookup';
import type { FormEntry, OpenForm } from './openForm';
import { type Direction, stepValue } from './steps';

/** For each form, how many windows had been opened when its last question was asked. */
const asking = new WeakMap<OpenForm, number>();

/**
 * One question at a time: on a slow device a second tap lands before the first one's window has opened. Who has answered
 * goes on to the next field, though his answer may still be worked on.
 */
async function fill(form: OpenForm, entry: FormEntry, ask: () => unknown, how: 'enter' | 'choose' = 'enter') {
  const turn = openedModals.count;
  if (asking.get(form) === turn) return;
  asking.set(form, turn);
  commitTyping();
  const answered = Promise.resolve().then(ask);
  const filled = answered
    .finally(() => asking.get(form) === turn && asking.delete(form))
    .then((text) => (typeof text === 'string' ? form[how](entry, text) : undefined));
  await form.trackWork(filled);
}

/** What the buttons of a field do. */
export const fieldActions = {
  pick(form: OpenForm, entry: FormEntry): Promise<void> {
    const { field, column } = entry;
    const ask = () =>
      field.click ? field.click(form, column) : field.lookup && openFieldLookup(field.lookup, entry, form);
    const isChoice = field.click ? field.type !== 'area' : field.lookup?.func;
    return fill(form, entry, ask, isChoice ? 'choose' : 'enter');
  },

  scan: (form: OpenForm, entry: FormEntry): Promise<void> => fill(form, entry, barcode.manualScan),

  openKeypad: (form: OpenForm, entry: FormEntry): Promise<void> =>
    fill(form, entry, async () => {
      const text = await calc.openCalc({ init: entry.text, title: entry.field.text });
      return text === '' ? '0' : text;
    }),

  stepField(form: OpenForm, entry: FormEntry, direction: Direction): Promise<unknown> {
    if (entry.field.click && direction > 0) return fieldActions.pick(form, entry);
    return form.enter(entry, stepValue(entry.field, entry.text, direction, entry.isSet));
  },
};
