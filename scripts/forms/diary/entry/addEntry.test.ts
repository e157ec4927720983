import { expect, test } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import type { Code } from '#database/rows';
import { diary } from '#records/diary/diary';
import { configureOffice, prepareTestDevice } from '#records/items/remcost.fixture';
import { tasksForm } from '../tasks/tasksForm';
import { addEntry } from './addEntry';

test('a new entry is of the action that was picked, also where another branch has one of the same name', async () => {
  await prepareTestDevice();
  const actions = { CRATE: 'O, A', CRATE2: 'W' };
  const codes = Object.entries(actions).map(([ccode, cdiary]) => ({
    ccode,
    cdiary,
    ctype: 'Action',
    cdesc: 'Crating',
  }));
  configureOffice({}, {}, codes);
  fillInNextForm({}, async (form) => {
    const pick = form.entries[0]?.field.lookup?.func as unknown as (chosen: { row: Partial<Code> }) => string;
    form.set('dddesc', pick({ row: { ...codes[0], ckeyaction: 'Crating' } }));
  });
  await addEntry([], { rpidnumber: '1234' });
  expect(await diary.get({ rp: '1234' })).toMatchObject([{ dddesc: 'Crating', ddtype: 'CRATE', dddiary: 'OA' }]);
});

test('a task that is added on the Tasks page stands in its list', async () => {
  await prepareTestDevice();
  fillInNextForm({ dddesc: 'Order foam' });
  await tasksForm.commands.find(({ text }) => text === 'Add')?.run();
  expect(tasksForm.tasks.rows.map(({ dddesc }) => dddesc)).toEqual(['Order foam']);
});
