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
  const menu = (cprogram: string, ccode: string, cdesc: string) => ({ ctype: 'Menu', cprogram, ccode, cdesc });
  await code.save(
    [
      { ...menu('Daily', 'V', 'Vehicle check'), cdefault: 'Truck' },
      menu('Daily', 'N', ''),
      menu('Daily', 'W', 'Vehicle check'),
      menu('Jobs', 'I', 'Inventory'),
    ],
    { bypass: true },
  );
});

const rows = () => remcost.get({ type: 'Menu' }, { order: 'tableID' });
const states = async () =>
  (await rows()).map(({ rcmenutype, rpidnumber, rcstatus }) => rcmenutype + rpidnumber + rcstatus);

test('each day has its tasks once, and each job its own', async () => {
  await Promise.all([remcost.tasks(), remcost.tasks()]);
  await remcost.tasks('1234', '5');
  await remcost.tasks('1234', '5');
  await remcost.tasks('1235', '6');
  expect(await states()).toEqual(['V', 'I1234', 'I1235']);
  expect((await rows())[0]).toMatchObject({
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
  expect(await rows()).toHaveLength(4);
  expect(await readChangeLog()).toEqual([]);
});

test('a task that was opened is finished when its page is left, and its menu hears of it', async () => {
  await remcost.tasks('1233', '4');
  await remcost.tasks('1234', '5');
  const reload = vi.fn();
  const opened = remcost.updateTask('I', today, 'S', reload, 'Jobs');
  // The page may be left before the task is even written.
  const left = remcost.confirmTask(false, 'Jobs', { type: 'hide' });
  await opened;
  await left;
  expect(await states()).toEqual(['I1233', 'I1234Y']);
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

test('only the task of the page that is left is finished', async () => {
  await remcost.tasks();
  await remcost.tasks('1234', '5');
  await remcost.updateTask('V', today, 'S');
  expect([bb.get('MenuCode'), bb.get('MenuDate'), bb.get('MenuDesc')]).toEqual(['V', today, 'Vehicle check']);
  await remcost.updateTask('none', today, 'S');
  await remcost.confirmTask();
  await remcost.updateTask('I', today, 'S');
  await remcost.confirmTask(true, undefined, true);
  await remcost.confirmTask();
  expect(await states()).toEqual(['VS', 'I1234S']);
  current.user = { ...current.user, payid: '8' };
  await remcost.updateTask('V', today);
  expect(await states()).toEqual(['VS', 'I1234S']);
});

test('a task that the office renames during the day stays the same task', async () => {
  await remcost.tasks();
  const [check] = await code.getByCode('Menu', 'V');
  await code.save({ tableID: check?.tableID, cdesc: 'Truck check' }, { bypass: true });
  await remcost.tasks();
  expect(await states()).toEqual(['V']);
});

test('with two jobs in a day, a page that names no type finishes the task that was opened', async () => {
  await remcost.tasks('1233', '4');
  await remcost.tasks('1234', '5');
  await remcost.updateTask('I', today, 'S', undefined, 'Jobs');
  current.removal = { ...current.removal, rnumber: '1233' };
  await remcost.confirmTask();
  expect(await states()).toEqual(['I1233', 'I1234Y']);
});

test('neither the tasks of a day nor a row by its key is looked for among all items of the device', async () => {
  const asked = new Set<string>();
  sql.connect((op, ...args) => {
    const [, batch] = args as [string, { texts: string[] }?];
    for (const text of batch?.texts ?? []) if (/^SELECT.* FROM Remcost/s.test(text)) asked.add(text);
    return databaseChannel(op, ...args);
  });
  await remcost.tasks();
  for (const name of ['rcid', 'riid', 'rcunique'] as const) {
    await remcost.get({ conditions: [{ name, op: 'in', val: ['1', '2'] }] });
  }
  sql.connect(databaseChannel);
  expect(asked.size).toBe(4);
  for (const text of asked) {
    const plan = await database.qp<{ detail: string }>({ query: `EXPLAIN QUERY PLAN ${text}` });
    expect(plan.map(({ detail }) => detail).join()).not.toContain('SCAN Remcost');
  }
});
