/*
 * Replaces one call of `dynamicModal.open` by a run without a dialog: the form is built, prepared
 * by `onOpen`, filled in and saved, and the caller gets what `saveForm` returns.
 */
import { vi } from 'vitest';
import type { DynamicModalDescription } from './description';
import { dynamicModal } from './dynamicModal';
import { parseTypedText } from './inputErrors';
import { OpenForm } from './openForm';
import { readStoredRow, saveForm } from './saving';

/** Simulates a user who fills in the next form that opens, and saves it. */
export const fillInNextForm = (
  textsByColumn: Record<string, string> = {},
  beforeSaving?: (form: OpenForm) => unknown,
) =>
  vi.spyOn(dynamicModal, 'open').mockImplementationOnce((async (description: DynamicModalDescription) => {
    const form = new OpenForm(description.values, description.item);
    const storedRow = readStoredRow(description);
    // The stored row is read before `onOpen` and the typing; `saveForm` later gets this same
    // promise.
    await storedRow;
    await description.onOpen?.(form);
    for (const [column, text] of Object.entries(textsByColumn)) {
      const entry = form.entries.find((candidate) => candidate.column === column);
      // A column that the form doesn't have is skipped without an error.
      if (entry) await form.enter(entry, parseTypedText(entry.field, text));
    }
    await beforeSaving?.(form);
    return saveForm(form, description, storedRow);
  }) as typeof dynamicModal.open);
