import { beforeEach, expect, test } from 'vitest';
import { current } from '#session/current';
import { database } from '../database';
import { recordServerNumber } from '../reading/jobNumbers';

const readLog = () => database.qp({ query: 'SELECT stable, sid, sfk, sstatus, sdata FROM Sync ORDER BY tableID' });

/** Creates an entry of the change log. `changeLog.ts` explains its columns. */
const createEntry = (stable: string, sid: number, sfk: string, sstatus: string, sdata = '') => ({
  stable,
  sid: String(sid),
  sfk,
  sstatus,
  sdata,
});

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
});

test('saved rows are stored, added to the change log and counted as pending', async () => {
  const [item = 0, other = 0] = await database.save('Remcost', [
    { rpidnumber: '1234', rcdesc: "Jo's chair" },
    { rpidnumber: '1234', rcdesc: 'Lamp', tableID: -1 },
  ]);
  await database.save('Remcost', { tableID: item, rcdesc: 'Armchair', rcqty: 2, rpidnumber: '1234' });
  await database.save('Remcost', { tableID: other, RCDESC: 'Lamp', rcroom: 'Hall' } as object);
  expect(await database.q({ table: 'Remcost', order: 'tableID' })).toMatchObject([
    { tableID: item, groupId: '1', rcdesc: 'Armchair', rcqty: '2', rcroom: '' },
    { tableID: other, rcdesc: 'Lamp', rcroom: 'Hall' },
  ]);
  expect(await readLog()).toEqual([
    createEntry('Remcost', item, '1234', 'A'),
    createEntry('Remcost', other, '1234', 'A'),
    createEntry('Remcost', item, '1234', 'M', 'rcdesc,rcqty,lastupdated'),
    createEntry('Remcost', other, '1234', 'M', 'rcroom,lastupdated'),
  ]);
  expect(current.syncCount).toBe(4);
});

test('rows that the server does not need are not added to the change log, and events are not counted', async () => {
  await database.save('Event', { enumber: '1234' });
  await database.save('Remcost', { rpidnumber: '1234' }, { bypass: true });
  await database.save('CostInvoice', { rpidnumber: '1234' });
  expect(await readLog()).toEqual(
    [createEntry('Event', expect.anything() as never, '1234', 'A')].map((entry) => ({
      ...entry,
      sid: expect.any(String),
    })),
  );
  expect(current.syncCount).toBe(0);
});

test('if one of several rows cannot be saved, none is stored or logged, and the caller gets an error', async () => {
  const [id = 0] = await database.save('Remcost', { rpidnumber: '1234', rcdesc: 'Chair' });
  await database.del('Remcost', id);
  const stateBefore = { log: await readLog(), count: current.syncCount };
  const rows = [{ rcdesc: 'Bed' }, { tableID: id, rcdesc: 'Sofa' }];
  await expect(database.save('Remcost', rows)).rejects.toThrow('The record is no longer on this device.');
  await expect(database.save('Remcost', rows, { bypass: true })).rejects.toThrow('no longer');
  await expect(database.saveAll({ Remcost: [{ rcdesc: 'Bed' }], Nothing: [{}] } as object)).rejects.toThrow('Nothing');
  expect(await database.recordCount('Remcost')).toBe(0);
  expect({ log: await readLog(), count: current.syncCount }).toEqual(stateBefore);
});

test('dependent rows are stored together with the change, or nothing is stored', async () => {
  const [job = 0] = await database.save('Removal', { rnumber: '1234', rlast: 'Old' }, { bypass: true });
  const [contact = 0] = await database.save('Custcon', { rpidnumber: '1234', ccname: 'Old' }, { bypass: true });
  const renameJobAndContacts = (name: string, ...contacts: number[]) => {
    const dependentRows = { Custcon: contacts.map((tableID) => ({ tableID, ccname: name })) };
    return database.save('Removal', { tableID: job, rlast: name }, { dependentRows });
  };
  expect(await renameJobAndContacts('New', contact)).toEqual([job]);
  await expect(renameJobAndContacts('Newer', contact, 999)).rejects.toThrow('no longer on this device');
  expect(await database.q({ table: 'Removal' })).toMatchObject([{ rlast: 'New' }]);
  expect(await database.q({ table: 'Custcon' })).toMatchObject([{ ccname: 'New' }]);
  expect((await readLog()).map(({ stable }) => stable)).toEqual(['Removal', 'Custcon']);
});

test('the log keeps the keys of a deleted row, and its row ID is never used again', async () => {
  const [id = 0] = await database.save('Custcon', { ccid: '77', rpidnumber: '1234' }, { bypass: true });
  const [localOnly = 0] = await database.save('Custcon', { ccsyncstatus: 'I' }, { bypass: true });
  expect(await database.del('Custcon', String(id))).toBe(1);
  expect(await database.del('Custcon', localOnly)).toBe(1);
  expect(await database.del('Custcon', '')).toBe(0);
  const keys = '{"groupId":"1","ccid":"77","rpidnumber":"1234","ccsyncstatus":""}';
  expect(await readLog()).toEqual([createEntry('Custcon', id, '1234', 'D', keys)]);
  expect(current.syncCount).toBe(1);
  await database.deleteData(true);
  expect(await database.save('Custcon', { ccid: '78' })).toEqual([localOnly + 1]);
});

test('reference data is stored in a database of its own, but its changes are logged in that of the user', async () => {
  const [id = 0, next = 0] = await database.save('Code', [{ ccode: 'A' }, { ccode: 'B' }]);
  await database.save('Code', { tableID: id, cdesc: 'Apple' });
  await database.del('Code', next);
  await expect(database.save('Code', { tableID: next, cdesc: 'Pear' })).rejects.toThrow('no longer');
  expect(await database.q({ table: 'Code', fields: ['tableID', 'ccode', 'cdesc'] })).toEqual([
    { groupId: '1', tableID: id, ccode: 'A', cdesc: 'Apple' },
  ]);
  const keys = '{"groupId":"1","rowid":"","csyncstatus":""}';
  expect(await readLog()).toEqual([
    createEntry('Code', id, '', 'A'),
    createEntry('Code', next, '', 'A'),
    createEntry('Code', id, '', 'M', 'cdesc,lastupdated'),
    createEntry('Code', next, '', 'D', keys),
  ]);
});

test('rows of several tables are saved in the right databases, and keep their server keys', async () => {
  const [id = 0] = await database.save('Custcon', { ccid: '77', rpidnumber: '1234' }, { bypass: true });
  await database.saveAll({ Code: [{ ccode: 'SET' }], Custcon: [{ tableID: id, ccid: '' }, { cctype: 'Uplift' }] });
  expect(await database.q({ table: 'Custcon', order: 'tableID' })).toMatchObject([{ ccid: '77' }, { ccid: '' }]);
  expect((await readLog()).map(({ stable, sstatus }) => `${stable} ${sstatus}`)).toEqual([
    'Code A',
    'Custcon M',
    'Custcon A',
  ]);
});

test('received rows do not overwrite pending changes', async () => {
  const [edited = 0, added = 0, acknowledged = 0] = await database.save(
    'Removal',
    [{ rnumber: '1001', rlast: 'Old' }, {}, { rnumber: '1003' }],
    { bypass: true },
  );
  await database.save('Removal', { tableID: edited, rlast: 'Mine' });
  await database.save('Removal', { tableID: acknowledged, rlast: 'Mine' });
  await database.qp({ query: "INSERT INTO Sync (stable, sid, sstatus) VALUES ('Removal', ?, 'A')", values: [added] });
  const [, settledChange] = await database.qp<{ tableID: number }>({
    query: 'SELECT tableID FROM Sync ORDER BY tableID',
  });
  await database.saveReceived(
    {
      Removal: [edited, added, acknowledged].map((tableID) => ({
        tableID,
        rnumber: '2001',
        rlast: 'Office',
        rtype: 'Dom',
      })),
      Remcost: [{ rcdesc: 'Chair', rcautocreate: null }, { rcroom: 'Hall' }],
      Code: [{ ccode: 'A1' }],
    },
    { obsoleteChangeIds: [settledChange!.tableID], userStatementsAfter: [{ sql: "UPDATE Removal SET rbrch = 'X'" }] },
  );
  expect(await database.q({ table: 'Removal', order: 'tableID' })).toMatchObject([
    { rnumber: '2001', rlast: 'Mine', rtype: 'Dom', rbrch: 'X' },
    { rnumber: '2001', rlast: '', rtype: '' },
    { rnumber: '2001', rlast: 'Office', rtype: 'Dom' },
  ]);
  const isNotCalculated = [{ name: 'rcautocreate', op: 'neq', val: 'Y' }] as const;
  expect(await database.q({ table: 'Remcost', conditions: isNotCalculated })).toHaveLength(2);
  expect(await readLog()).toHaveLength(2);
  expect(current.syncCount).toBe(1);
});

test('a single row can be left out of the change log', async () => {
  const [, logged = 0] = await database.save('File', [{ fitype: 'Signature', _bypass: true }, { fitype: 'Photo' }]);
  expect(await readLog()).toEqual([createEntry('File', logged, '', 'A')]);
});

test.each([
  ['as a single row', (row: object) => database.save('Remcost', row)],
  ['in a set of tables', (row: object) => database.saveAll({ Remcost: [row] })],
])('a row with a temporary number is stored under the latest number, if it is saved %s', async (_, save) => {
  recordServerNumber('-123456789012', '4711');
  await save({ rcdesc: 'Ann Brown', ddid: '-123456789012' });
  expect(
    await database.q({ table: 'Remcost', conditions: [{ name: 'rcdesc', op: 'eq', val: 'Ann Brown' }] }),
  ).toMatchObject([{ ddid: '4711' }]);
});
