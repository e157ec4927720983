import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import type { JobLine } from '#database/rows';
import { remcost } from '../remcost';
import { configureOffice, prepareTestDevice, readChangeLog } from '../remcost.fixture';
import { createHighestNumberQuery } from './itemNumbers';
import type { InventoryAddWrapper } from './itemRequest';

beforeEach(prepareTestDevice);

const numbering = { UseAutoInventoryNumbers: 'Yes' };
const chair = { ctype: 'Furniture', ccode: 'CH', cdesc: 'Chair' };

const readLines = () => remcost.get({}, { order: 'tableID' });
const readNumbers = async () => (await readLines()).map(({ rcno }) => rcno);

async function addOne(request: InventoryAddWrapper): Promise<JobLine> {
  const [id] = await remcost.add(request);
  return (await remcost.getByTid(id))[0]!;
}

test('items added by quick taps get different numbers, which continue those of their destination', async () => {
  configureOffice(numbering);
  await remcost.save([
    { rpidnumber: '1234', rctype: 'Furniture', rcactuals: 'A', rcto: 'Store', rcno: '9' },
    { rpidnumber: '1234', rctype: 'Packing', rcactuals: 'A', rcto: 'Store', rcno: '12A' },
    { rpidnumber: '1234', rctype: 'Object', rcactuals: 'A', rcno: '20' },
    { rpidnumber: '1234', rctype: 'Furniture', rcactuals: 'E', rcto: 'Store', rcno: '30' },
    { rpidnumber: '1234', rctype: 'Vehicle', rcactuals: 'A', rcto: 'Store', rcno: '40' },
    { rpidnumber: '999', rctype: 'Furniture', rcactuals: 'A', rcto: 'Store', rcno: '50' },
  ]);
  const tap = () => remcost.add({ items: [chair], estAct: 'A', dest: 'Store' });
  await Promise.all([tap(), tap(), tap()]);
  expect((await readNumbers()).slice(6)).toEqual(['13', '14', '15']);
  expect(await remcost.nextNumber('1234', 'Store', 'A')).toBe(15);
  expect(await remcost.nextNumber('1234')).toBe(20);
  expect(await remcost.nextNumber('1234', 'Store', 'E')).toBe('');
  configureOffice({ ...numbering, InventoryUniqueNumber: 'YES' });
  await tap();
  expect((await readNumbers()).at(-1)).toBe('21');
});

test('numbering doesn’t continue from a barcode that was scanned into the field for the number', async () => {
  configureOffice(numbering);
  const scanned = { rpidnumber: '1234', rctype: 'Furniture', rcactuals: 'A', rcno: '340123456789012345' };
  await remcost.save([scanned, { ...scanned, rcno: '8' }]);
  expect(await addOne({ items: [chair], estAct: 'A' })).toMatchObject({ rcno: '9' });
  expect(JSON.stringify(await remcost.get({ rp: '1234' }))).toContain('Chair');
});

test.each([
  ['no', 'Remcost_NumberTo'],
  ['yes', 'Remcost_Number'],
])('the next number is found with an index (unique in the job: %s)', async (InventoryUniqueNumber, index) => {
  configureOffice({ InventoryUniqueNumber });
  const { query, values } = createHighestNumberQuery('1234', 'Store');
  const [plan] = await database.qp({ query: `EXPLAIN QUERY PLAN ${query}`, values });
  expect(plan?.detail).toContain(`${index} (`);
});

test.each<[string, Record<string, string>, InventoryAddWrapper, string[]]>([
  ['continue, also after an empty source', numbering, { items: [chair, null, chair], estAct: 'A' }, ['1', '3']],
  ['skip taken numbers', numbering, { startManual: 'Y', startNo: 99, numList: [100, 101] }, ['102', '103', '104']],
  [
    'continue after a long label',
    numbering,
    { items: [chair], startManual: 'Y', startNo: '340123450000000016' },
    ['340123450000000017'],
  ],
  ['start with the requested number', numbering, { forceNo: 7 }, ['7', '8', '9']],
  ['start with the requested number, even without automatic numbers', {}, { forceNo: '7' }, ['7', '8', '9']],
  ['are empty without automatic numbers', {}, {}, ['', '', '']],
  ['are empty in an estimate', numbering, { estAct: 'E' }, ['', '', '']],
  [
    'are kept for crew, and new for copies',
    numbering,
    { items: [{ ctype: 'Labour', cnumber: '45' }, { rcno: '8' }] },
    ['45', '2'],
  ],
  ['are copied in an estimate', numbering, { items: [{ rcno: '8' }], estAct: 'E' }, ['8']],
])('item numbers %s', async (_case, settings, request, expected) => {
  configureOffice(settings);
  await remcost.add({ items: [chair, chair, chair], estAct: 'A', ...request });
  expect(await readNumbers()).toEqual(expected);
});

test('an item gets its measures from the catalogue, and its room and destination from the screen', async () => {
  const entry = { ...chair, cmeters: '0.35', ckgs: '12', ccost: '150', cheight: '90', cspecial: 'Fragile' };
  const row = await addOne({ items: [entry], estAct: 'A', invent: 'Y', room: 'Hall', dest: 'Store', packer: 'Jo' });
  expect(row).toMatchObject({
    inid: 'CH',
    rctype: 'Furniture',
    rcdesc: 'Chair',
    rpidnumber: '1234',
    rcactuals: 'A',
    rcinvent: 'Y',
    rcroom: 'Hall',
    rcto: 'Store',
    rcpacker: 'Jo',
    rcspecial: 'Fragile',
    rcsyncstatus: 'A',
    ddid: '0',
    chid: '0',
    rcest: '1',
    rcact: '0',
    rcprice: '---',
    rcactrate: '0',
    rcinstotal: '150',
    rccube: '0.35',
    rccubetot: '0.35',
    rckgs: '12',
    rckgstotal: '12',
    rclbs: '26.46',
    rclbstotal: '26.46',
    rcheight: '90',
    rcwidth: '0',
  });
  expect(row.rcunique).toHaveLength(36);
  expect(await readChangeLog()).toMatchObject([{ sid: String(row.tableID), sstatus: 'A' }]);
});

test.each([
  [
    { ctype: 'Packing', cprice: '2.50', actual: 3 },
    { rcest: '1', rcact: '3', rcprice: '7.5', rcactrate: '2.50' },
  ],
  [{ ctype: 'Packing', cprice: '1.1', actual: 3 }, { rcprice: '3.3' }],
  [{ ctype: 'Packing', cprice: '0.00', actual: 3 }, { rcprice: '0' }],
  [
    { ctype: 'Packing', cprice: '---', qty: '0', actual: '1' },
    { rcest: '0', rcact: '1', rcprice: '---' },
  ],
  [
    { ctype: 'Packing', cprice: '4', qty: 2 },
    { rcest: '2', rcact: '0', rcprice: '8' },
  ],
  [
    { ctype: 'Crate', cprice: '4', qty: '0' },
    { rcprice: '0', rcactrate: '0' },
  ],
])('the price of %j', async (entry, expected) => {
  expect(await addOne({ items: [entry] })).toMatchObject(expected);
});

test('a copy gets all values but the ids, and doesn’t change its source', async () => {
  const columns = { rcdesc: 'Sofa', rcroom: 'Hall', rclot: 'Red', rcpacktype: 'Carton', rcunique: 'x', rcid: '5' };
  await remcost.save({ ...columns, riid: '6', rcdateiso: '2024-03-07', rcno: '4', rcest: '2' });
  const [source] = await readLines();
  configureOffice({}, { MonthFirst: 'y' });
  const copy = await addOne({ items: [source!], estAct: 'A', room: 'Kitchen', date: '01/01/24' });
  expect(copy).toMatchObject({ rcdesc: 'Sofa', rcroom: 'Hall', rclot: 'Red', rcpacktype: 'Carton', rcest: '2' });
  expect(copy).toMatchObject({ rcdate: '03/07/24', rcdateiso: '2024-03-07', rcno: '4', rcid: '', riid: '' });
  expect(copy.rcunique).not.toBe('x');
  expect(await addOne({ items: [source!], estAct: 'E' })).toMatchObject({ rcpacktype: '', rclot: 'Red' });
  expect((await readLines())[0]).toEqual(source);
});

test('a date in the company’s format is stored in this format and as an ISO date', async () => {
  expect(await addOne({ items: [chair], date: '05/03/24' })).toMatchObject({ rcdateiso: '2024-03-05' });
});

const packing = [
  { ctype: 'Packing', ccode: 'C', cdesc: 'Carton', ccarton: 'Y', cmeters: '0.10', cshort: 'CTN' },
  { ctype: 'Packing', ccode: 'P', cdesc: 'Tape', cpackvolused: '0.5' },
];

test.each([
  ['C,,2,P,T,0', {}, 'Carton (2),Tape (0.10)', 'C,2,P,0.10', '', '0.20'],
  ['P,,0,C,X,2', {}, 'Tape (0.50)', 'P,0.50', '', '1'],
  ['C,,,GONE,,-1', {}, 'Carton (1), (1)', 'C,1,GONE,1', '', '0.10'],
  ['', {}, '', '', '', '1'],
  ['C,,2', { MultiplePack: 'N' }, 'Carton', '', '3', '1'],
])('an estimated item is packed as proposed: "%s" %j', async (list, parameters, type, packs, quantity, cube) => {
  configureOffice({}, parameters, packing);
  const entry = { ...chair, cmeters: '1', cpacktypelist: list, cdefpack: 'ctn', cpackused: '3' };
  expect(await addOne({ items: [entry], estAct: 'E' })).toMatchObject({
    rcpacktype: type,
    rcpacktypelist: packs,
    rcpackqty: quantity,
    rccube: cube,
    rccubetot: cube,
  });
});

test.each(['', '0', '0.00'])(
  'with only one material for each item, a proposed quantity of "%s" means 1',
  async (cpackused) => {
    configureOffice({}, { MultiplePack: 'N' }, packing);
    const item = await addOne({ items: [{ ...chair, cdefpack: 'CTN', cpackused }], estAct: 'E' });
    expect(item).toMatchObject({ rcpacktype: 'Carton', rcpackqty: '1' });
  },
);

test('the next item takes over values from the last one, unless the settings say otherwise', async () => {
  const preserved = { rcpacker: 'Jo', rcpackshortcut: 'Wrap', rctag: '5', rclot: '', rcbarcode: '77' };
  const add = async (request: InventoryAddWrapper) => {
    const [id] = await remcost.add({ items: [chair], packer: 'Al', ...request }, preserved);
    return (await remcost.getByTid(id))[0];
  };
  expect(await add({})).toMatchObject({ rcpacker: 'Jo', rcpackshortcut: 'Wrap', rctag: '5', rcbarcode: '77' });
  configureOffice({ InvAddClearPackAndPackMethod: 'Yes' });
  expect(await add({ forceType: 'Object', estAct: 'E' })).toMatchObject({
    rctype: 'Object',
    rcpacker: 'Al',
    rcpackshortcut: '',
    rctag: '5',
    rcbarcode: '',
  });
});

test('a work of art gets no pack method, because it has its container in this column', async () => {
  const items = [{ cdesc: 'Vase' }, { cdesc: 'Picture', rcpackshortcut: '30002P' }];
  await remcost.add({ forceType: 'Object', packMethod: 'DIS', items }, { rcpackshortcut: 'PBO' });
  expect((await remcost.get()).map(({ rcpackshortcut }) => rcpackshortcut)).toEqual(['', '30002P']);
});

test('an empty request adds nothing, and with "bypass" new items are not sent to the server', async () => {
  expect(await remcost.add({})).toEqual([]);
  expect(await remcost.add({ items: [] })).toEqual([]);
  expect(await remcost.add({ items: [chair], bypass: true })).toHaveLength(1);
  expect(await readChangeLog()).toEqual([]);
});
