import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { startDay } from '#records/items/remcost.fixture';
import { current } from '#session/current';
import { chunksOf, readBackup, writeBackup } from './backupText';
import { importBackup } from './importBackup';

beforeEach(async () => {
  await startDay();
  current.sync = { username: 'KIM', password: '', salt: '' };
});

const backUp = async () => new Blob((await writeBackup('KIM', database.getDb())).parts).text();

test('a backup is one state, although the app goes on saving, and comes back with what was unsent', async () => {
  const [item] = await database.save('Remcost', Array(500).fill({ rpidnumber: '1234', rcdesc: 'Sofa 🛋' }));
  await database.save('File', Array(11).fill({ rpidnumber: '1234', fitable: 'Remcost', fiitem: item, fidata: 'AAAA' }));
  const writing = backUp();
  const late = database.save('Remcost', { rpidnumber: '1234' });
  const [text] = await Promise.all([writing, late]);
  expect(text).toMatch(/^\{"KIM":\["Chat",\[\],[ -~]*$/);
  await database.deleteData(true);
  expect(await importBackup(text)).toBeUndefined();
  const [items, photos] = await database.many([{ table: 'Remcost', order: 'tableID' }, { table: 'File' }]);
  expect([items?.length, photos?.length, current.syncCount]).toEqual([500, 11, 511]);
  expect(items?.[0]).toMatchObject({ rcdesc: 'Sofa 🛋', tableID: Number(photos?.[0]?.fiitem) });
  expect(await importBackup(text)).toMatch(/sync them first/);
});

test('a backup of the codes leaves out the settings that hold a password', async () => {
  const lock = { ctype: 'Setting', ccode: 'ClientPasswordLock', ckeyaction: 'crate' };
  await database.save('Code', [...Array(500).fill(lock), { ctype: 'Room', ccode: 'Attic' }], { bypass: true });
  const text = await new Blob((await writeBackup('CODE', database.getDb('code'))).parts).text();
  expect([!!readBackup(text), text.includes('Attic'), text.includes('crate')]).toEqual([true, true, false]);
});

test.each([
  ['{"KIM":["Chat",[{"chsubject":"Hi"}],"Diary",[{', /not a whole/],
  ['{"KIM":["Chat",[{"chsubject":"Hi"}],"Diary"]}', /not a whole/],
  ['{"KIM":["Chat",[{"chsubject":"Hi"}],"Recipes",[]]}', /not a whole/],
  ['{"KIM":["Chat",[{"chsubject":"Hi"},7]]}', /not a whole/],
  ['{"KIM":[]}', /not a whole/],
  ['', /not a whole/],
  ['{"JO":["Chat",[{"chsubject":"Hi"}]]}', /another user/],
])('%s is refused, and changes nothing', async (text, reason) => {
  expect(await importBackup(text)).toMatch(reason);
  expect([database.getDb().alias, await database.recordCount('Chat')]).toEqual(['KIM', 0]);
});

test.each([
  [['ab', 'cä'], ['abcä']],
  [
    ['a', 'bcdefghi'],
    ['abcd', 'efgh', 'i'],
  ],
])('%j goes in chunks of whole characters', async (parts, expected) => {
  const chunks = [];
  for await (const chunk of chunksOf(
    parts.map((part) => new Blob([part])),
    4,
  ))
    chunks.push(chunk);
  expect(chunks).toEqual(expected);
});
