import { expect, test } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import type { ReferenceData } from '#database/rows';
import { diary } from '#records/diary/diary';
import { configureOffice, prepareTestDevice } from '#records/items/remcost.fixture';
import { tasksForm } from '../tasks/tasksForm';
import { addDiaryEntry } from './addEntry';

test('a new entry gets the type of the selected action, even if another branch has an action with the same name', async () => {
  await prepareTestDevice();
  const diariesByAction = { CRATE: 'O, A', CRATE2: 'W' };
  const codes = Object.entries(diariesByAction).map(([ccode, cdiary]) => ({
    ccode,
    cdiary,
    ctype: 'Action',
    cdesc: 'Crating',
  }));
  configureOffice({}, {}, codes);
  fillInNextForm({}, async (form) => {
    const selectAction = form.entries[0]?.field.lookup?.func as unknown as (answer: {
      row: Partial<ReferenceData>;
    }) => string;
    form.set('dddesc', selectAction({ row: { ...codes[0], ckeyaction: 'Crating' } }));
  });
  await addDiaryEntry([], { rpidnumber: '1234' });
  expect(await diary.get({ rp: '1234' })).toMatchObject([{ dddesc: 'Crating', ddtype: 'CRATE', dddiary: 'OA' }]);
});

test('a task that is added on the page of the tasks appears in its list', async () => {
  await prepareTestDevice();
  fillInNextForm({ dddesc: 'Order foam' });
  await tasksForm.commands.find(({ text }) => text === 'Add')?.run();
  expect(tasksForm.tasks.rows.map(({ dddesc }) => dddesc)).toEqual(['Order foam']);
});
