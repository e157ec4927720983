/*
 * Checks how the text of a reply becomes a verdict and rows by table. Each case goes through the
 * same helper, which loads the map, reads the reply and joins its pieces again. The verdict is
 * true, a refusal, or "" when the office did not answer.
 */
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

// Empty lists count only under known names: "Remdetail" passes, while "Code" is unknown and
// "Message" holds no rows, which gives "".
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
  // Written as text because JSON.parse makes "__proto__" an ordinary key, where an object literal
  // would set the prototype.
  const { updates } = await read('{"__proto__":[{"a":1}],"Remcost":[{"rpidnumber":"__proto__"}]}');
  expect(Object.keys(updates)).toEqual(['__proto__', 'Remcost']);
  countRows(updates);
  expect({}).not.toHaveProperty('Remcost');
});

it('a received row keeps the columns of its own table, its row id and the mark of a deletion', async () => {
  // The description holds a backslash and an "n", not a line end; reading turns them into one.
  const line = { tableID: '7', riid: '1', rcdesc: 'Chair\\nred', rcsyncstatus: 'M', rcnonsense: 'x' };
  const gone = { riid: '2', rcsyncstatus: 'D' };
  // The rows of Reminvent vouch for the reply; Unknown alone would be refused.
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
