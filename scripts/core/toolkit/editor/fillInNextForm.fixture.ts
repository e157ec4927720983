import { vi } from 'vitest';
import type { DynamicModalDescription } from './description';
import { dynamicModal } from './dynamicModal';
import { parseTypedText } from './inputErrors';
import { OpenForm } from './openForm';
import { readStoredRow, saveForm } from './saving';

/** The user of the next form types these columns, does whatever else, and saves. */
export const fillInNextForm = (typed: Record<string, string> = {}, then?: (form: OpenForm) => unknown) =>
  vi.spyOn(dynamicModal, 'open').mockImplementationOnce((async (description: DynamicModalDescription) => {
    const form = new OpenForm(description.values, description.item);
    const before = readStoredRow(description);
    await before;
    await description.onOpen?.(form);
    for (const [column, text] of Object.entries(typed)) {
      const entry = form.entries.find((one) => one.column === column);
      if (entry) await form.enter(entry, parseTypedText(entry.field, text));
    }
    await then?.(form);
    return saveForm(form, description, before);
  }) as typeof dynamicModal.open);
