import { beforeEach, expect, test, vi } from 'vitest';
import { database } from '#database/database';
import { sql } from '#device/sql/sql';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { databaseChannel } from '../../../../tests/support/setup';
import { code } from '../codes/code';
import { remcost } from './remcost';
import { prepareTestDevice, readChangeLog } from './remcost.fixture';

const today = '07/03/24';

beforeEach(async () => {
  await prepareTestDevice();
  bb.clear();
  const menuEntry = (cprogram: string, ccode: string, cdesc: string) => ({ ctype: 'Menu', cprogram, ccode, cdesc });
  await code.save(
    [
      { ...menuEntry('Daily', 'V', 'Vehicle check'), cdefault: 'Truck' },
      menuEntry('Daily', 'N', ''),
      menuEntry('Daily', 'W', 'Vehicle check'),
      menuEntry('Jobs', 'I', 'Inventory'),
    ],
    { bypass: true },
  );
});

const readTasks = () => remcost.get({ type: 'Menu' }, { order: 'tableID' });
const readStatuses = async () =>
  (await readTasks()).map(({ rcmenutype, rpidnumber, rcstatus }) => rcmenutype + rpidnumber + rcstatus);

test('the tasks of a day and of a job are created only once', async () => {
  await Promise.all([remcost.tasks(), remcost.tasks()]);
  await remcost.tasks('1234', '5');
  await remcost.tasks('1234', '5');
  await remcost.tasks('1235', '6');
  expect(await readStatuses()).toEqual(['V', 'I1234', 'I1235']);
  expect((await readTasks())[0]).toMatchObject({
    rctable: 'Daily Task',
    rcdesc: 'Vehicle check',
    rcmenutypecode: 'Truck',
    rcno: 'Kim',
    payid: '7',
    rcdate: today,
    rcdateiso: '2024-03-07',
    rcstatus: '',
  });
  vi.setSystemTime(new Date(2024, 2, 8, 6));
  await remcost.tasks();
  current.user = { ...current.user, cdesc: '' };
  await remcost.tasks('1236');
  expect(await readTasks()).toHaveLength(4);
  expect(await readChangeLog()).toEqual([]);
});

test('leaving the page of a task finishes the task and calls the callback', async () => {
  await remcost.tasks('1233', '4');
  await remcost.tasks('1234', '5');
  const reload = vi.fn();
  const opening = remcost.updateTask('I', today, 'S', reload, 'Jobs');
  // The page may be left before the task is even written.
  const leaving = remcost.confirmTask(false, 'Jobs', { type: 'hide' });
  await opening;
  await leaving;
  expect(await readStatuses()).toEqual(['I1233', 'I1234Y']);
  expect(reload).toHaveBeenCalledOnce();
  expect((['MenuCode', 'MenuDate', 'MenuDesc', 'MenuFunc'] as const).map((key) => bb.get(key))).toEqual([
    '',
    '',
    '',
    '',
  ]);
  await remcost.confirmTask();
  expect(reload).toHaveBeenCalledOnce();
});

test('leaving a page finishes only the task of this page', async () => {
  await remcost.tasks();
  await remcost.tasks('1234', '5');
  await remcost.updateTask('V', today, 'S');
  expect([bb.get('MenuCode'), bb.get('MenuDate'), bb.get('MenuDesc')]).toEqual(['V', today, 'Vehicle check']);
  await remcost.updateTask('none', today, 'S');
  await remcost.confirmTask();
  await remcost.updateTask('I', today, 'S');
  await remcost.confirmTask(true, undefined, true);
  await remcost.confirmTask();
  expect(await readStatuses()).toEqual(['VS', 'I1234S']);
  current.user = { ...current.user, payid: '8' };
  await remcost.updateTask('V', today);
  expect(await readStatuses()).toEqual(['VS', 'I1234S']);
});

test('a task that the office renames during the day is not created again', async () => {
  await remcost.tasks();
  const [check] = await code.getByCode('Menu', 'V');
  await code.save({ tableID: check?.tableID, cdesc: 'Truck check' }, { bypass: true });
  await remcost.tasks();
  expect(await readStatuses()).toEqual(['V']);
});

test('with two jobs on the same day, leaving a page finishes the task of the job for which it was opened', async () => {
  await remcost.tasks('1233', '4');
  await remcost.tasks('1234', '5');
  await remcost.updateTask('I', today, 'S', undefined, 'Jobs');
  current.removal = { ...current.removal, rnumber: '1233' };
  await remcost.confirmTask();
  expect(await readStatuses()).toEqual(['I1233', 'I1234Y']);
});

test('reading the tasks of a day, or a row by its key, uses an index instead of scanning all lines', async () => {
  const queries = new Set<string>();
  sql.setChannel((op, ...args) => {
    const [, batch] = args as [string, { sqlTexts: string[] }?];
    for (const text of batch?.sqlTexts ?? []) if (/^SELECT.* FROM Remcost/s.test(text)) queries.add(text);
    return databaseChannel(op, ...args);
  });
  await remcost.tasks();
  for (const name of ['rcid', 'riid', 'rcunique'] as const) {
    await remcost.get({ conditions: [{ name, op: 'in', val: ['1', '2'] }] });
  }
  sql.setChannel(databaseChannel);
  expect(queries.size).toBe(4);
  for (const text of queries) {
    const plan = await database.qp<{ detail: string }>({ query: `EXPLAIN QUERY PLAN ${text}` });
    expect(plan.map(({ detail }) => detail).join()).not.toContain('SCAN Remcost');
  }
});
