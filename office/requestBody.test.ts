/*
 * Builds a sync request with the device's own `createRequest`, reads it back with
 * `readRequestBody`, and compares header, operations and rows with what went in.
 */
import { expect, test } from 'vitest';
import { includeRowIds } from '#database/map/dataMap';
import { createRequest } from '#database/map/syncRequest';
import { canSync } from '#database/map/syncTables';
import { dataMap } from './request';
import { readRequestBody } from './requestBody';

test('the office reads every column of every table as the device has sent it, also line breaks and special characters', () => {
  // A blank at each end, a leading zero, a line break, markup characters and an emoji would show
  // trimming, conversion to a number or missing escapes. The column name in the value shows
  // swapped columns.
  const createValue = (column: string) => ` 0${column}\n"<b>" 100% & ä🔑 `;
  const tables = Object.keys(dataMap.tables).filter((name) => canSync(name) || name === 'Sync');
  const createTwoRows = (table: string) =>
    [1, 2].map((id) => ({
      ...Object.fromEntries(Object.keys(dataMap.tables[table]!).map((column) => [column, createValue(column)])),
      ...(table !== 'Sync' && { tableID: String(id) }),
    }));
  const sentRecords = Object.fromEntries(tables.map((table) => [table, createTwoRows(table)]));
  const header = {
    User: '104',
    syncID: '',
    size: 2,
    Jobs: [
      { Type: 'JobSync', LastSync: '' },
      { Rpid: 'R1', Objects: [{ id: '1' }, { id: '2' }] },
    ],
  };
  const request = readRequestBody(dataMap, createRequest(includeRowIds(dataMap), sentRecords, header));

  const { Inventory, ...otherRecords } = sentRecords;
  expect(request.records).toEqual({ ...otherRecords, Reminvent: Inventory });
  // The number 2 comes back as the text "2", because XML carries only text.
  expect(request.header).toEqual({ User: '104', syncID: '', size: '2' });
  // `Objects` becomes a list because its elements have children. `Type`, `LastSync` and `Rpid` are
  // leaves and stay fields, even the empty one.
  expect(request.operations).toEqual([
    { fields: { Type: 'JobSync', LastSync: '' }, lists: {} },
    { fields: { Rpid: 'R1' }, lists: { Objects: [{ id: '1' }, { id: '2' }] } },
  ]);
  expect(() => readRequestBody(dataMap, '<TQConnect><Records/></TQConnect>')).toThrow('not a sync message');
});
