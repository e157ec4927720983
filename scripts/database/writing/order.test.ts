/*
 * Checks that reads and writes take effect in the order of the calls, and for the user who was
 * signed in at that moment. Calls are mostly left without `await`, so that they pile up behind a
 * lock or an opening database, and a later awaited read shows the outcome. Each test starts as KIM
 * with one stored row, "Chair", whose ID is in `tableID`.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { database } from '../database';
import { file } from '../records/files/file';
import { removal } from '../records/jobs/removal';

const readNames = async () => (await database.q({ table: 'Remcost', order: 'tableID' })).map(({ rcdesc }) => rcdesc);
/**
 * Keeps a lock held long enough for the test to make its next calls meanwhile.
 */
const waitBriefly = () => new Promise((resolve) => setTimeout(resolve, 20));

let tableID = 0;

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  [tableID = 0] = await database.save('Remcost', { rpidnumber: '1234', rcdesc: 'Chair' });
});

describe.each([
  ['when nothing else happens', () => {}],
  ['while a reply is stored', () => void database.lockWritesWhile(database.getDb(), waitBriefly)],
  ['while the database is being opened', () => void database.openUser('KIM')],
])('writes and reads are done in the order in which they were requested, %s', (_, startOtherWork) => {
  test('a read returns what was saved before it, but not what is saved after it', async () => {
    startOtherWork();
    void database.save('Remcost', { tableID, rcdesc: 'Sofa' });
    const namesBetween = readNames();
    void database.del('Remcost', tableID);
    // The second read is requested after the deletion, so it finds nothing, while the earlier one
    // still returns "Sofa".
    expect(await Promise.all([namesBetween, readNames()])).toEqual([['Sofa'], []]);
  });

  test('reference data that was just saved can be read at once', async () => {
    startOtherWork();
    // A random key matches one row at most, whatever reference data earlier tests have left.
    const ccode = crypto.randomUUID();
    void database.save('Code', { ccode });
    expect(await database.q({ table: 'Code', conditions: [{ name: 'ccode', op: 'key', val: ccode }] })).toHaveLength(1);
  });

  test('a row that is saved and then deleted is gone, and so are the new lines of a deleted job', async () => {
    startOtherWork();
    await Promise.all([database.save('Remcost', { tableID, rcdesc: 'Sofa' }), database.del('Remcost', tableID)]);
    // The first round has been awaited, so the other work is started again for the second one.
    startOtherWork();
    await Promise.all([database.save('Remcost', { rpidnumber: '1234' }), removal.deleteJob('1234')]);
    expect(await readNames()).toEqual([]);
  });

  test('a row is saved as it was passed, even if the caller changes it afterwards', async () => {
    startOtherWork();
    const row = { rcdesc: '' };
    // All four calls get the same object, which ends up with "d". If a save read it late, "d"
    // would be stored several times.
    for (row.rcdesc of ['a', 'b']) void database.save('Remcost', row);
    for (row.rcdesc of ['c', 'd']) void database.saveAll({ Remcost: [row] });
    expect(await readNames()).toEqual(['Chair', 'a', 'b', 'c', 'd']);
  });
});

test('while other writes are locked, the work that has locked them can still read', async () => {
  const db = database.getDb();
  const rowsDuringLock = database.lockWritesWhile(db, () =>
    waitBriefly().then(() => database.q({ table: 'Remcost', db })),
  );
  // Requested while the lock is held, so the read inside the lock still finds "Chair".
  void database.save('Remcost', { tableID, rcdesc: 'Sofa' });
  expect(await rowsDuringLock).toMatchObject([{ rcdesc: 'Chair' }]);
  expect(await readNames()).toEqual(['Sofa']);
});

test('a change is stored for the user who has made it, even if another one signs in meanwhile', async () => {
  void database.lockWritesWhile(database.getDb(), waitBriefly);
  const saving = database.save('Remcost', { tableID, rcdesc: 'Sofa' });
  await database.openUser('JO');
  await saving;
  expect(await readNames()).toEqual([]);
});

test('while another user signs in, reads and writes still use the data of the previous user', async () => {
  const opening = database.openUser('JO');
  // Lets the sign-in get under way, but not finish, before the save is requested.
  await Promise.resolve();
  const saving = database.save('Remcost', { tableID, rcdesc: 'Sofa' });
  expect(await readNames()).toEqual(['Sofa']);
  await Promise.all([saving, opening]);
  expect(await readNames()).toEqual([]);
});

test('saving a file returns it with the changes that were made to it meanwhile', async () => {
  const photo = { fidesc: 'Front' };
  const saving = file.save(photo);
  // Unlike the rows above, the returned file reflects this late change.
  photo.fidesc = 'Back';
  expect(await saving).toMatchObject([{ fidesc: 'Back' }]);
});
