import { expect, it } from 'vitest';
import { parse } from '#database/map/parse';
import { countRowsByJob } from '../receiving/incoming';
import { readChunks, readReply } from './reply';

const stamps = { date: '26/12/26', time: '08:00:00', token: '261226080000000' };

async function read(text: string) {
  await parse.loadXml();
  const reply = readReply(parse.map, text, stamps);
  return { result: reply.result, updates: await readChunks(reply) };
}

it.each([
  ['TRUE', true],
  ['TRUE700001', true],
  ['{}', true],
  ['[]', true],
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
  ['True 700001', true],
  ['True North Hotel: please log in', ''],
  ['TRUE 12 rows stored', true],
  ['[{"error":"Please sign in to Hotel Seaview"}]', ''],
  ['null', ''],
])('only a clear yes counts: %s', async (text, result) => {
  expect((await read(text)).result).toBe(result);
});

it('a table or a job may have a name that every object knows', async () => {
  const { updates } = await read('{"__proto__":[{"a":1}],"Remcost":[{"rpidnumber":"__proto__"}]}');
  expect(Object.keys(updates)).toEqual(['__proto__', 'Remcost']);
  countRowsByJob(updates);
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
  // Nobody has entered the times of this man, or only his start; who began in the evening has finished at midnight.
  ['Remcost', { rcstart: '00:00', rcfinish: '00:00', rcact: '0.00' }, { rcstart: '', rcfinish: '' }],
  ['Remcost', { rcstart: '00:00:00', rcfinish: '00:00:00', rcact: '8.00' }, { rcstart: '', rcfinish: '' }],
  ['Remcost', { rcstart: '08:00', rcfinish: '00:00', rcact: '0.00' }, { rcfinish: '' }],
  ['Remcost', { rcstart: '18:00', rcfinish: '00:00', rcact: '6.00' }, {}],
  ['Remcost', { rcstart: '00:00', rcfinish: '08:00', rcact: '8.00' }, {}],
  ['Diary', { ddtime: '00:00', ddfinish: '00:00', ddhoursact: '' }, { ddtime: '', ddfinish: '' }],
  ['Diary', { ddtime: '18:00', ddfinish: '00:00' }, {}],
  ['Diary', { ddtime: '18:00', ddfinish: '00:00', ddbreak: '0.5', ddhoursact: '5.50' }, {}],
  // The hours alone were noted.
  ['Diary', { ddtime: '08:00', ddfinish: '00:00', ddhoursact: '3.00' }, { ddfinish: '' }],
  ['Diary', { ddtime: '08:00', ddonsite: '00:00' }, { ddonsite: '' }],
  ['Removal', { rsmtime: '00:00' }, { rsmtime: '' }],
  // A tick that nobody has given, and one at midnight.
  ['Reminvent', { rcmarkdate1: '  /  /  ', rcmarktime1: '00:00' }, { rcmarkdate1: '', rcmarktime1: '' }],
  ['Reminvent', { rcmarkdate1: '29/12/26', rcmarktime1: '00:00' }, {}],
  // No day, in columns of days alone.
  ['Remcost', { rcdate: '  /  /  ', rcdateiso: '1900-01-01', rcdesc: '00/00/0000' }, { rcdate: '', rcdateiso: '' }],
  ['Removal', { rdtpacking: '30/12/99', rdtdelivery: '01/01/00' }, { rdtpacking: '', rdtdelivery: '' }],
  ['Removal', { rdtpacking: '30/12/1899', rdtupliftiso: '0000-00-00' }, { rdtpacking: '', rdtupliftiso: '' }],
  ['Reminvent', { rclocdate: '00/00/0000', rclocdateISO: '1900-01-01T00:00:00' }, { rclocdate: '', rclocdateISO: '' }],
  ['Diary', { dddate: '30/12/26', dddateiso: '2026-12-30' }, {}],
  // The day as the moment at which it begins.
  ['Diary', { dddateiso: '2026-12-30T00:00:00' }, { dddateiso: '2026-12-30' }],
  ['Code', { cdate: '1900', cdateISO: '1900-01-01' }, {}],
  // A charge whose tax is told by its code; one that has none; one without a price.
  ['Custinvd', { cidvalue: '120.00', cidtax: '20.00', cidtaxrate: '0.00' }, { cidtaxrate: '' }],
  ['Custinvd', { cidvalue: '100.00', cidtax: '0.00', cidtaxrate: '0.00' }, {}],
  ['Costs', { costspriceest: '', costspricetax: '0.00', costspricetaxrate: '0' }, { costspricetaxrate: '' }],
  // A time without a zone.
  ['Code', { lastupdated: '2026-12-29 17:00:00' }, { lastupdated: '2026-12-29T17:00:00Z' }],
  ['Diary', { lastupdated: '2026-12-29T17:00:00.000' }, { lastupdated: '2026-12-29T17:00:00Z' }],
  ['Diary', { lastupdated: '2026-12-29T17:00:00+10:00' }, {}],
])('what an office writes for nothing is an empty text here: %s %o', async (table, row, emptied) => {
  const { updates } = await read(JSON.stringify({ [table]: [row] }));
  expect(updates[table]).toEqual([expect.objectContaining({ ...row, ...emptied })]);
});
