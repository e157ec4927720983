import { expect, test } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { custinvd } from '#records/account/custinvd';
import { file } from '#records/files/file';
import { device, exchange, phoneOf } from './bothPhones';
import { addChair, JOB } from './testDevice';

/** The office deletes these rows, and makes them again under other keys. */
async function makeAnew(table: string, key: string, rows: Record<string, string>[], more = {}): Promise<void> {
  for (const row of rows) {
    await device.edit(table, { [key]: row[key]!, deleted: 'Y' });
    await device.edit(table, { ...row, ...more, [key]: `9${row[key]}` });
  }
}

test('work in a piece goes to the one that the office has made anew with its mark', async () => {
  await phoneOf('KB');
  const id = await addChair('u-chair');
  await exchange();
  await database.save('Remcost', { tableID: id, rccomments: 'Loose leg' });
  await file.save({ rpidnumber: JOB, fitable: 'Remcost', fiitem: String(id), fidesc: 'Dent', fidata: 'AAAA' });
  await makeAnew('Reminvent', 'riid', await device.rows('Reminvent', { rcunique: 'u-chair' }), { rcroom: 'Attic' });
  await exchange();
  await sync.ask({ fileSync: true, silent: true }, 'withChanges');
  const there = await device.rows('Reminvent', { rcunique: 'u-chair' });
  expect(there).toMatchObject([{ rcroom: 'Attic', rccomments: 'Loose leg' }]);
  expect(await device.rows('File', { fidesc: 'Dent' })).toMatchObject([{ fimref: there[0]!.riid }]);
  expect(await device.pending()).toEqual([]);
});

test('charges count once when the office has moved them to a new invoice', async () => {
  await phoneOf('KB');
  const sum = async () => (await custinvd.getByRp(JOB)).map(({ ciddesc, cidvalue }) => `${ciddesc} ${cidvalue}`).sort();
  const before = await sum();
  const [{ ciinv } = {} as Record<string, string>] = await device.rows('Custinvd', { rpidnumber: JOB });
  await makeAnew('Custinvh', 'ciinv', await device.rows('Custinvh', { ciinv: ciinv! }));
  for (const { cidid } of await device.rows('Custinvd', { ciinv: ciinv! }))
    await device.edit('Custinvd', { cidid: cidid!, ciinv: `9${ciinv}` });
  await exchange();
  expect(await sum()).toEqual(before);
});
