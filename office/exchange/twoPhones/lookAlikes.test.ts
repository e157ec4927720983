import { describe, expect, test } from 'vitest';
import { sync } from '#core/sync/sync';
import { database, type TableName } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { addChair, JOB, readStoredJob, readStoredLine, startDeviceWithJobs } from '../testDevice';

const device = await startDeviceWithJobs(JOB);

const here = <T extends TableName>(table: T, name: string, val: string) =>
  database.q({ table, conditions: [{ name: name as never, op: 'eq', val }] });

const receive = () => device.send({ rpidnumber: JOB, receiveOnly: true });

async function hear(reply: object) {
  await device.simulateFault({ error: JSON.stringify(reply) });
  expect(await device.send()).toBe(true);
}

describe('rows that look alike stay apart', () => {
  test('a contact that says less than one that was sent before', async () => {
    await database.save('Custcon', { rpidnumber: JOB, ccname: 'Probe', ccfirst: 'Ann' });
    await device.send();
    const [tableID] = await database.save('Custcon', { rpidnumber: JOB, ccname: 'Probe' });
    await device.send();
    await database.save('Custcon', { tableID, ccfirst: 'Tom' });
    await device.send();
    const both = [{ ccfirst: 'Ann' }, { ccfirst: 'Tom' }];
    expect(await here('Custcon', 'ccname', 'Probe')).toMatchObject(both);
    expect(await device.officeRows('Custcon', { ccname: 'Probe' })).toMatchObject(both);
  });

  test.each([{}, { down: true }, { lose: true }, { plain: true }])('two equal costs, after %o', async (mischief) => {
    for (const _ of [1, 2]) {
      await database.save('Costs', { rpidnumber: JOB, costsdesc: 'Toll' });
      await device.simulateFault(mischief);
      await device.send();
      await receive();
      await device.send();
    }
    expect(await here('Costs', 'costsdesc', 'Toll')).toHaveLength(2);
    expect(await device.officeRows('Costs', { costsdesc: 'Toll' })).toHaveLength(2);
  });

  test('a new job for a customer of the same name', async () => {
    const [tableID] = await database.save('Removal', { rnumber: '999999', rlast: 'Hartmann' });
    const line = await addChair('u-1', { rpidnumber: '999999' });
    await device.simulateFault({ down: true });
    await device.send();
    await receive();
    expect(await readStoredJob('999999')).toMatchObject({ tableID });
    await device.send();
    expect((await readStoredLine(line))?.rpidnumber).not.toBe(JOB);
    expect(await device.officeRows('Reminvent', { rcunique: 'u-1', rpidnumber: JOB })).toEqual([]);
  });

  test('a copy of a line that has kept its mark', async () => {
    await addChair('u-2');
    await device.send();
    const copy = await addChair('u-2', { rcdesc: 'Stool' });
    await receive();
    expect(await readStoredLine(copy)).toMatchObject({ riid: '', rcdesc: 'Stool' });
    expect(await device.pendingChanges()).toMatchObject([{ sid: String(copy), sstatus: 'A' }]);
  });
});

test.each<[TableName, string, string]>([
  ['Diary', 'dddesc', 'E-mail to the customer'],
  ['Custcon', 'ccname', 'Moreau'],
  ['Costs', 'costsdesc', 'Ferry'],
  ['File', 'fifilename', 'R10234-Photo-20261229080000123'],
])('a row of %s that was answered with no more than "TRUE" comes back as itself', async (table, column, text) => {
  const [tableID] = await database.save(table, { rpidnumber: JOB, [column]: text } as never);
  await device.simulateFault({ plain: true, about: text });
  const send = () => sync.sendRequest({ silent: true, fileSync: table === 'File' }, 'withChanges');
  expect(await send()).toMatchObject({ outcome: 'done' });
  const there = await device.officeRows(table, { [column]: text });
  await hear({ [table]: there });
  const key = syncTables[table]!.pk;
  expect(await here(table, column, text)).toMatchObject([{ tableID, [key]: there[0]![key] }]);
  await database.del(table, tableID!);
  await send();
  expect(await device.officeRows(table, { [column]: text })).toEqual([]);
});

describe('half a key names no row', () => {
  const charge = (ciinv: string, ciddesc: string) => ({ rpidnumber: JOB, cidid: 'c-1', ciinv, ciddesc });

  test('lines of two invoices with one number', async () => {
    await hear({ Custinvd: [charge('1', 'Van'), charge('2', 'Crew')] });
    await hear({ Custinvd: [charge('2', 'Porters'), charge('3', 'Lift')] });
    const lines = await here('Custinvd', 'cidid', 'c-1');
    expect(lines.map(({ ciddesc }) => ciddesc)).toEqual(['Van', 'Porters', 'Lift']);

    await database.del('Custinvd', lines[0]!.tableID);
    await device.simulateFault({ error: JSON.stringify({ Custinvd: [charge('1', 'Van'), charge('3', 'Hoist')] }) });
    await receive();
    expect(await here('Custinvd', 'cidid', 'c-1')).toMatchObject([{ ciddesc: 'Porters' }, { ciddesc: 'Hoist' }]);
  });

  test('a line of the inventory and another item with its numbers', async () => {
    const item = { rpidnumber: JOB, rcid: '80001', riid: '80001', rcdesc: 'Labour' };
    const [labour] = await database.save('Remcost', item, { bypass: true });
    const tableID = await addChair('u-3');
    await hear({ Reminvent: [{ tableID, riid: '80001' }] });
    await hear({ Reminvent: [{ riid: '80001', rcdesc: 'Armchair' }] });
    expect([await readStoredLine(labour!), await readStoredLine(tableID)]).toMatchObject([
      item,
      { rcdesc: 'Armchair' },
    ]);
  });
});
