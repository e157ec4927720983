/*
 * Shows a form in a dialog, either to edit one row or to enter search conditions. For editing, the
 * form is filled, a draft is resumed, and the dialog opens; its saving and item buttons then go
 * through `runAlone`, one at a time. Success ends in `finish`, which records the outcome, forgets
 * the draft and closes the dialog. `openEditor` waits for the dialog and for work still running
 * before it returns the outcome, which stays undefined after a cancel. A search stores nothing and
 * has no draft.
 */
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
import { resumeFormDraft } from './resumeEditing';
import { readStoredRow, saveForm } from './saving';

export { type ConfirmedAction, DO_NOT_CLOSE, type DynamicModalDescription, type FormOutcome } from './description';
export type { DynamicModalField, FieldLookup, Fields, Form } from './field';
export { createRowLookup } from './fieldLookup';

/**
 * Runs as part of the work that failed, so the buttons stay without effect until the alert has
 * settled. A cancelled action is no error and shows nothing.
 */
async function showSaveError(error: unknown): Promise<void> {
  if (error instanceof CancelledError) return;
  database.err('Item')(error);
  const text = [describeError(error), 'Your entries are still in the form.']
    .map((part) => translate(part))
    .join('\n\n');
  await message.alert(text, { title: 'Not Saved' });
}

async function openEditor(description: DynamicModalDescription): Promise<FormOutcome | undefined> {
  const { title, buttons = {}, scanColumn } = description;
  const form = new OpenForm(description.values, description.item);
  const storedRow = readStoredRow(description);
  if (description.onOpen) await description.onOpen(form);
  // The separator keeps neighbouring fields apart: "ab", "c" and "a", "bc" would otherwise give
  // the same text.
  const joinTexts = () => form.entries.map(({ text }) => text).join('\0');
  // Taken after `onOpen` and before the draft is resumed: what `onOpen` sets is no entry to be
  // discarded, but text that a draft brings back is.
  const initialTexts = joinTexts();
  const hasEntries = () => joinTexts() !== initialTexts;
  const draft = await resumeFormDraft(form, description);
  const unsavedRow = { row: form.item, changedColumns: [] };
  const drawContent = formView(form, description.photos);
  let outcome: FormOutcome | undefined;
  let runningWork: Promise<void> | undefined;
  let opensCamera = false;

  // Ignores a press while other work runs or once there is an outcome, so a double tap can't save
  // twice. The async wrapper also turns an error thrown at once into a rejection, which
  // `showSaveError` then handles.
  function runAlone(work: () => unknown): void {
    if (runningWork || outcome) return;
    runningWork = (async () => void (await work()))()
      .catch(showSaveError)
      .finally(() => {
        runningWork = undefined;
      });
  }

  const dialog = modals.show<void>((close) => {
    const finish = (
      status: FormOutcome['status'],
      { row, changedColumns }: Pick<FormOutcome, 'row' | 'changedColumns'> = unsavedRow,
    ) => {
      // Must be set before the dialog closes, because the code that waits for the dialog reads it
      // afterwards.
      outcome = { status, row, changedColumns };
      draft.forget();
      close();
    };
    const save = async (opensCameraAfterwards: boolean) => {
      const saved = await saveForm(form, description, storedRow);
      opensCamera = opensCameraAfterwards;
      // Without a saved row the form stays open, and the user can press again.
      if (saved) finish('saved', saved);
    };
    const createSaveCommand = (text: string, opensCameraAfterwards = false): Command => ({
      text,
      run: () => runAlone(() => save(opensCameraAfterwards)),
    });
    // The order matters: nothing is saved before the user confirms, and the action doesn't run if
    // the entries can't be saved. A deletion skips saving, so an invalid field can't prevent it.
    const runItemAction = async ({ isDeletion, confirm }: ItemAction) => {
      const confirmedAction = await confirm();
      if (!confirmedAction) return;
      const needsSaving = !isDeletion && hasEntries();
      const saved = needsSaving ? await saveForm(form, description, storedRow) : unsavedRow;
      if (!saved) return;
      await confirmedAction();
      finish(isDeletion ? 'deleted' : 'done', saved);
    };
    const createItemCommand = (action: ItemAction): Command => ({
      text: action.text,
      danger: action.danger,
      run: () => runAlone(() => runItemAction(action)),
    });
    const cancel = () => {
      // The running work may still fail. Then the user needs the form, because their entries are only there.
      if (runningWork) return;
      draft.forget();
      close();
    };
    const { autoshow, camera, run } = buttons;
    // "Save" is there unless it is switched off, and `run` shows the button even then.
    const commands = [
      autoshow,
      { text: 'Cancel', run: cancel },
      camera && createSaveCommand('Photo', true),
      ...itemButtons(description).map(createItemCommand),
      (run || buttons.save !== false) && createSaveCommand(run ? 'Run' : 'Save'),
    ];
    return {
      title,
      content: drawContent(),
      buttons: commands.filter((command) => !!command),
      onBack: async () => (await confirmDiscard(hasEntries)) && cancel(),
    };
  });
  await (scanColumn ? barcode.scanDuring(dialog, { scan: (code) => form.change(scanColumn, code) }) : dialog);
  // If the user has left the page while the form was saving, the dialog is closed, but the row is about to be stored.
  await runningWork;
  // A dialog closed from outside has passed neither `finish` nor `cancel`, so its draft hasn't
  // been forgotten by then.
  draft.pause();
  if (outcome && opensCamera) await buttons.camera?.(outcome.row);
  return outcome;
}

/**
 * A range end decides the operator before the type does: "20 " in the "From" field of a column
 * gives `gte` with "20". Without a range, lookups and dates must be equal, and other texts only
 * contain the value.
 */
function toCondition({ field, column, rangeEnd, text }: FormEntry) {
  const isExact = field.type === 'lookup' || field.type === 'date';
  const equals = 'eq';
  const contains = 'co';
  const operators = { From: 'gte', To: 'lte', '': isExact ? equals : contains };
  // The keyboard of a phone adds a space after each word that it completes.
  return { name: column, op: operators[rangeEnd], val: text.trim() };
}

export const dynamicModal = {
  /** Returns undefined if the user cancels. */
  open: <R extends object>(description: DynamicModalDescription<R>) =>
    openEditor(description as unknown as DynamicModalDescription) as Promise<FormOutcome<R> | undefined>,

  /** Returns an empty list for the button "All", and undefined if the user cancels. */
  search<T extends TableName>({ values: fields }: { values: Fields<Tables[T]> }) {
    // Each field starts empty, so that no default value becomes a condition the user hasn't
    // entered.
    const getInitialText = () => '';
    const form = new OpenForm(fields as Fields<RowValues>, {}, getInitialText);
    form.isSearch = true;
    const drawContent = formView(form);
    // Waits for pending work of the form first, because that may still change the texts. Blank
    // fields are left out, so a search with nothing filled in gives the same empty list as "All".
    const getConditions = async () => {
      await form.waitForWork();
      const filledEntries = form.entries.filter(({ column, text }) => column && text.trim());
      return filledEntries.map(toCondition) as QueryCondition<T>[];
    };
    return modals.show<QueryCondition<T>[]>((close) => ({
      title: 'Search',
      content: drawContent(),
      buttons: [
        { text: 'Cancel', run: () => close() },
        { text: 'All', run: () => close([]) },
        { text: 'Search', run: async () => close(await getConditions()) },
      ],
    }));
  },
};
