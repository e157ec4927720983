import { beforeEach, expect, test, vi } from 'vitest';
import { resolveValue } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { modals, openModals } from '#core/view/dialogs/modals';
import { renumberJob } from '#database/reading/jobNumbers';
import type { Remcost } from '#database/rows';
import { storage } from '#device/storage';
import { remcost } from '#records/items/remcost';
import { prepareTestDevice } from '#records/items/remcost.fixture';
import { current } from '#session/current';
import { events } from '#session/events';
import { dynamicModal } from './dynamicModal';
import { fieldActions } from './fieldActions';
import { formView } from './formView';

vi.mock('./formView', () => ({ formView: vi.fn(() => () => '') }));

beforeEach(async () => {
  modals.closeAll();
  storage.clear();
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  await prepareTestDevice();
});

async function open(item: Partial<Remcost>, disabled = false) {
  const answer = dynamicModal.open<Remcost>({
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
  const window = await vi.waitUntil(() => openModals()[0]?.draw());
  const [form] = vi.mocked(formView).mock.lastCall!;
  const opening = form.entries.map(({ initialText }) => initialText).join();
  return {
    isResumed: form.entries.map(({ text }) => text).join() !== opening,
    shown: () => form.entries.map(({ text }) => text),
    type: (column: string, text: string) => form.enter(form.entries.find((entry) => entry.column === column)!, text),
    async press(name: string) {
      window.buttons?.find(({ text }) => resolveValue(text) === name)?.run();
      return answer;
    },
  };
}

const stored = async (id: number) => (await remcost.getByTid(id))[0]!;

test('what was entered when the app was ended is in the same form of the same record again, and nowhere else', async () => {
  const [id = 0, other = 0] = await remcost.save([
    { rpidnumber: '1234', rcdesc: 'Piano', rcest: '1', rcact: '1', rcitemcomment: 'Old' },
    { rpidnumber: '1234', rcdesc: 'Piano', rcest: '1', rcact: '1', rcitemcomment: 'Old' },
  ]);
  const first = await open(await stored(id));
  expect(first.isResumed).toBe(false);
  await first.type('rcest', '3');
  await first.type('rcdesc', 'Upright piano');
  await first.type('rcitemcomment', 'Old, and heavy');
  modals.closeAll();
  expect(await stored(id)).toMatchObject({ rcest: '1', rcitemcomment: 'Old' });
  expect((await open(await stored(other))).isResumed).toBe(false);
  modals.closeAll();
  current.user = { ...current.user, ccode: 'JO' };
  expect((await open(await stored(id))).isResumed).toBe(false);
  modals.closeAll();
  current.user = { ...current.user, ccode: 'KIM' };

  await remcost.save({ tableID: id, rcdesc: 'Grand piano', rcitemcomment: 'Use the lift' });
  const again = await open(await stored(id));
  // Only words come back, and over nobody else's.
  expect([again.isResumed, ...again.shown()]).toEqual([true, 'Grand piano', '1', '1', 'Use the lift\n, and heavy']);
  expect(await again.press('Save')).toMatchObject({ changedColumns: ['rcitemcomment'] });
  expect((await open(await stored(id))).isResumed).toBe(false);
});

test.each([
  ['was saved after all', 'Heavy, and black', false],
  ['is locked since', '', true],
])('a note comes back neither twice nor where nobody may write: it %s', async (_, rcitemcomment, isLocked) => {
  const [id = 0] = await remcost.save([{ rpidnumber: '1234', rcdesc: 'Piano' }]);
  const first = await open(await stored(id));
  await first.type('rcitemcomment', 'Heavy');
  await first.type('rcdesc', 'Harp');
  await first.type('rcitemcomment', 'Heavy, and black');
  modals.closeAll();
  await remcost.save({ tableID: id, rcitemcomment });
  expect((await open(await stored(id), isLocked)).shown()).toEqual(['Harp', '0', '0', rcitemcomment]);
});

test('what the user has discarded does not come back, nor do the entries of one new record come into the next', async () => {
  const [id = 0] = await remcost.save([{ rpidnumber: '1234', rcdesc: 'Piano' }]);
  for (const item of [{ rpidnumber: '1234' }, await stored(id)]) {
    const first = await open(item);
    await first.type('rcdesc', 'Harp');
    if ('tableID' in item) await first.press('Cancel');
    else modals.closeAll();
    expect((await open(item)).isResumed).toBe(false);
    modals.closeAll();
  }
});

test('no card number is kept', async () => {
  const show = () =>
    void dynamicModal.open<{ receiptCardNumber: string; receiptComments: string }>({
      title: 'Receipt',
      item: {},
      draftKey: 'receipt',
      values: [
        { text: 'Card Number', value: 'receiptCardNumber' },
        { text: 'Comments', value: 'receiptComments' },
      ],
    });
  const opened = async () => {
    show();
    await vi.waitUntil(() => openModals().length);
    return vi.mocked(formView).mock.lastCall![0];
  };
  const form = await opened();
  await form.enter(form.entries[0]!, '4111111111111111');
  await form.enter(form.entries[1]!, 'Paid');
  modals.closeAll();
  expect(storage.keys().map(storage.get).join()).not.toContain('4111');
  expect((await opened()).entries.map(({ text }) => text)).toEqual(['', 'Paid']);
});

test('a note with a window of its own is kept while that is open, and a new record only for its screen and its day', async () => {
  const show = async (keptAs: string) => {
    modals.closeAll();
    void dynamicModal.open<Remcost>({
      title: 'Add Item',
      table: 'Remcost',
      item: {},
      draftKey: keptAs,
      values: [{ text: 'Condition', value: 'rccondition', type: 'area', click: () => 'Dented' }],
    });
    await vi.waitUntil(() => openModals().length);
    return vi.mocked(formView).mock.lastCall![0];
  };
  const first = await show('job 1');
  first.keep('rccondition', 'Den');
  const again = await show('job 1');
  expect(again.get('rccondition')).toBe('Den');
  await fieldActions.pick(again, again.entries[0]!);
  expect((await show('job 2')).get('rccondition')).toBe('');
  expect((await show('job 1')).get('rccondition')).toBe('Dented');
  vi.setSystemTime(Date.now() + 86_400_000);
  expect((await show('job 1')).get('rccondition')).toBe('');
  vi.useRealTimers();
});

test('what was typed for a job that was made here follows it to its number, also while its form is open', async () => {
  const show = async (keptAs: string) => {
    modals.closeAll();
    const values = [{ text: 'Street', value: 'rcdesc' }] as const;
    void dynamicModal.open<Remcost>({
      title: 'Add',
      table: 'Remcost',
      item: {},
      draftKey: keptAs,
      values: [...values],
    });
    await vi.waitUntil(() => openModals().length);
    return vi.mocked(formView).mock.lastCall![0];
  };
  const first = await show('receipt 999998 ');
  await first.enter(first.entries[0]!, '77 Contact');
  renumberJob('999998', 'R7');
  // Of a restart, only what is stored is left.
  events.emit('sessionReset');
  expect((await show('receipt R7 ')).get('rcdesc')).toBe('77 Contact');
  renumberJob('R7', 'R8');
  const open = vi.mocked(formView).mock.lastCall![0];
  await open.enter(open.entries[0]!, '77 Contact Rd');
  expect((await show('receipt R8 ')).get('rcdesc')).toBe('77 Contact Rd');
  events.emit('sessionReset');
  expect((await show('receipt R7 ')).get('rcdesc')).toBe('');
});
