import type { Command } from '#core/view/controls/commands';
import { CancelledError, describeError } from '#core/view/dialogs/attempt';
import { confirmDiscard } from '#core/view/dialogs/confirmDiscard';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { database, type QueryCondition, type TableName, type Tables } from '#database/database';
import { translate } from '#session/language/translation';
import { barcode } from '../barcode/barcode';
import type { DynamicModalDescription, FormOutcome } from './description';
import type { Fields, RowValues } from './field';
import { formView } from './formView';
import { type ItemAction, itemButtons } from './itemButtons';
import { type FormEntry, OpenForm } from './openForm';
import { resumeForm } from './resumeEditing';
import { readStoredRow, saveForm } from './saving';

export { type ConfirmedAction, DO_NOT_CLOSE, type DynamicModalDescription, type FormOutcome } from './description';
export type { DynamicModalField, FieldLookup, Fields, Form } from './field';
export { createRowLookup } from './fieldLookup';

async function tellFailure(error: unknown): Promise<void> {
  if (error instanceof CancelledError) return;
  database.err('Item')(error);
  const text = [describeError(error), 'Your entries are still in the form.']
    .map((part) => translate(part))
    .join('\n\n');
  await message.alert(text, { title: 'Not Saved' });
}

async function edit(description: DynamicModalDescription): Promise<FormOutcome | undefined> {
  const { title, buttons = {}, scanColumn } = description;
  const form = new OpenForm(description.values, description.item);
  const before = readStoredRow(description);
  if (description.onOpen) await description.onOpen(form);
  const texts = () => form.entries.map(({ text }) => text).join('\0');
  const opening = texts();
  const isEntered = () => texts() !== opening;
  const kept = await resumeForm(form, description);
  const nothingSaved = { row: form.item, changedColumns: [] };
  const content = formView(form, description.photos);
  let outcome: FormOutcome | undefined;
  let writing: Promise<void> | undefined;
  let wantsPhoto = false;

  /** A second tap, on whichever button, finds the first at work and does nothing. */
  function alone(work: () => unknown): void {
    if (writing || outcome) return;
    writing = (async () => void (await work()))()
      .catch(tellFailure)
      .finally(() => {
        writing = undefined;
      });
  }

  const shown = modals.show<void>((close) => {
    const end = (
      how: FormOutcome['status'],
      { row, changedColumns }: Pick<FormOutcome, 'row' | 'changedColumns'> = nothingSaved,
    ) => {
      outcome = { status: how, row, changedColumns };
      kept.forget();
      close();
    };
    const saving = (text: string, thenPhoto = false): Command => ({
      text,
      run: () =>
        alone(async () => {
          const saved = await saveForm(form, description, before);
          wantsPhoto = thenPhoto;
          if (saved) end('saved', saved);
        }),
    });
    const command = ({ text, danger, isDeletion, confirm }: ItemAction): Command => ({
      text,
      danger,
      run: () =>
        alone(async () => {
          const work = await confirm();
          const saved = work && (isDeletion || !isEntered() ? nothingSaved : await saveForm(form, description, before));
          if (!work || !saved) return;
          await work();
          end(isDeletion ? 'deleted' : 'done', saved);
        }),
    });
    // A write under way may yet fail, and the entries are nowhere else.
    const cancel = () => {
      if (writing) return;
      kept.forget();
      close();
    };
    const { autoshow, camera, run } = buttons;
    const commands = [
      autoshow,
      { text: 'Cancel', run: cancel },
      camera && saving('Photo', true),
      ...itemButtons(description).map(command),
      (run || buttons.save !== false) && saving(run ? 'Run' : 'Save'),
    ];
    return {
      title,
      content: content(),
      buttons: commands.filter((one) => !!one),
      onBack: async () => (await confirmDiscard(isEntered)) && cancel(),
    };
  });
  await (scanColumn ? barcode.scanDuring(shown, { scan: (code) => form.change(scanColumn, code) }) : shown);
  // Leaving the page may have closed the form in the middle of a write: the caller must not take that for a cancel.
  await writing;
  kept.pause();
  if (outcome && wantsPhoto) await buttons.camera?.(outcome.row);
  return outcome;
}

/** A phone's keyboard puts a blank behind each word that it completes. */
function conditionOf({ field, column, end, text }: FormEntry) {
  const isExact = field.type === 'lookup' || field.type === 'date';
  return { name: column, op: { From: 'gte', To: 'lte', '': isExact ? 'eq' : 'co' }[end], val: text.trim() };
}

/** The one editor behind every form that edits, adds or searches. Nothing of one opening reaches the next. */
export const dynamicModal = {
  /** Answers what became of the record; nothing when the user cancelled or went back. */
  open: <R extends object>(description: DynamicModalDescription<R>) =>
    edit(description as unknown as DynamicModalDescription) as Promise<FormOutcome<R> | undefined>,

  /** Answers one condition for each filled input, none for "All", and nothing for a cancel. */
  search<T extends TableName>({ values }: { values: Fields<Tables[T]> }) {
    const form = new OpenForm(values as Fields<RowValues>, {}, () => '');
    form.isSearch = true;
    const content = formView(form);
    const conditions = async () => {
      await form.waitForWork();
      return form.entries.filter(({ column, text }) => column && text.trim()).map(conditionOf) as QueryCondition<T>[];
    };
    return modals.show<QueryCondition<T>[]>((close) => ({
      title: 'Search',
      content: content(),
      buttons: [
        { text: 'Cancel', run: () => close() },
        { text: 'All', run: () => close([]) },
        { text: 'Search', run: async () => close(await conditions()) },
      ],
    }));
  },
};
