import { commitTyping } from '#core/view/controls/typing';
import { openedModals } from '#core/view/dialogs/openedModals';
import { barcode } from '../barcode/barcode';
import { calc } from '../keypad/calc';
import { openFieldLookup } from './fieldLookup';
import type { FormEntry, OpenForm } from './openForm';
import { type Direction, stepValue } from './steps';

/** For each form with an open dialog, such as a lookup: how many dialogs had been opened before the tap. */
const dialogCountAtFirstTap = new WeakMap<OpenForm, number>();

/**
 * Opens a dialog for a field of a form, such as a keypad, and puts the answer into the field. `method` says whether the
 * text counts as typed ("enter") or as chosen from a list ("choose").
 *
 * On a slow device, the user may tap again before the dialog appears. This second tap is ignored: no dialog has been
 * opened since the first tap. Once the dialog has closed, the user can go on with the next field, even if the app is
 * still processing the answer.
 */
async function fillFromDialog(
  form: OpenForm,
  entry: FormEntry,
  openDialog: () => unknown,
  method: 'enter' | 'choose' = 'enter',
) {
  const openedCount = openedModals.count;
  const isSecondTap = dialogCountAtFirstTap.get(form) === openedCount;
  if (isSecondTap) return;
  dialogCountAtFirstTap.set(form, openedCount);
  commitTyping();
  const forgetFirstTap = () => {
    if (dialogCountAtFirstTap.get(form) === openedCount) dialogCountAtFirstTap.delete(form);
  };
  const fillIn = (answer: unknown) => (typeof answer === 'string' ? form[method](entry, answer) : undefined);
  // Saving the form waits until the answer is in the field.
  await form.trackWork(Promise.resolve().then(openDialog).finally(forgetFirstTap).then(fillIn));
}

/** What the buttons of a field do. */
export const fieldActions = {
  /** Lets the user choose the value from the field's lookup, or in a dialog of the page. */
  pick(form: OpenForm, entry: FormEntry): Promise<void> {
    const { field, column } = entry;
    const openDialog = () =>
      field.click ? field.click(form, column) : field.lookup && openFieldLookup(field.lookup, entry, form);
    // A function of the page (`click` or `func`) may also set other fields. Such a choice isn't stored in the draft of
    // the form, because restoring the text alone wouldn't set them. But for a text area, `click` only returns the text
    // that the user has written in a dialog.
    const isChoice = field.click ? field.type !== 'area' : field.lookup?.func;
    return fillFromDialog(form, entry, openDialog, isChoice ? 'choose' : 'enter');
  },

  /** Scans a barcode into the field. */
  scan: (form: OpenForm, entry: FormEntry): Promise<void> => fillFromDialog(form, entry, barcode.manualScan),

  /** Opens a keypad for the number in the field. */
  openKeypad: (form: OpenForm, entry: FormEntry): Promise<void> =>
    fillFromDialog(form, entry, async () => {
      const text = await calc.openCalc({ init: entry.text, title: entry.field.text });
      return text === '' ? '0' : text;
    }),

  /** Handles a tap on the plus or minus button of the field. The page can replace what the plus button does. */
  stepField(form: OpenForm, entry: FormEntry, direction: Direction): Promise<unknown> {
    if (entry.field.click && direction > 0) return fieldActions.pick(form, entry);
    return form.enter(entry, stepValue(entry.field, entry.text, direction, entry.isSet));
  },
};
