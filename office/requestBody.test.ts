import { expect, test } from 'vitest';
import { includeRowIds } from '#database/map/dataMap';
import { createRequest } from '#database/map/syncRequest';
import { canSync } from '#database/map/syncTables';
import { dataMap as map } from './request';
import { readRequestBody } from './requestBody';

test('a message with a row of every table comes back whole', () => {
  const odd = (column: string) => ` 0${column}\n"<b>" 100% & ä🔑 `;
  const tables = Object.keys(map.tables).filter((name) => canSync(name) || name === 'Sync');
  const rows = (table: string) =>
    [1, 2].map((id) => ({
      ...Object.fromEntries(Object.keys(map.tables[table]!).map((column) => [column, odd(column)])),
      ...(table !== 'Sync' && { tableID: String(id) }),
    }));
  const json = Object.fromEntries(tables.map((table) => [table, rows(table)]));
  const header = {
    User: '104',
    syncID: '',
    size: 2,
    Jobs: [
      { Type: 'JobSync', LastSync: '' },
      { Rpid: 'R1', Objects: [{ id: '1' }, { id: '2' }] },
    ],
  };
  const message = readRequestBody(map, createRequest(includeRowIds(map), json, header));

  const { Inventory, ...others } = json;
  expect(message.records).toEqual({ ...others, Reminvent: Inventory });
  expect(message.header).toEqual({ User: '104', syncID: '', size: '2' });
  expect(message.operations).toEqual([
    { fields: { Type: 'JobSync', LastSync: '' }, lists: {} },
    { fields: { Rpid: 'R1' }, lists: { Objects: [{ id: '1' }, { id: '2' }] } },
  ]);
  expect(() => readRequestBody(map, '<TQConnect><Records/></TQConnect>')).toThrow('not a sync message');
});
