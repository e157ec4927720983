import { beforeEach, describe, expect, test } from 'vitest';
import { database } from '../database';
import { file } from '../records/files/file';
import { removal } from '../records/jobs/removal';

const names = async () => (await database.q({ table: 'Remcost', order: 'tableID' })).map(({ rcdesc }) => rcdesc);
const aWhile = () => new Promise((resolve) => setTimeout(resolve, 20));

let tableID = 0;

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  [tableID = 0] = await database.save('Remcost', { rpidnumber: '1234', rcdesc: 'Chair' });
});

describe.each([
  ['at rest', () => {}],
  ['while a reply is stored', () => void database.lockWritesWhile(database.getDb(), aWhile)],
  ['while the database opens', () => void database.openUser('KIM')],
])('work that nobody waits for is done in its order %s', (_, disturb) => {
  test('a read sees what was saved before it, and nothing that was saved after it', async () => {
    disturb();
    void database.save('Remcost', { tableID, rcdesc: 'Sofa' });
    const between = names();
    void database.del('Remcost', tableID);
    expect(await Promise.all([between, names()])).toEqual([['Sofa'], []]);
  });

  test('so it is with codes', async () => {
    disturb();
    const ccode = crypto.randomUUID();
    void database.save('Code', { ccode });
    expect(await database.q({ table: 'Code', conditions: [{ name: 'ccode', op: 'key', val: ccode }] })).toHaveLength(1);
  });

  test('a delete comes after the save, and a job goes with its last line', async () => {
    disturb();
    await Promise.all([database.save('Remcost', { tableID, rcdesc: 'Sofa' }), database.del('Remcost', tableID)]);
    disturb();
    await Promise.all([database.save('Remcost', { rpidnumber: '1234' }), removal.deleteJob('1234')]);
    expect(await names()).toEqual([]);
  });

  test('a row is saved as it was at that moment', async () => {
    disturb();
    const row = { rcdesc: '' };
    for (row.rcdesc of ['a', 'b']) void database.save('Remcost', row);
    for (row.rcdesc of ['c', 'd']) void database.saveAll({ Remcost: [row] });
    expect(await names()).toEqual(['Chair', 'a', 'b', 'c', 'd']);
  });
});

test('whoever holds the database reads on, although a save is waiting', async () => {
  const db = database.getDb();
  const held = database.lockWritesWhile(db, () => aWhile().then(() => database.q({ table: 'Remcost', db })));
  void database.save('Remcost', { tableID, rcdesc: 'Sofa' });
  expect(await held).toMatchObject([{ rcdesc: 'Chair' }]);
  expect(await names()).toEqual(['Sofa']);
});

test('a save stays with the user who made it', async () => {
  void database.lockWritesWhile(database.getDb(), aWhile);
  const saving = database.save('Remcost', { tableID, rcdesc: 'Sofa' });
  await database.openUser('JO');
  await saving;
  expect(await names()).toEqual([]);
});

test('what is asked for while a colleague signs in is about the data of its own user', async () => {
  const opening = database.openUser('JO');
  await Promise.resolve();
  const saving = database.save('Remcost', { tableID, rcdesc: 'Sofa' });
  expect(await names()).toEqual(['Sofa']);
  await Promise.all([saving, opening]);
  expect(await names()).toEqual([]);
});

test('a file that is changed while it is saved keeps the change', async () => {
  const photo = { fidesc: 'Front' };
  const saving = file.save(photo);
  photo.fidesc = 'Back';
  expect(await saving).toMatchObject([{ fidesc: 'Back' }]);
});
