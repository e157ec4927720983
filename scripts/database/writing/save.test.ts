import { beforeEach, expect, test } from 'vitest';
import { current } from '#session/current';
import { database } from '../database';
import { renumberJob } from '../reading/jobNumbers';

const log = () => database.qp({ query: 'SELECT stable, sid, sfk, sstatus, sdata FROM Sync ORDER BY tableID' });
const entry = (stable: string, sid: number, sfk: string, sstatus: string, sdata = '') => ({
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

test('a saved row stands there with its entry in the change log, and is counted', async () => {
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
  expect(await log()).toEqual([
    entry('Remcost', item, '1234', 'A'),
    entry('Remcost', other, '1234', 'A'),
    entry('Remcost', item, '1234', 'M', 'rcdesc,rcqty,lastupdated'),
    entry('Remcost', other, '1234', 'M', 'rcroom,lastupdated'),
  ]);
  expect(current.syncCount).toBe(4);
});

test('what the office need not know leaves no entry', async () => {
  await database.save('Event', { enumber: '1234' });
  await database.save('Remcost', { rpidnumber: '1234' }, { bypass: true });
  await database.save('CostInvoice', { rpidnumber: '1234' });
  expect(await log()).toEqual(
    [entry('Event', expect.anything() as never, '1234', 'A')].map((e) => ({ ...e, sid: expect.any(String) })),
  );
  expect(current.syncCount).toBe(0);
});

test('a failed save is no save: nothing is written, nothing counted, and the caller hears of it', async () => {
  const [id = 0] = await database.save('Remcost', { rpidnumber: '1234', rcdesc: 'Chair' });
  await database.del('Remcost', id);
  const before = { log: await log(), count: current.syncCount };
  const rows = [{ rcdesc: 'Bed' }, { tableID: id, rcdesc: 'Sofa' }];
  await expect(database.save('Remcost', rows)).rejects.toThrow('The record is no longer on this device.');
  await expect(database.save('Remcost', rows, { bypass: true })).rejects.toThrow('no longer');
  await expect(database.saveAll({ Remcost: [{ rcdesc: 'Bed' }], Nothing: [{}] } as object)).rejects.toThrow('Nothing');
  expect(await database.recordCount('Remcost')).toBe(0);
  expect({ log: await log(), count: current.syncCount }).toEqual(before);
});

test('rows that follow from a change are stored with it, or nothing is', async () => {
  const [job = 0] = await database.save('Removal', { rnumber: '1234', rlast: 'Old' }, { bypass: true });
  const [contact = 0] = await database.save('Custcon', { rpidnumber: '1234', ccname: 'Old' }, { bypass: true });
  const rename = (name: string, ...contacts: number[]) => {
    const following = { Custcon: contacts.map((tableID) => ({ tableID, ccname: name })) };
    return database.save('Removal', { tableID: job, rlast: name }, { dependentRows: following });
  };
  expect(await rename('New', contact)).toEqual([job]);
  await expect(rename('Newer', contact, 999)).rejects.toThrow('no longer on this device');
  expect(await database.q({ table: 'Removal' })).toMatchObject([{ rlast: 'New' }]);
  expect(await database.q({ table: 'Custcon' })).toMatchObject([{ ccname: 'New' }]);
  expect((await log()).map(({ stable }) => stable)).toEqual(['Removal', 'Custcon']);
});

test('a deleted row leaves its key in the log, and its row id is never used again', async () => {
  const [id = 0] = await database.save('Custcon', { ccid: '77', rpidnumber: '1234' }, { bypass: true });
  const [quiet = 0] = await database.save('Custcon', { ccsyncstatus: 'I' }, { bypass: true });
  expect(await database.del('Custcon', String(id))).toBe(1);
  expect(await database.del('Custcon', quiet)).toBe(1);
  expect(await database.del('Custcon', '')).toBe(0);
  const key = '{"groupId":"1","ccid":"77","rpidnumber":"1234","ccsyncstatus":""}';
  expect(await log()).toEqual([entry('Custcon', id, '1234', 'D', key)]);
  expect(current.syncCount).toBe(1);
  await database.deleteData(true);
  expect(await database.save('Custcon', { ccid: '78' })).toEqual([quiet + 1]);
});

test('codes live in their own file, their log entries with the user', async () => {
  const [id = 0, next = 0] = await database.save('Code', [{ ccode: 'A' }, { ccode: 'B' }]);
  await database.save('Code', { tableID: id, cdesc: 'Apple' });
  await database.del('Code', next);
  await expect(database.save('Code', { tableID: next, cdesc: 'Pear' })).rejects.toThrow('no longer');
  expect(await database.q({ table: 'Code', fields: ['tableID', 'ccode', 'cdesc'] })).toEqual([
    { groupId: '1', tableID: id, ccode: 'A', cdesc: 'Apple' },
  ]);
  const key = '{"groupId":"1","rowid":"","csyncstatus":""}';
  expect(await log()).toEqual([
    entry('Code', id, '', 'A'),
    entry('Code', next, '', 'A'),
    entry('Code', id, '', 'M', 'cdesc,lastupdated'),
    entry('Code', next, '', 'D', key),
  ]);
});

test('a set of several tables finds its databases, and leaves a row the key that the office gave it', async () => {
  const [id = 0] = await database.save('Custcon', { ccid: '77', rpidnumber: '1234' }, { bypass: true });
  await database.saveAll({ Code: [{ ccode: 'SET' }], Custcon: [{ tableID: id, ccid: '' }, { cctype: 'Uplift' }] });
  expect(await database.q({ table: 'Custcon', order: 'tableID' })).toMatchObject([{ ccid: '77' }, { ccid: '' }]);
  expect((await log()).map(({ stable, sstatus }) => `${stable} ${sstatus}`)).toEqual([
    'Code A',
    'Custcon M',
    'Custcon A',
  ]);
});

test('rows from the office leave edits alone that were not sent yet', async () => {
  const [edited = 0, made = 0, sent = 0] = await database.save(
    'Removal',
    [{ rnumber: '1001', rlast: 'Old' }, {}, { rnumber: '1003' }],
    { bypass: true },
  );
  await database.save('Removal', { tableID: edited, rlast: 'Mine' });
  await database.save('Removal', { tableID: sent, rlast: 'Mine' });
  await database.qp({ query: "INSERT INTO Sync (stable, sid, sstatus) VALUES ('Removal', ?, 'A')", values: [made] });
  const [, settled] = await database.qp<{ tableID: number }>({ query: 'SELECT tableID FROM Sync ORDER BY tableID' });
  await database.saveReceived(
    {
      Removal: [edited, made, sent].map((tableID) => ({ tableID, rnumber: '2001', rlast: 'Office', rtype: 'Dom' })),
      Remcost: [{ rcdesc: 'Chair', rcautocreate: null }, { rcroom: 'Hall' }],
      Code: [{ ccode: 'A1' }],
    },
    { settledChanges: [settled!.tableID], extraStatements: [{ sql: "UPDATE Removal SET rbrch = 'X'" }] },
  );
  expect(await database.q({ table: 'Removal', order: 'tableID' })).toMatchObject([
    { rnumber: '2001', rlast: 'Mine', rtype: 'Dom', rbrch: 'X' },
    { rnumber: '2001', rlast: '', rtype: '' },
    { rnumber: '2001', rlast: 'Office', rtype: 'Dom' },
  ]);
  const byHand = [{ name: 'rcautocreate', op: 'neq', val: 'Y' }] as const;
  expect(await database.q({ table: 'Remcost', conditions: byHand })).toHaveLength(2);
  expect(await log()).toHaveLength(2);
  expect(current.syncCount).toBe(1);
});

test('a single row can be kept from the office', async () => {
  const [, told = 0] = await database.save('File', [{ fitype: 'Signature', _bypass: true }, { fitype: 'Photo' }]);
  expect(await log()).toEqual([entry('File', told, '', 'A')]);
});

test.each([
  ['alone', (row: object) => database.save('Remcost', row)],
  ['with others', (row: object) => database.saveAll({ Remcost: [row] })],
])('what a window writes under an earlier number goes to the present one: saved %s', async (_, save) => {
  renumberJob('-123456789012', '4711');
  await save({ rcdesc: 'Ann Brown', ddid: '-123456789012' });
  expect(
    await database.q({ table: 'Remcost', conditions: [{ name: 'rcdesc', op: 'eq', val: 'Ann Brown' }] }),
  ).toMatchObject([{ ddid: '4711' }]);
});
