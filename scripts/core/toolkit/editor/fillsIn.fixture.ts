/*
 * Answers one call of `dynamicModal.open` without a dialog: it reads the stored state, opens the
 * form, types the texts, and returns the result of `save`.
 */
import { vi } from 'vitest';
import type { DynamicModalDescription } from './description';
import { dynamicModal } from './dynamicModal';
import { OpenForm } from './openForm';
import { readStored, save } from './saving';
import { asTyped } from './slips';

/** The user of the next form types these columns, does whatever else, and saves. */
export const fillsIn = (typed: Record<string, string> = {}, then?: (form: OpenForm) => unknown) =>
  vi.spyOn(dynamicModal, 'open').mockImplementationOnce((async (description: DynamicModalDescription) => {
    const form = new OpenForm(description.values, description.item);
    const before = readStored(description);
    await before;
    await description.opened?.(form);
    for (const [column, text] of Object.entries(typed)) {
      const entry = form.entries.find((one) => one.column === column);
      // Each entry is awaited before the next, so the order of `typed` counts if entering one
      // column changes another.
      if (entry) await form.enter(entry, asTyped(entry.field, text));
    }
    await then?.(form);
    return save(form, description, before);
  }) as typeof dynamicModal.open);
