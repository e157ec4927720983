import { describe, expect, test } from 'vitest';
import { sync } from '#core/sync/sync';
import { database, type TableName } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import { addChair, JOB, readStoredJob, readStoredLine, startDeviceWithJobs } from '../testDevice';

/*
 * When rows come from the office, the device has to find the same rows in its own database. These tests make sure that
 * it doesn't mistake a row for a similar one.
 */

const device = await startDeviceWithJobs(JOB);

const readLocalRows = <T extends TableName>(table: T, column: string, val: string) =>
  database.q({ table, conditions: [{ name: column as never, op: 'eq', val }] });

const receiveUpdates = () => device.send({ rpidnumber: JOB, receiveOnly: true });

/** The `error` of a fault is the text of the next reply, which can also contain rows. */
async function receiveRows(rowsByTable: object) {
  await device.simulateFault({ error: JSON.stringify(rowsByTable) });
  expect(await device.send()).toBe(true);
}

describe('rows that are similar stay separate', () => {
  test('two contacts with the same name, one of them without a first name', async () => {
    await database.save('Custcon', { rpidnumber: JOB, ccname: 'Probe', ccfirst: 'Ann' });
    await device.send();
    const [tableID] = await database.save('Custcon', { rpidnumber: JOB, ccname: 'Probe' });
    await device.send();
    await database.save('Custcon', { tableID, ccfirst: 'Tom' });
    await device.send();
    const bothContacts = [{ ccfirst: 'Ann' }, { ccfirst: 'Tom' }];
    expect(await readLocalRows('Custcon', 'ccname', 'Probe')).toMatchObject(bothContacts);
    expect(await device.officeRows('Custcon', { ccname: 'Probe' })).toMatchObject(bothContacts);
  });

  test.each([{}, { down: true }, { lose: true }, { plain: true }])(
    'two equal costs, even if sending them has the fault %o',
    async (fault) => {
      for (const _ of [1, 2]) {
        await database.save('Costs', { rpidnumber: JOB, costsdesc: 'Toll' });
        await device.simulateFault(fault);
        await device.send();
        await receiveUpdates();
        await device.send();
      }
      expect(await readLocalRows('Costs', 'costsdesc', 'Toll')).toHaveLength(2);
      expect(await device.officeRows('Costs', { costsdesc: 'Toll' })).toHaveLength(2);
    },
  );

  test('a new job and an existing one for a customer of the same name', async () => {
    const [tableID] = await database.save('Removal', { rnumber: '999999', rlast: 'Hartmann' });
    const itemId = await addChair('u-1', { rpidnumber: '999999' });
    await device.simulateFault({ down: true });
    await device.send();
    await receiveUpdates();
    expect(await readStoredJob('999999')).toMatchObject({ tableID });
    await device.send();
    expect((await readStoredLine(itemId))?.rpidnumber).not.toBe(JOB);
    expect(await device.officeRows('Reminvent', { rcunique: 'u-1', rpidnumber: JOB })).toEqual([]);
  });

  test('an item and its copy that has the same client ID', async () => {
    await addChair('u-2');
    await device.send();
    const copyId = await addChair('u-2', { rcdesc: 'Stool' });
    await receiveUpdates();
    expect(await readStoredLine(copyId)).toMatchObject({ riid: '', rcdesc: 'Stool' });
    expect(await device.pendingChanges()).toMatchObject([{ sid: String(copyId), sstatus: 'A' }]);
  });
});

test.each<[TableName, string, string]>([
  ['Diary', 'dddesc', 'E-mail to the customer'],
  ['Custcon', 'ccname', 'Moreau'],
  ['Costs', 'costsdesc', 'Ferry'],
  ['File', 'fifilename', 'R10234-Photo-20261229080000123'],
])(
  'a new row of %s to which the office replies only "TRUE" is recognised when it comes later with its key',
  async (table, column, text) => {
    const [tableID] = await database.save(table, { rpidnumber: JOB, [column]: text } as never);
    await device.simulateFault({ plain: true, about: text });
    const send = () => sync.sendRequest({ silent: true, fileSync: table === 'File' }, 'withChanges');
    expect(await send()).toMatchObject({ outcome: 'done' });
    const officeRows = await device.officeRows(table, { [column]: text });
    await receiveRows({ [table]: officeRows });
    const key = syncTables[table]!.pk;
    expect(await readLocalRows(table, column, text)).toMatchObject([{ tableID, [key]: officeRows[0]![key] }]);
    // The office can only delete the row if the device has its key.
    await database.del(table, tableID!);
    await send();
    expect(await device.officeRows(table, { [column]: text })).toEqual([]);
  },
);

describe('a row is only recognised by its whole key', () => {
  const createCharge = (ciinv: string, ciddesc: string) => ({ rpidnumber: JOB, cidid: 'c-1', ciinv, ciddesc });

  test('charges of several invoices may have the same number', async () => {
    await receiveRows({ Custinvd: [createCharge('1', 'Van'), createCharge('2', 'Crew')] });
    await receiveRows({ Custinvd: [createCharge('2', 'Porters'), createCharge('3', 'Lift')] });
    const charges = await readLocalRows('Custinvd', 'cidid', 'c-1');
    expect(charges.map(({ ciddesc }) => ciddesc)).toEqual(['Van', 'Porters', 'Lift']);

    // The charge that was deleted here doesn't come back, and the others aren't mistaken for it.
    await database.del('Custinvd', charges[0]!.tableID);
    const reply = { Custinvd: [createCharge('1', 'Van'), createCharge('3', 'Hoist')] };
    await device.simulateFault({ error: JSON.stringify(reply) });
    await receiveUpdates();
    expect(await readLocalRows('Custinvd', 'cidid', 'c-1')).toMatchObject([
      { ciddesc: 'Porters' },
      { ciddesc: 'Hoist' },
    ]);
  });

  test('an item of the inventory may have the same number as another line of the job', async () => {
    const labourLine = { rpidnumber: JOB, rcid: '80001', riid: '80001', rcdesc: 'Labour' };
    const [labourId] = await database.save('Remcost', labourLine, { bypass: true });
    const itemId = await addChair('u-3');
    await receiveRows({ Reminvent: [{ tableID: itemId, riid: '80001' }] });
    await receiveRows({ Reminvent: [{ riid: '80001', rcdesc: 'Armchair' }] });
    expect([await readStoredLine(labourId!), await readStoredLine(itemId)]).toMatchObject([
      labourLine,
      { rcdesc: 'Armchair' },
    ]);
  });
});
