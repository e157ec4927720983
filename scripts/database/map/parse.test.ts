/*
 * Checks the real data map and the code that turns rows into request XML. The file is read from
 * disk once, and `parse` loads its own copy before the first test, so the two can be compared and
 * most tests use either. The session state in `current` and `bb` is shared and never reset: the
 * serialisation test expects an empty position and vehicle, so it has to run before the last test,
 * which sets both.
 */
import { readFileSync } from 'node:fs';
import { beforeAll, expect, test, vi } from 'vitest';
import { bb } from '#session/bb';
import { blankUser, current } from '#session/current';
import { elementColumnPairs, includeRowIds, parseDataMap } from './dataMap';
import { parse } from './parse';
import { serializeRows } from './syncRequest';
import { canSync, syncTables, translateTableName } from './syncTables';

const map = parseDataMap(readFileSync('xml/datamap.xml', 'utf8'));
/**
 * Taking `map` out before `loadXml` has run is fine, because loading fills this same object
 * instead of replacing it.
 */
const { create, map: loadedMap } = parse;
const START = '<TQConnect><MessageType><Daskarel>';
const END = '</Daskarel></MessageType></TQConnect>';

beforeAll(() => parse.loadXml());

test('the loaded data map has all tables, columns and indexes of the file', () => {
  expect(loadedMap).toEqual(map);
  // `structuredClone` throws on functions, so this also proves that the map is plain data.
  expect(structuredClone(loadedMap)).toEqual(map);
  expect(Object.keys(map.tables)).toHaveLength(32);
  expect(map.indexes).toHaveLength(21);
  expect(map.indexes).toContainEqual({ Id: 'Type', Table: 'Remcost', Fields: 'rpidnumber, rctype' });
  expect(map.tables.Code).toMatchObject({ cdesc: 'CodeName' });
  // `map.tables` keeps one element name per column, but the pairs keep both, so a value of `cdesc`
  // is written twice.
  expect(elementColumnPairs(map, 'Code').filter(([, column]) => column === 'cdesc')).toHaveLength(2);
});

test('the user is told if the data map can’t be read', async () => {
  // Without the reset, the import would return the module that is already loaded, with the real
  // XML. `events` is imported again too, because the new `parse` emits on the new instance.
  vi.resetModules();
  vi.doMock('../../../xml/datamap.xml?raw', () => ({ default: '<DataMap>' }));
  const [newModule, { events }] = await Promise.all([import('./parse'), import('#session/events')]);
  const onNotice = vi.fn();
  events.on('notice', onNotice);
  await expect(newModule.parse.loadXml()).rejects.toThrow('unclosed tag');
  expect(onNotice.mock.lastCall?.[0]).toMatchObject({
    title: 'XML Error',
    params: expect.stringContaining('unclosed tag'),
  });
});

test('only an element that has a text and occurs once is a column', () => {
  const unusualMap =
    parseDataMap(`<DataMap><Table><Id>T</Id><Twice>a</Twice><Twice>b</Twice><Empty/><Plain no="1">c</Plain>
    <Index><Id>I</Id><Table>T</Table><Fields>c</Fields></Index></Table></DataMap>`);
  // `Twice` occurs twice and `Empty` has no text, so only `Plain` is left. An index inside a table
  // isn't read as an index.
  expect([unusualMap.tables, unusualMap.indexes]).toEqual([{ T: { c: 'Plain' } }, []]);
  expect(parseDataMap('<Other/>')).toMatchObject({ tables: {}, indexes: [] });
});

test('the columns that the synchronisation uses exist in their tables', () => {
  const itemColumns = { ...map.tables.Remcost, ...map.tables.Inventory };
  for (const [name, { pk, fk, status, date, time, token }] of Object.entries(syncTables)) {
    const columns = Object.keys(status === 'rcsyncstatus' ? itemColumns : map.tables[name]!);
    expect(columns).toEqual(expect.arrayContaining([...pk.split(','), ...(fk ? [fk] : []), status, date, time, token]));
  }
  expect(syncTables.Remcost?.ignore.join()).toBe(
    'rcid,riid,rcinvent,rpidnumber,tableID,rcsyncstatus,rcsyncdate,rcsynctime,rcsynctoken',
  );
  // `Reminvent` moves only one step, to `Inventory`. "constructor" shows that members inherited by
  // every object aren't mistaken for tables.
  expect(['Reminvent', 'Inventory', 'Chat', 'Chats', 'Removal', 'constructor'].map(translateTableName)).toEqual([
    'Inventory',
    'Remcost',
    'Chats',
    'Chat',
    'Removal',
    'constructor',
  ]);
  expect(['Reminvent', 'Remdetail', 'constructor'].map(canSync)).toEqual([true, false, false]);
});

test('a row is sent with the server’s names of its columns', () => {
  const records = {
    Removal: [{ groupId: '1', tableID: 12, rnumber: 'R1001', rname: 'Hill & Dale', rtcomment: 'up', rsyncstatus: 'M' }],
    Inventory: [{ tableID: 40, rcno: '7', rcdesc: 'Desk 50% oak', rcinvent: 'Y', rcid: null }],
    JobType: {},
  };
  // `rtcomment` belongs to two elements, so "up" appears twice, while `groupId` and `tableID` have
  // no element and are dropped.
  const jobXml = `<RNumber>R1001</RNumber><FromName>Hill &amp; Dale</FromName><AgentInstructions>up</AgentInstructions><ToComments>up</ToComments><SyncStatus>M</SyncStatus>`;
  const itemXml = '<Number>7</Number><Description>Desk 50&#37; oak</Description><IsReminvent>Y</IsReminvent>';
  expect(create(records, { User: 104, Jobs: { Type: 'x' } })).toContain(
    `${START}<User>104</User><Jobs><Type>x</Type></Jobs><Geo></Geo><Vehicle></Vehicle><Records><Removal>${jobXml}</Removal><Reminvent>${itemXml}`,
  );
  // With row IDs included, `tableID` gets an element and comes first, as in the row.
  expect(serializeRows(includeRowIds(map), records)).toContain('<Reminvent><tableID>40</tableID><Number>7');
});

test('every request contains the user, their position and their vehicle', () => {
  current.user = { ...blankUser(), ccode: 'JS', payid: '104' };
  current.vehicle = { ...blankUser(), cnumber: 'V7' };
  bb.set('mapGeoString', '51.5,-0.1');
  const details = '<Geo>51.5,-0.1</Geo><Vehicle>V7</Vehicle>';
  // An empty `User` counts as missing and becomes "104", while "9" below is kept. An empty record
  // set still gives a `Records` element, but `undefined` gives none.
  expect(create({}, { User: '' })).toBe(`${START}<User>104</User>${details}<Records></Records>${END}`);
  expect(create(undefined, { User: '9' })).toBe(`${START}<User>9</User>${details}${END}`);
  current.vehicle = blankUser();
  expect(create(undefined, {})).toBe(`${START}<User>104</User><Geo>51.5,-0.1</Geo><Vehicle></Vehicle>${END}`);
});
