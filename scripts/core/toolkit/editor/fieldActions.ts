import { commitTyping } from '#core/view/controls/typing';
import { openedModals } from '#core/view/dialogs/openedModals';
import { removeZeroDecimals } from '#values/numbers';
import { barcode } from '../barcode/barcode';
import { calc } from '../keypad/calc';
import { openFieldLookup } from './fieldLookup';
import type { FormEntry, OpenForm } from './openForm';
import { type Direction, stepValue } from './steps';

/**
 * On a slow device, the user may tap again before the dialog appears. This second tap is ignored, because no dialog has
 * been opened since the first one.
 */
const dialogCountAtFirstTap = new WeakMap<OpenForm, number>();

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
  // Otherwise, later taps would be ignored if the first one hasn't opened a dialog.
  const forgetFirstTap = () => {
    if (dialogCountAtFirstTap.get(form) === openedCount) dialogCountAtFirstTap.delete(form);
  };
  const fillIn = (answer: unknown) => (typeof answer === 'string' ? form[method](entry, answer) : undefined);
  await form.trackWork(Promise.resolve().then(openDialog).finally(forgetFirstTap).then(fillIn));
}

export const fieldActions = {
  pick(form: OpenForm, entry: FormEntry): Promise<void> {
    const { field, column } = entry;
    const openDialog = () =>
      field.click ? field.click(form, column) : field.lookup && openFieldLookup(field.lookup, entry, form);
    // A function of the page (`click` or `func`) may also set other fields. But for a text area, `click` only returns
    // the text that the user has written in a dialog.
    const isChoice = field.click ? field.type !== 'area' : field.lookup?.func;
    return fillFromDialog(form, entry, openDialog, isChoice ? 'choose' : 'enter');
  },

  scan: (form: OpenForm, entry: FormEntry): Promise<void> => fillFromDialog(form, entry, barcode.manualScan),

  openKeypad: (form: OpenForm, entry: FormEntry): Promise<void> =>
    fillFromDialog(form, entry, async () => {
      const { text, field } = entry;
      // The server may have written 2 as "2.00". Then "+" would lead to 2.01.
      const init = field.step === '1' ? removeZeroDecimals(text) : text;
      const enteredText = await calc.openCalc({ init, title: field.text });
      return enteredText === '' ? '0' : enteredText;
    }),

  stepField(form: OpenForm, entry: FormEntry, direction: Direction): Promise<unknown> {
    if (entry.field.click && direction > 0) return fieldActions.pick(form, entry);
    return form.enter(entry, stepValue(entry.field, entry.text, direction, entry.isSet));
  },
};
