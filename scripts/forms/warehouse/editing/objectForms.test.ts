/*
 * Checks that a half-filled form for a new container comes back under its draft key. `formView` is
 * replaced by a mock, and the arguments of its latest call give the test the form to type into.
 */
import { expect, test, vi } from 'vitest';
import { formView } from '#core/toolkit/editor/formView';
import { getOpenModals, modals } from '#core/view/dialogs/modals';
import { warehouseObjectColumns } from '../records/objectColumns';
import { openNewContainerForm } from './objectForms';

vi.mock('#core/toolkit/editor/formView', () => ({ formView: vi.fn(() => () => '') }));

test('entries for a new container are restored after a restart of the app, but only for the same objects', async () => {
  const openForm = async (draftKey: string) => {
    // Without this, the wait below would end at once on the old dialog, and `lastCall` would still
    // be its form.
    modals.closeAll();
    void openNewContainerForm({ columns: warehouseObjectColumns, draftKey, send: async () => false });
    await vi.waitUntil(() => getOpenModals().length);
    const form = vi.mocked(formView).mock.lastCall![0];
    return { form, entry: form.entries.find(({ field }) => field.text === 'Markings')! };
  };
  const { form, entry } = await openForm('R1 20002A');
  await form.enter(entry, 'This side up');
  expect((await openForm('R1 20004A')).entry.text).toBe('');
  expect((await openForm('R1 20002A')).entry.text).toBe('This side up');
});
