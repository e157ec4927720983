import { readFileSync } from 'node:fs';
import { beforeAll, expect, test, vi } from 'vitest';
import { bb } from '#session/bb';
import { blankUser, current } from '#session/current';
import { elementColumnPairs, includeRowIds, parseDataMap } from './dataMap';
import { parse } from './parse';
import { serializeRows } from './syncRequest';
import { canSync, syncTables, translateTableName } from './syncTables';

const map = parseDataMap(readFileSync('xml/datamap.xml', 'utf8'));
const { create, map: loaded } = parse;
const open = '<TQConnect><MessageType><Daskarel>';
const close = '</Daskarel></MessageType></TQConnect>';

beforeAll(() => parse.loadXml());

test('app and office read the same map', () => {
  expect(loaded).toEqual(map);
  expect(structuredClone(loaded)).toEqual(map);
  expect(Object.keys(map.tables)).toHaveLength(32);
  expect(map.indexes).toHaveLength(21);
  expect(map.indexes).toContainEqual({ Id: 'Type', Table: 'Remcost', Fields: 'rpidnumber, rctype' });
  expect(map.tables.Code).toMatchObject({ cdesc: 'CodeName' });
  expect(elementColumnPairs(map, 'Code').filter(([, column]) => column === 'cdesc')).toHaveLength(2);
});

test('a map that cannot be read is told to the user', async () => {
  vi.resetModules();
  vi.doMock('../../../xml/datamap.xml?raw', () => ({ default: '<DataMap>' }));
  const [fresh, { events }] = await Promise.all([import('./parse'), import('#session/events')]);
  const heard = vi.fn();
  events.on('notice', heard);
  await expect(fresh.parse.loadXml()).rejects.toThrow('unclosed tag');
  expect(heard.mock.lastCall?.[0]).toMatchObject({
    title: 'XML Error',
    params: expect.stringContaining('unclosed tag'),
  });
});

test('only a single element with a text of its own is a column', () => {
  const odd = parseDataMap(`<DataMap><Table><Id>T</Id><Twice>a</Twice><Twice>b</Twice><Empty/><Plain no="1">c</Plain>
    <Index><Id>I</Id><Table>T</Table><Fields>c</Fields></Index></Table></DataMap>`);
  expect([odd.tables, odd.indexes]).toEqual([{ T: { c: 'Plain' } }, []]);
  expect(parseDataMap('<Other/>')).toMatchObject({ tables: {}, indexes: [] });
});

test('every sync column is a column of its table', () => {
  const items = { ...map.tables.Remcost, ...map.tables.Inventory };
  for (const [name, { pk, fk, status, date, time, token }] of Object.entries(syncTables)) {
    const columns = Object.keys(status === 'rcsyncstatus' ? items : map.tables[name]!);
    expect(columns).toEqual(expect.arrayContaining([...pk.split(','), ...(fk ? [fk] : []), status, date, time, token]));
  }
  expect(syncTables.Remcost?.ignore.join()).toBe(
    'rcid,riid,rcinvent,rpidnumber,tableID,rcsyncstatus,rcsyncdate,rcsynctime,rcsynctoken',
  );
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

test('a row is written under the names of the office, in the order of its columns', () => {
  const records = {
    Removal: [{ groupId: '1', tableID: 12, rnumber: 'R1001', rname: 'Hill & Dale', rtcomment: 'up', rsyncstatus: 'M' }],
    Inventory: [{ tableID: 40, rcno: '7', rcdesc: 'Desk 50% oak', rcinvent: 'Y', rcid: null }],
    JobType: {},
  };
  const removal = `<RNumber>R1001</RNumber><FromName>Hill &amp; Dale</FromName><AgentInstructions>up</AgentInstructions><ToComments>up</ToComments><SyncStatus>M</SyncStatus>`;
  const line = '<Number>7</Number><Description>Desk 50&#37; oak</Description><IsReminvent>Y</IsReminvent>';
  expect(create(records, { User: 104, Jobs: { Type: 'x' } })).toContain(
    `${open}<User>104</User><Jobs><Type>x</Type></Jobs><Geo></Geo><Vehicle></Vehicle><Records><Removal>${removal}</Removal><Reminvent>${line}`,
  );
  expect(serializeRows(includeRowIds(map), records)).toContain('<Reminvent><tableID>40</tableID><Number>7');
});

test('every request says who asks, from where, unless its caller does', () => {
  current.user = { ...blankUser(), ccode: 'JS', payid: '104' };
  current.vehicle = { ...blankUser(), cnumber: 'V7' };
  bb.set('mapGeoString', '51.5,-0.1');
  const told = '<Geo>51.5,-0.1</Geo><Vehicle>V7</Vehicle>';
  expect(create({}, { User: '' })).toBe(`${open}<User>104</User>${told}<Records></Records>${close}`);
  expect(create(undefined, { User: '9' })).toBe(`${open}<User>9</User>${told}${close}`);
  current.vehicle = blankUser();
  expect(create(undefined, {})).toBe(`${open}<User>104</User><Geo>51.5,-0.1</Geo><Vehicle></Vehicle>${close}`);
});
