import { expect, it } from 'vitest';
import { parse } from '#database/map/parse';
import { countRows } from './incoming';
import { readPieces, readReply } from './reply';

const stamps = { date: '26/12/26', time: '08:00:00', token: '261226080000000' };

async function read(text: string) {
  await parse.loadXml();
  const reply = readReply(parse.map, text, stamps);
  return { result: reply.result, updates: await readPieces(reply) };
}

it.each([
  ['TRUE', true],
  ['TRUE700001', true],
  ['{}', true],
  ['{"Removal":[]}', true],
  ['{"Remdetail":[]}', true],
  ['FALSE Job R1 was not found.', 'FALSE Job R1 was not found.'],
  ['error: no response received from the web service.', 'FALSE'],
  ['', ''],
  ['locked', ''],
  ['<!DOCTYPE html><html>TRUE</html>', ''],
  ['{"error":"Please sign in to Hotel Seaview"}', ''],
  ['{"errors":[{"message":"The gateway got no answer."}]}', ''],
  ['{"Removal":[{"rnumber":"R10', ''],
  ['{"Code":[],"Message":"quota exceeded"}', ''],
  ['True North Hotel Wi-Fi: please log in', ''],
  ['True 700001', true],
  ['"TRUE"', true],
  ['[]', true],
  ['["Welcome"]', ''],
  ['{"removal":[]}', true],
  ['null', ''],
])('only a clear yes counts: %s', async (text, result) => {
  expect((await read(text)).result).toBe(result);
});

it.each(['["No room"]', '"No room"', '{"Error":"No room"}', '[{"Error":"No room"}]'])(
  'an error of the office keeps its words: %s',
  async (errors) => {
    expect((await read(`{"Tavu_Error":${errors}}`)).updates).toEqual({ Tavu_Error: [{ Error: 'No room' }] });
  },
);

it('a table or a job may have a name that every object knows', async () => {
  const { updates } = await read('{"__proto__":[{"a":1}],"Remcost":[{"rpidnumber":"__proto__"}]}');
  expect(Object.keys(updates)).toEqual(['__proto__', 'Remcost']);
  countRows(updates);
  expect({}).not.toHaveProperty('Remcost');
});

it('a received row keeps the columns of its own table, its row id and the mark of a deletion', async () => {
  const line = { tableID: '7', riid: '1', rcdesc: 'Chair\\nred', rcsyncstatus: 'M', rcnonsense: 'x' };
  const gone = { riid: '2', rcsyncstatus: 'D' };
  const { updates } = await read(JSON.stringify({ Reminvent: [line, gone], Unknown: [{ a: 1 }] }));
  const stamped = { rcsyncdate: stamps.date, rcsynctime: stamps.time, rcsynctoken: stamps.token };
  expect(updates).toEqual({
    Reminvent: [
      { tableID: '7', riid: '1', rcdesc: 'Chair\nred', rcsyncstatus: '', ...stamped },
      { riid: '2', rcsyncstatus: 'D', ...stamped },
    ],
    Unknown: [{ a: 1 }],
  });
});

it.each([
  ['Costs', 'costspriceest', '1,440.00', '1440.00'],
  ['Costs', 'costspriceest', '1.234.440,5', '1234440.5'],
  ['Costs', 'costspriceest', '12,50', '12.50'],
  ['Costs', 'costspriceest', '1,440', '1440'],
  ['Costs', 'costspriceest', ',50', '.50'],
  ['Costs', 'costspriceest', '1872,0000', '1872.0000'],
  ['Costs', 'costspriceest', '1\u00a0872,00', '1872.00'],
  ['Costs', 'costspriceest', '-£ 1872.00', '-1872.00'],
  ['Costs', 'costspriceest', '12,50 €', '12.50'],
  ['Costs', 'costspriceest', 'on request', 'on request'],
  ['Costs', 'costspriceest', '3, 4 or 5', '3, 4 or 5'],
  ['Costs', 'costsdesc', '1,440.00', '1,440.00'],
  ['Reminvent', 'rccube', '0,450', '0.450'],
  ['Reminvent', 'rccube', '1,440', '1,440'],
  ['Diary', 'ddtime', '8:00', '08:00'],
  ['Diary', 'ddtime', '1:30 PM', '13:30'],
  ['Diary', 'ddtime', '08:00:00.000', '08:00'],
  ['Diary', 'ddtime', '1900-01-01T08:00:00', '08:00'],
  ['Diary', 'ddtime', 'Morning', 'Morning'],
  ['Diary', 'dddesc', '8:00', '8:00'],
  ['Event', 'etime', '08:00:12.500', '08:00:12'],
  ['Diary', 'dddateiso', '2026-12-27T00:00:00', '2026-12-27'],
  ['Diary', 'dddateiso', '2026-12-27 00:00:00.000', '2026-12-27'],
  ['Diary', 'dddateiso', '2026-12-27T00:00:00Z', '2026-12-27'],
  ['Diary', 'dddateiso', new Date(2026, 11, 27).toISOString(), '2026-12-27'],
  ['Diary', 'dddateiso', '2/01/2027', '2027-01-02'],
  ['Diary', 'dddateiso', '20/12/2026', '2026-12-20'],
  ['Diary', 'dddateiso', '27.12.2026 00:00:00', '2026-12-27'],
  ['Diary', 'dddateiso', '27/12/26', '2026-12-27'],
  ['Diary', 'dddateiso', '12/27/2026', undefined],
  ['Diary', 'dddateiso', '2026-12-26T17:12:00Z', undefined],
  ['Diary', 'dddateiso', '0001-01-01T00:00:00', ''],
  ['Diary', 'dddate', '2026-12-27T00:00:00', '27/12/26'],
  ['Diary', 'dddate', '27/12/2026', '27/12/26'],
  ['Diary', 'dddate', '2/1/2027', '02/01/27'],
  ['Diary', 'dddate', '12/27/2026', '12/27/2026'],
  ['Diary', 'ddistask', true, 'Y'],
  ['Diary', 'ddistask', -1, 'Y'],
  ['Diary', 'ddistask', 'f', 'N'],
  ['Diary', 'ddcompleted', 's', 'S'],
  ['Custinvh', 'cihupdated', 'No', 'N'],
  ['Chat', 'chread', 'false', 'N'],
  ['Reminvent', 'rchasimage', true, 'Yes'],
  ['Reminvent', 'rcmarkoff2', 'm', 'M'],
  ['Reminvent', 'rcdesc', 'y', 'y'],
  ['Reminvent', 'rctype', 'Furniture   ', 'Furniture'],
  ['Reminvent', 'rpidnumber', 'R10234  ', 'R10234'],
  ['Reminvent', 'rcbarcode', 10234001, '10234001'],
])(
  'cells of %s that can be read in one way only get the form of this device: %s "%s"',
  async (table, column, cell, expected) => {
    for (const name of [column, column.toUpperCase()]) {
      const { updates } = await read(JSON.stringify({ [table.toLowerCase()]: [null, { [name]: cell }] }));
      expect(updates[table]).toHaveLength(1);
      expect(updates[table]?.[0]?.[column]).toBe(expected);
    }
  },
);

it.each([
  ['Setting', true, 'Yes'],
  ['Setting', 'TRUE', 'Yes'],
  ['Setting', 'n', 'No'],
  ['Setting', '1', '1'],
  ['Setting', 'F', 'F'],
  ['SysParam', true, 'Y'],
  ['SysParam', 'No', 'N'],
  ['Schedule B', 'NO', 'NO'],
])('the answer that a code of the kind %s gives is understood: %s', async (ctype, cvalue, expected) => {
  const { updates } = await read(JSON.stringify({ Code: [{ cvalue, CTYPE: ctype }] }));
  expect(updates.Code).toMatchObject([{ cvalue: expected }]);
});

it.each([
  ['12,50', '1.440'],
  ['1,234.50', '1440'],
  ['12.50', '1,440'],
])('beside %s, a volume of "1,440" is %s', async (price, volume) => {
  const { updates } = await read(JSON.stringify({ Reminvent: [{ rccube: '1,440' }], Costs: [{ costsvalue: price }] }));
  expect(updates.Reminvent).toMatchObject([{ rccube: volume }]);
});

it('a day stands in both columns although the office fills one, and a note keeps its lines', async () => {
  const { updates } = await read(
    '{"Diary":[{"dddate":"27/12/26","ddcomment":"Gate 4\r\nKey \\"B\\"\u001d"}],\n"Costs":[]}',
  );
  expect(updates.Diary).toMatchObject([{ dddateiso: '2026-12-27', ddcomment: 'Gate 4\nKey "B"' }]);
});

it('a deletion, a line among the items and a picture are known in whatever form they come', async () => {
  const { updates } = await read(
    JSON.stringify({
      Remcost: [{ RcInvent: 'Yes', Riid: '1', RCSYNCSTATUS: 'd' }],
      File: [{ fidata: 'data:image/png;base64,AAAA' }],
    }),
  );
  expect(updates).toMatchObject({
    Reminvent: [{ riid: '1', rcinvent: 'Y', rcsyncstatus: 'D' }],
    File: [{ fidata: 'AAAA', fiencoding: 'image/png' }],
  });
});
