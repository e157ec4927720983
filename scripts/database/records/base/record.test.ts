import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { costs } from '../account/costs';
import { costsh } from '../account/costsh';
import { custinvd } from '../account/custinvd';
import { claimentity } from '../jobs/claimentity';
import { custcon } from '../jobs/custcon';
import { event } from '../messages/event';
import { omitBlank } from './filter';

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
});

type ContactFilter = Parameters<typeof custcon.wrapper>[0];

test.each<[string, ContactFilter, string[]]>([
  ['no key finds all rows', {}, ['a', 'b', 'c', 'd']],
  ['an undefined key ignores it', { type: undefined }, ['a', 'b', 'c', 'd']],
  ['an empty key finds nothing', { type: '' }, []],
  ['omitBlank ignores the empty keys', omitBlank({ rp: '', type: 'Delivery' }), ['b']],
  ['a job number finds its rows', { rp: '1' }, ['a', 'b', 'c']],
  ['two names for the job uses the first', { rp: '2', rpidnumber: '1' }, ['d']],
  ['a list of excluded values finds the others', { rp: '1', typeNot: 'Uplift,Delivery' }, ['c']],
  ['an excluded value also finds rows without a value', { isDSPNot: 'Y' }, ['a', 'b', 'd']],
  ['a number of rows finds the newest', { getLast: 2 }, ['d', 'c']],
  [
    'alternatives and a key needs both',
    { rp: '1', conditions: [[{ name: 'cctype', op: 'eq', val: 'Uplift' }], [{ name: 'ccisdsp', op: 'eq', val: 'Y' }]] },
    ['a', 'c'],
  ],
])('a filter with %s', async (_, filter, expected) => {
  await custcon.save([
    { ccid: 'a', rpidnumber: '1', cctype: 'Uplift' },
    { ccid: 'b', rpidnumber: '1', cctype: 'Delivery', ccisdsp: 'N' },
    { ccid: 'c', rpidnumber: '1', cctype: 'Broker', ccisdsp: 'Y' },
    { ccid: 'd', rpidnumber: '2', cctype: 'Uplift' },
  ]);
  expect((await custcon.get(filter)).map(({ ccid }) => ccid)).toEqual(expected);
});

test('a key that the table doesn’t have is an error', () => {
  expect(() => custcon.query({ start: '2026-05-01' })).toThrow('dateField');
  expect(() => custcon.query({ town: 'Hull' } as object)).toThrow('"town"');
});

test('an empty id finds nothing', async () => {
  await costsh.save({ rpidnumber: '', chid: '', chdesc: 'made on the device' });
  for (const blank of ['', undefined, null, 0]) {
    expect(await costsh.getByMid(blank)).toEqual([]);
    expect(await costsh.getByRp(blank)).toEqual([]);
    expect(await costsh.getByTid(blank)).toEqual([]);
  }
});

test('a received row is matched with the local row by its key, and never with another one', async () => {
  const [first, second] = await event.save([
    { eid: 'e1', enumber: '1234' },
    { eid: 'e2', enumber: '1234' },
  ]);
  await event.save({ enumber: '1234', ebrief: 'not sent yet' });
  const localIds = await event.findLocalIds(['e2', 'e1', 'e3', '']);
  expect([...localIds].sort()).toEqual([
    ['e1', first],
    ['e2', second],
  ]);
});

test('the lines of an invoice are numbered without gaps, and sorted by number', async () => {
  const codes = ['I', 'P', 'X'].map((cdisplaycode) => ({ cdisplaycode, ccode: cdisplaycode }));
  await custinvd.addCharges({ rpidnumber: '1', ciinv: 'A', chargeList: codes, seq: 9 });
  const lines = await custinvd.getByRp('1');
  expect(lines.map(({ rpdid, cidseq, cidqty }) => [rpdid, cidseq, cidqty])).toEqual([
    ['I', '9', '1'],
    ['X', '10', '0'],
  ]);
  expect(await custinvd.addCharges({ rpidnumber: '1' })).toEqual([]);
});

test('a charge that is added after midnight belongs to the working day before', async () => {
  const yesterday = dates.daysFromNow(-1);
  current.loginDate = dates.toLong(yesterday);
  await custinvd.addCharges({ rpidnumber: '1', ciinv: 'A', chargeList: [{ ccode: 'LIFT' }] });
  current.loginDate = '';
  expect(await custinvd.getByRp('1')).toMatchObject([
    { ciddate: dates.toLong(yesterday), ciddateiso: dates.toIso(yesterday) },
  ]);
});

test('rows can be read with only some columns, and in another order', async () => {
  await costs.addCosts({ rpidnumber: '1', chid: 'A', costsList: [{ cdesc: 'Van' }, { cdesc: 'Crew' }], seq: 10 });
  await costs.addCosts({ rpidnumber: '1', chid: 'A', costsList: [{ cdesc: 'Tape' }], seq: 2 });
  const lines = await costs.get({ chid: 'A' }, { fields: ['costsdesc'], intSort: 'costssort', order: 'intSort' });
  expect(lines).toEqual([
    { groupId: '1', costsdesc: 'Tape', intSort: 2 },
    { groupId: '1', costsdesc: 'Van', intSort: 10 },
    { groupId: '1', costsdesc: 'Crew', intSort: 11 },
  ]);
});

test('the person who has done a check is stored in all its rows, and in those on the screen', async () => {
  await claimentity.add({ custid: 'r1', credid: 'd1', compositeId: 'r1d1' });
  await claimentity.add({ custid: 'r2', credid: 'd1', compositeId: 'r2d1' });
  await claimentity.add({ custid: 'r1', credid: 'd2', compositeId: 'r1d2' });
  const rows = await claimentity.get({ custid: 'r1,r2,', credid: 'd1' });
  await claimentity.editClaimEntity(rows, { checkBy: 'JO', checkLocation: 'Truck' });
  expect(rows.map(({ clcheckby }) => clcheckby)).toEqual(['JO', 'JO']);
  expect((await claimentity.get()).map(({ clchecklocation }) => clchecklocation)).toEqual(['Truck', 'Truck', '']);
});
