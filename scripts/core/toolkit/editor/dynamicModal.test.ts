/*
 * Runs the editor dialog against the item storage of a test device, without drawing any fields.
 * `openPiano` stores an item, opens it, and returns handles to the form, the buttons and the
 * stored row. The tests change texts through the form, press buttons by their label, and then
 * compare the answer of the dialog with what is stored.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { resolveValue } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { getOpenModals, modals } from '#core/view/dialogs/modals';
import type { JobLine } from '#database/rows';
import { SqlError } from '#device/sql/sql';
import { remcost } from '#records/items/remcost';
import { prepareTestDevice } from '#records/items/remcost.fixture';
import { UserFacingError } from '#session/userFacingError';
import { dynamicModal } from './dynamicModal';
import { formView } from './formView';

// `openPiano` takes the form from the arguments of this mock, so the form must remain the first
// parameter of `formView`.
vi.mock('./formView', () => ({ formView: vi.fn(() => () => '') }));

const askYesNo = vi.spyOn(message, 'askYesNo');

// The tests read the first open dialog and count the questions, so neither may be left over from
// the test before.
beforeEach(async () => {
  modals.closeAll();
  askYesNo.mockReset();
  await prepareTestDevice();
});

async function openPiano() {
  const [id = 0] = await remcost.save({ rpidnumber: '1234', rcdesc: 'Piano' });
  const answer = dynamicModal.open<JobLine>({
    title: 'Edit Item',
    table: 'Remcost',
    item: (await remcost.getByTid(id))[0]!,
    values: [
      { text: 'Title', value: 'rcdesc', validate: { req: true } },
      { text: 'Comments', value: 'rcitemcomment' },
    ],
    buttons: { missing: true, checkListCurrent: () => ({ typeAll: 'Loading' }), del: 'Piano' },
  });
  // The dialog only appears after several awaited steps. `formView` is called before it is shown,
  // so the last call then belongs to this form.
  const dialog = await vi.waitUntil(() => getOpenModals()[0]?.draw());
  const form = vi.mocked(formView).mock.lastCall![0];
  const press = (text: string) => dialog.buttons?.find((button) => resolveValue(button.text) === text)?.run();
  const readStoredItem = async () => (await remcost.getByTid(id))[0];
  return { answer, form, press, readStoredItem, back: dialog.onBack! };
}

test('the button "Missing" also saves what was entered in the form, and does nothing if a field has an error', async () => {
  const { answer, form, press, readStoredItem } = await openPiano();
  const alert = vi.spyOn(message, 'alert').mockResolvedValue(true);
  await form.change('rcdesc', '');
  press('Missing');
  await vi.waitUntil(() => alert.mock.calls.length);
  expect(await readStoredItem()).toMatchObject({ rcdesc: 'Piano', rcmissing: '' });
  await form.change('rcdesc', 'Piano');
  await form.change('rcitemcomment', 'Left on the second landing');
  // A press is ignored while the work of an earlier one still runs, and that includes the alert.
  // So it presses again until the dialog is gone.
  await vi.waitUntil(() => {
    press('Missing');
    return !modals.isOpen();
  });
  // The title was emptied and then set back to "Piano", so only the comment counts as changed.
  expect(await answer).toMatchObject({ status: 'done', changedColumns: ['rcitemcomment'] });
  expect(await readStoredItem()).toMatchObject({ rcitemcomment: 'Left on the second landing', rcmissing: 'Y' });
});

test('"Delete" names the item in its question, and saves nothing of what was entered', async () => {
  const { answer, form, press, readStoredItem } = await openPiano();
  // An empty title would stop "Missing", but a deletion skips saving, and so goes through.
  await form.change('rcdesc', '');
  askYesNo.mockResolvedValue(true);
  press('Delete');
  expect(await answer).toMatchObject({ status: 'deleted', changedColumns: [] });
  expect(askYesNo.mock.calls[0]![1]).toMatchObject({ subject: 'Piano' });
  expect(await readStoredItem()).toBeUndefined();
});

test('the back button asks before it discards entries, but "Cancel" discards them at once', async () => {
  const unchangedForm = await openPiano();
  await unchangedForm.back();
  expect(await unchangedForm.answer).toBeUndefined();
  expect(askYesNo).not.toHaveBeenCalled();
  const { answer, form, press, back } = await openPiano();
  await form.change('rcitemcomment', 'Heavy');
  askYesNo.mockResolvedValueOnce(false);
  await back();
  expect(modals.isOpen()).toBe(true);
  press('Cancel');
  expect(await answer).toBeUndefined();
  // The one question came from the back button, so "Cancel" has asked nothing.
  expect(askYesNo).toHaveBeenCalledTimes(1);
});

test.each([
  [new UserFacingError('The check is no longer there.'), 'The check is no longer there.'],
  [new Error('no such column'), 'This could not be done. Please try again.'],
  [
    new SqlError({ cause: 'damaged', message: 'malformed' }),
    'Some data on this device is damaged. Please close the app and open it again: it repairs what it can.',
  ],
])('if a form can not be saved, it stays open and explains the reason to the user: %s', async (error, reason) => {
  // The spy keeps its calls between tests; without the reset, `calls[0]` could be the alert of an
  // earlier case.
  const alert = vi.spyOn(message, 'alert').mockReset().mockResolvedValue(true);
  const saveOverride = () => Promise.reject(error);
  // Not awaited, because the promise stays pending for as long as the form is open.
  void dynamicModal.open<JobLine>({ title: 'Edit Type', item: {}, values: [{ value: 'rcdesc' }], saveOverride });
  const dialog = await vi.waitUntil(() => getOpenModals()[0]?.draw());
  dialog.buttons?.find(({ text }) => resolveValue(text) === 'Save')?.run();
  await vi.waitUntil(() => alert.mock.calls.length);
  expect(alert.mock.calls[0]![0]).toBe(`${reason}\n\nYour entries are still in the form.`);
  expect(modals.isOpen()).toBe(true);
});
