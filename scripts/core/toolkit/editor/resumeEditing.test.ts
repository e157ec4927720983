/*
 * Tests which entered texts come back when a form is opened again, and for which row, user or
 * `draftKey`. Each test opens a form, enters texts, closes all modals without pressing a button,
 * as if the app had ended, and opens the form again. The mocked `formView` gives access to the
 * form behind the dialog.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { resolveValue } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { getOpenModals, modals } from '#core/view/dialogs/modals';
import { recordServerNumber } from '#database/reading/jobNumbers';
import type { JobLine } from '#database/rows';
import { storage } from '#device/storage';
import { remcost } from '#records/items/remcost';
import { prepareTestDevice } from '#records/items/remcost.fixture';
import { current } from '#session/current';
import { events } from '#session/events';
import { dynamicModal } from './dynamicModal';
import { fieldActions } from './fieldActions';
import { formView } from './formView';

// Nothing is drawn. The mock only records its arguments, so `lastCall` leads to the form that was
// opened last.
vi.mock('./formView', () => ({ formView: vi.fn(() => () => '') }));

beforeEach(async () => {
  modals.closeAll();
  storage.clear();
  // Every question is answered with yes, so that no button waits for a user.
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  await prepareTestDevice();
});

/**
 * Earlier modals have to be closed first, because the first open modal is taken for the dialog of
 * this form.
 */
async function openItem(item: Partial<JobLine>, disabled = false) {
  const answer = dynamicModal.open<JobLine>({
    title: 'Edit Item',
    table: 'Remcost',
    item,
    values: [
      { text: 'Title', value: 'rcdesc' },
      { text: 'Quantity', value: 'rcest', type: 'number', onChange: (form) => form.set('rcact', form.get('rcest')) },
      { text: 'Used', value: 'rcact', type: 'number' },
      { text: 'Comments', value: 'rcitemcomment', type: 'area', disabled },
    ],
  });
  const dialog = await vi.waitUntil(() => getOpenModals()[0]?.draw());
  const [form] = vi.mocked(formView).mock.lastCall!;
  const initialTexts = form.entries.map(({ initialText }) => initialText).join();
  // `hasDraft` is determined once, right after opening, whereas `getTexts` reads the texts at the
  // time of the call.
  return {
    hasDraft: form.entries.map(({ text }) => text).join() !== initialTexts,
    getTexts: () => form.entries.map(({ text }) => text),
    type: (column: string, text: string) => form.enter(form.entries.find((entry) => entry.column === column)!, text),
    // `answer` stays pending until the form is finished, so a name that matches no button would
    // leave the test waiting.
    async press(name: string) {
      dialog.buttons?.find(({ text }) => resolveValue(text) === name)?.run();
      return answer;
    },
  };
}

const readItem = async (id: number) => (await remcost.getByTid(id))[0]!;

test('if the system ends the app, the texts of an open form are there again, but only for the same row and the same user', async () => {
  const [id = 0, otherId = 0] = await remcost.save([
    { rpidnumber: '1234', rcdesc: 'Piano', rcest: '1', rcact: '1', rcitemcomment: 'Old' },
    { rpidnumber: '1234', rcdesc: 'Piano', rcest: '1', rcact: '1', rcitemcomment: 'Old' },
  ]);
  const firstForm = await openItem(await readItem(id));
  expect(firstForm.hasDraft).toBe(false);
  // The `onChange` of this field also sets `rcact` to 3. Neither number may come back later.
  await firstForm.type('rcest', '3');
  await firstForm.type('rcdesc', 'Upright piano');
  await firstForm.type('rcitemcomment', 'Old, and heavy');
  modals.closeAll();
  expect(await readItem(id)).toMatchObject({ rcest: '1', rcitemcomment: 'Old' });
  expect((await openItem(await readItem(otherId))).hasDraft).toBe(false);
  modals.closeAll();
  // The same row opened by another user shows no draft. The draft isn't lost, as it is there again
  // for "KIM".
  current.user = { ...current.user, ccode: 'JO' };
  expect((await openItem(await readItem(id))).hasDraft).toBe(false);
  modals.closeAll();
  current.user = { ...current.user, ccode: 'KIM' };

  // Somebody else changes both texts. The new title wins over the draft. In the note, "Old, and
  // heavy" began with the former "Old", so only ", and heavy" is added beneath the new text.
  await remcost.save({ tableID: id, rcdesc: 'Grand piano', rcitemcomment: 'Use the lift' });
  const secondForm = await openItem(await readItem(id));
  // Numbers don't come back, and the texts don't replace what somebody else has written in the meantime.
  expect([secondForm.hasDraft, ...secondForm.getTexts()]).toEqual([
    true,
    'Grand piano',
    '1',
    '1',
    'Use the lift\n, and heavy',
  ]);
  // The title equals the stored one again, so only the note counts as changed. Saving also ends
  // the draft.
  expect(await secondForm.press('Save')).toMatchObject({ changedColumns: ['rcitemcomment'] });
  expect((await openItem(await readItem(id))).hasDraft).toBe(false);
});

test.each([
  ['was saved before the app ended', 'Heavy, and black', false],
  ['can no longer be edited', '', true],
])('the draft of a note is not used if the note %s', async (_, rcitemcomment, isLocked) => {
  const [id = 0] = await remcost.save([{ rpidnumber: '1234', rcdesc: 'Piano' }]);
  const firstForm = await openItem(await readItem(id));
  // The title is entered between two versions of the note, so both versions are in `enteredTexts`;
  // only texts directly after one another replace each other.
  await firstForm.type('rcitemcomment', 'Heavy');
  await firstForm.type('rcdesc', 'Harp');
  await firstForm.type('rcitemcomment', 'Heavy, and black');
  modals.closeAll();
  await remcost.save({ tableID: id, rcitemcomment });
  // The title comes back in both cases, which shows that a draft was there. The note has to stay
  // as stored: neither doubled, nor filled in while it is locked.
  expect((await openItem(await readItem(id), isLocked)).getTexts()).toEqual(['Harp', '0', '0', rcitemcomment]);
});

test('there is no draft after the user has cancelled a form, and none for a new row without a draftKey', async () => {
  const [id = 0] = await remcost.save([{ rpidnumber: '1234', rcdesc: 'Piano' }]);
  for (const item of [{ rpidnumber: '1234' }, await readItem(id)]) {
    const firstForm = await openItem(item);
    await firstForm.type('rcdesc', 'Harp');
    // The new row is closed without "Cancel", because even then nothing may have been kept for it.
    if ('tableID' in item) await firstForm.press('Cancel');
    else modals.closeAll();
    expect((await openItem(item)).hasDraft).toBe(false);
    modals.closeAll();
  }
});

test('the number of a credit card is never part of a draft', async () => {
  const openReceipt = () =>
    void dynamicModal.open<{ receiptCardNumber: string; receiptComments: string }>({
      title: 'Receipt',
      item: {},
      draftKey: 'receipt',
      values: [
        { text: 'Card Number', value: 'receiptCardNumber' },
        { text: 'Comments', value: 'receiptComments' },
      ],
    });
  const openReceiptForm = async () => {
    openReceipt();
    await vi.waitUntil(() => getOpenModals().length);
    return vi.mocked(formView).mock.lastCall![0];
  };
  const form = await openReceiptForm();
  await form.enter(form.entries[0]!, '4111111111111111');
  await form.enter(form.entries[1]!, 'Paid');
  modals.closeAll();
  // Searches everything in the storage, not only the draft of this form. The comment that comes
  // back below proves that a draft was stored at all.
  expect(storage.keys().map(storage.get).join()).not.toContain('4111');
  expect((await openReceiptForm()).entries.map(({ text }) => text)).toEqual(['', 'Paid']);
});

test('a draft includes a note that is written in a dialog of its own, and that of a new row lasts for one day', async () => {
  const openNewItem = async (draftKey: string) => {
    modals.closeAll();
    void dynamicModal.open<JobLine>({
      title: 'Add Item',
      table: 'Remcost',
      item: {},
      draftKey,
      values: [{ text: 'Condition', value: 'rccondition', type: 'area', click: () => 'Dented' }],
    });
    await vi.waitUntil(() => getOpenModals().length);
    return vi.mocked(formView).mock.lastCall![0];
  };
  const firstForm = await openNewItem('job 1');
  // Stores a text without changing the field, as while the user is still typing in the dialog of
  // the note.
  firstForm.storeDraft('rccondition', 'Den');
  const secondForm = await openNewItem('job 1');
  expect(secondForm.get('rccondition')).toBe('Den');
  // Runs the field's `click`, whose result "Dented" replaces "Den" in the draft.
  await fieldActions.pick(secondForm, secondForm.entries[0]!);
  expect((await openNewItem('job 2')).get('rccondition')).toBe('');
  expect((await openNewItem('job 1')).get('rccondition')).toBe('Dented');
  // Moves the clock forward by 24 hours in milliseconds.
  vi.setSystemTime(Date.now() + 86_400_000);
  expect((await openNewItem('job 1')).get('rccondition')).toBe('');
  vi.useRealTimers();
});

test('if the server gives a job another number, the drafts of its forms are found under the new number', async () => {
  const openNewItem = async (draftKey: string) => {
    modals.closeAll();
    const values = [{ text: 'Street', value: 'rcdesc' }] as const;
    void dynamicModal.open<JobLine>({
      title: 'Add',
      table: 'Remcost',
      item: {},
      draftKey,
      values: [...values],
    });
    await vi.waitUntil(() => getOpenModals().length);
    return vi.mocked(formView).mock.lastCall![0];
  };
  const firstForm = await openNewItem('receipt 999998 ');
  await firstForm.enter(firstForm.entries[0]!, '77 Contact');
  // The draft was stored under a key with the number 999998 and has to be found under R7.
  recordServerNumber('999998', 'R7');
  // As after a restart, only stored data is left.
  events.emit('sessionReset');
  expect((await openNewItem('receipt R7 ')).get('rcdesc')).toBe('77 Contact');
  recordServerNumber('R7', 'R8');
  // This form was opened under R7 and is still open when the number becomes R8. What is entered
  // now must go to the draft for R8, and nothing may be left under R7.
  const currentForm = vi.mocked(formView).mock.lastCall![0];
  await currentForm.enter(currentForm.entries[0]!, '77 Contact Rd');
  expect((await openNewItem('receipt R8 ')).get('rcdesc')).toBe('77 Contact Rd');
  events.emit('sessionReset');
  expect((await openNewItem('receipt R7 ')).get('rcdesc')).toBe('');
});
