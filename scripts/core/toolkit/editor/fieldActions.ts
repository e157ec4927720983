import { commitTyping } from '#core/view/controls/typing';
import { openedModals } from '#core/view/dialogs/openedModals';
import { barcode } from '../barcode/barcode';
import { calc } from '../keypad/calc';
import { openFieldLookup } from './fieldLookup';
import type { FormEntry, OpenForm } from './openForm';
import { type Direction, stepValue } from './steps';

/** For each form with an open dialog, such as a lookup: how many dialogs had been opened before it. */
const openedModalsBefore = new WeakMap<OpenForm, number>();

/**
 * Opens a dialog for a field, and puts the answer into the field. On a slow device, the user may tap again before the
 * dialog appears. Then no dialog has been opened since the first tap, and the second tap is ignored. Once the dialog
 * has been opened and closed, the user can go on with the next field, even if the app is still working on the answer.
 */
async function fillFromDialog(
  form: OpenForm,
  entry: FormEntry,
  openDialog: () => unknown,
  method: 'enter' | 'choose' = 'enter',
) {
  const openedCount = openedModals.count;
  if (openedModalsBefore.get(form) === openedCount) return;
  openedModalsBefore.set(form, openedCount);
  commitTyping();
  const answered = Promise.resolve().then(openDialog);
  const filled = answered
    .finally(() => openedModalsBefore.get(form) === openedCount && openedModalsBefore.delete(form))
    .then((text) => (typeof text === 'string' ? form[method](entry, text) : undefined));
  await form.trackWork(filled);
}

/** What the buttons of a field do. */
export const fieldActions = {
  /** Lets the user choose the value from the field's lookup, or in a dialog of the page. */
  pick(form: OpenForm, entry: FormEntry): Promise<void> {
    const { field, column } = entry;
    const openDialog = () =>
      field.click ? field.click(form, column) : field.lookup && openFieldLookup(field.lookup, entry, form);
    // The page's function may also set other fields, so `choose` leaves the text out of the draft. Only for a text
    // area, the function does nothing but return what the user has written in a dialog.
    const isChoice = field.click ? field.type !== 'area' : field.lookup?.func;
    return fillFromDialog(form, entry, openDialog, isChoice ? 'choose' : 'enter');
  },

  scan: (form: OpenForm, entry: FormEntry): Promise<void> => fillFromDialog(form, entry, barcode.manualScan),

  openKeypad: (form: OpenForm, entry: FormEntry): Promise<void> =>
    fillFromDialog(form, entry, async () => {
      const text = await calc.openCalc({ init: entry.text, title: entry.field.text });
      return text === '' ? '0' : text;
    }),

  stepField(form: OpenForm, entry: FormEntry, direction: Direction): Promise<unknown> {
    if (entry.field.click && direction > 0) return fieldActions.pick(form, entry);
    return form.enter(entry, stepValue(entry.field, entry.text, direction, entry.isSet));
  },
};
