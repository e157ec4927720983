import { beforeEach, expect, test } from 'vitest';
import { remcost } from './remcost';
import { prepareTestDevice } from './remcost.fixture';
import type { ItemFilter } from './remcostTable';

beforeEach(prepareTestDevice);

const findItems = async (filter: ItemFilter) => (await remcost.get(filter)).map(({ rcdesc }) => rcdesc).join('');

test.each<[ItemFilter, string]>([
  [{}, 'cdab'],
  [{ dest: 'Blank' }, 'cd'],
  [{ dest: 'All', room: 'All' }, 'cdab'],
  [{ room: 'Hall' }, 'a'],
  [{ type: 'Furniture,Object' }, 'ca'],
  [{ type: 'Furniture' }, 'a'],
  [{ estAct: 'A' }, 'a'],
  [{ estAct: 'E' }, 'cdb'],
  [{ hideChecked: true, checkNumber: 3 }, 'cda'],
  [{ hideChecked: true }, 'cdb'],
  [{ hideChecked: false }, 'cdab'],
  [{ rp: '1', rpidnumber: '2' }, 'cab'],
  [{ dateisoblank: '2024-03-07', rp: '1' }, 'ca'],
  [{ start: '2024-03-07', end: '2024-03-07', dateField: 'rcdateiso' }, 'a'],
  [{ autocreate: false }, 'cda'],
  [{ reminvent: 'N' }, 'cdb'],
  [{ remcost: 'Y' }, 'cdb'],
  [{ diary: '77' }, 'd'],
  [{ special: true }, 'b'],
  [{ inid: 0 }, 'cdb'],
  [{ vSort: 'inid', rp: '1' }, 'bca'],
  [{ noSort: false }, 'abcd'],
  [{ noSort: true, getLast: 1 }, 'd'],
  [{ getLast: 1 }, 'c'],
  [{ forceSort: 'rctype desc, rcdesc' }, 'dcab'],
])('the filter %j finds these lines in this order', async (filter, expected) => {
  await remcost.save([
    { rcdesc: 'a', rpidnumber: '1', rcno: '9', rctype: 'Furniture', rcactuals: 'A', rcto: 'Store', rcroom: 'Hall' },
    { rcdesc: 'b', rpidnumber: '1', rcno: '10', rctype: 'Crate', rcactuals: 'E', rcto: 'Store', rcspecial: 'Glass' },
    { rcdesc: 'c', rpidnumber: '1', rcno: '', rctype: 'Object', rcmarkoff3: 'M' },
    { rcdesc: 'd', rpidnumber: '2', rcno: 'Kim', rctype: 'Vehicle', rcdiary: '76,77', rcdateiso: '2024-03-08' },
  ]);
  const [a, b] = await remcost.get({}, { order: 'tableID', fields: ['tableID'] });
  await remcost.save([
    { tableID: a?.tableID, rcmarkoff1: 'Y', rcinvent: 'Y', inid: '5', rcdateiso: '2024-03-07' },
    { tableID: b?.tableID, rcmarkoff3: 'Y', rcautocreate: 'Y', rcdateiso: '2024-03-06' },
  ]);
  expect(await findItems(filter)).toBe(expected);
});

test('lines can be read by their ids, and an empty id finds nothing', async () => {
  const [van = 0, driver = 0] = await remcost.save([
    { rcid: '8', rctype: 'Vehicle', rpidnumber: '1', ddid: '5' },
    { rcapplyid: '8', rctype: 'Labour', rcno: '45', rpidnumber: '1' },
    { rctype: 'Furniture', rpidnumber: '1' },
  ]);
  const ids = async (rows: Promise<{ tableID: number }[]>) => (await rows).map(({ tableID }) => tableID);
  expect(await ids(remcost.getByApplyid('8'))).toEqual([driver]);
  expect(await remcost.getByTids([driver, 999, van])).toMatchObject([{ tableID: driver }, undefined, { tableID: van }]);
  for (const readBy of [remcost.getByApplyid, remcost.getByTid, remcost.getByRp]) expect(await readBy('')).toEqual([]);
});
