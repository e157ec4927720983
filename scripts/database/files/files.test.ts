/*
 * Checks the database from the outside, through `database`, while `runSql` goes beneath it to
 * prepare or inspect single files. `tavu.db` holds the data from before the first login,
 * `codes.db` the shared reference data, and each user has a file of their own. The tests cover the
 * moves between these files: login, upgrade, damage, switching users and restoring a backup. Many
 * of them first fill a table so that row IDs collide, because references in other tables must then
 * follow the new IDs.
 */
import { beforeEach, expect, test } from 'vitest';
import { sql } from '#device/sql/sql';
import { current } from '#session/current';
import { events } from '#session/events';
import { database, type TableName } from '../database';
import { userFileName, userOfFile } from './userFile';

/**
 * Runs all statements in one call on the named file, past the queue and the readiness check of
 * `database`, so it also works before `open`. Returns the rows of the last statement only.
 */
const runSql = async (file: string, ...statements: string[]) => {
  const results = await (await sql.open(file)).run(statements.map((text) => ({ sql: text })));
  return results.at(-1)?.rows ?? [];
};

beforeEach(() => database.deleteDb());

test('data that was saved before the first login is moved to the user, and photos still belong to their items', async () => {
  await database.open();
  // These two rows take the IDs 1 and 2 and, with `bypass`, leave no entry in the change log. So
  // the chair gets 3 and the row to be deleted gets 4, which are both taken in the user's own file
  // below.
  await database.save('Remcost', [{}, {}], { bypass: true });
  const [chairId = 0, deletedId = 0] = await database.save('Remcost', [{ rpidnumber: '1234', rcdesc: 'Chair' }, {}]);
  // The table name is in lower case on purpose: the photo must follow its item in spite of that.
  await database.save('File', { fitable: 'remcost', fiitem: String(chairId) }, { bypass: true });
  await database.del('Remcost', deletedId);
  // This user already has items on the device, which have the same row IDs.
  const tables = await runSql('tavu.db', "SELECT sql FROM sqlite_master WHERE name = 'Remcost'");
  await runSql(
    'JO.db',
    String(tables[0]?.sql),
    "INSERT INTO Remcost (rcdesc) VALUES ('Bed'), ('Sofa'), ('Desk'), ('Lamp')",
  );

  // The app ends after the data was copied, but before it was deleted in the old place.
  await runSql('tavu.db', "CREATE TRIGGER stop BEFORE DELETE ON Sync BEGIN SELECT raise(ABORT, 'stopped'); END");
  await expect(database.openUser('JO')).rejects.toThrow('stopped');
  await runSql('tavu.db', 'DROP TRIGGER stop');

  // The second try has to finish the move without doubling anything: 4 rows of the user and 3
  // moved ones make 7.
  await database.openUser('JO');
  const [chair] = await database.q({ table: 'Remcost', conditions: [{ name: 'rcdesc', op: 'eq', val: 'Chair' }] });
  expect(chair?.tableID).toBeGreaterThan(4);
  expect(await database.recordCount('Remcost')).toBe(7);
  expect(await database.getLast('File')).toMatchObject([{ fiitem: String(chair?.tableID) }]);
  const log = await database.q({ table: 'Sync', order: 'tableID' });
  // The deleted row exists only in the log now. Its entries for adding and deleting must still
  // share one new ID.
  const deletedRowId = log.at(-1)?.sid;
  expect(log.map(({ sid, sstatus }) => [sid, sstatus])).toEqual([
    [String(chair?.tableID), 'A'],
    [deletedRowId, 'A'],
    [deletedRowId, 'D'],
  ]);
  // If a new row got this ID, the pending deletion would point to the wrong item.
  expect(await database.save('Remcost', {}, { bypass: true })).not.toContain(Number(deletedRowId));
  // The log has three entries, but the count is 1, so it isn't simply the number of entries.
  expect(current.syncCount).toBe(1);
  expect(await runSql('tavu.db', 'SELECT tableID FROM Remcost UNION SELECT tableID FROM Sync')).toEqual([]);
});

test('a database of an older version gets the new columns and indexes, and keeps its rows', async () => {
  // The old table differs in three ways: `RCDESC` is in upper case, `oldcolumn` is unknown today,
  // and the index `Remcost_Type` has the right name but the wrong column. An index must therefore
  // be compared by its columns, not just by its name.
  await runSql(
    'tavu.db',
    'CREATE TABLE Remcost (tableID INTEGER PRIMARY KEY AUTOINCREMENT, RCDESC TEXT, oldcolumn TEXT)',
    "INSERT INTO Remcost (rcdesc, oldcolumn) VALUES ('Chair', 'x')",
    'CREATE INDEX Remcost_Type ON Remcost (oldcolumn)',
  );
  await database.open();
  expect(await database.q({ table: 'Remcost' })).toMatchObject([{ rcroom: '', oldcolumn: 'x' }]);
  const [typeIndex] = await runSql(
    'tavu.db',
    "SELECT group_concat(name) AS columns FROM pragma_index_info('Remcost_Type')",
  );
  expect(typeIndex?.columns).toBe('rpidnumber,rctype');
  const indexes = await runSql(
    'tavu.db',
    "SELECT name FROM sqlite_master WHERE type = 'index' AND tbl_name = 'Remcost'",
  );
  expect(indexes.map(({ name }) => name)).toEqual([
    'Remcost_tableID',
    'Remcost_Rpidnumber',
    'Remcost_Type',
    'Remcost_Number',
    'Remcost_NumberTo',
    'Remcost_Unknown',
    'Remcost_Day',
    'Remcost_Rcid',
    'Remcost_Riid',
    'Remcost_Unique',
    'Remcost_Barcode',
  ]);
});

test('if the tables can’t be created, writes wait until the next start of the app creates them', async () => {
  // The view occupies the name of a table, so the tables of `codes.db` can't be built. `tavu.db`
  // is open by then, but the database only counts as ready when both are.
  await runSql('codes.db', 'CREATE VIEW Waybill AS SELECT 1');
  await expect(database.open()).rejects.toThrow();
  await expect(database.q({ table: 'Code', nowait: true })).rejects.toThrow('Query dropped; database not ready.');
  // Not awaited here, because it can't finish before `open` succeeds further down.
  const saving = database.save('Waybill', { wdesc: 'Crate' });
  await runSql('codes.db', 'DROP VIEW Waybill');
  await database.open();
  expect(await saving).toEqual([1]);
  expect(await database.q({ table: 'Code' })).toEqual([]);
});

/**
 * Overwrites a whole page with the letter M. The new content must be as long as the page: for 4096
 * bytes, `zeroblob(2048)` gives 4096 hexadecimal zeros, and each becomes an M.
 */
const damagePage = (file: string, page: unknown) =>
  runSql(
    file,
    `UPDATE sqlite_dbpage SET data = CAST(replace(hex(zeroblob(length(data) / 2)), '0', 'M') AS blob) WHERE pgno = ${page}`,
  );

test('the user of a damaged database can still sign in, and finds all data that can be read', async () => {
  await database.open();
  await database.openUser('JO');
  // So many rows fill several pages, so that one damaged leaf takes only some of them away.
  const chairs = Array.from({ length: 500 }, (_, i) => ({ rcdesc: `Chair ${i + 1}` }));
  await database.save('Remcost', chairs);
  await database.save('Removal', { rnumber: '1234', rsynctoken: '240307' }, { bypass: true });
  const [damagedPage] = await runSql(
    'JO.db',
    "SELECT pageno FROM dbstat WHERE name = 'Remcost' AND pagetype = 'leaf' LIMIT 1",
  );
  await damagePage('JO.db', damagedPage?.pageno);
  await expect(database.q({ table: 'Remcost' })).rejects.toMatchObject({ cause: 'damaged' });

  // When a colleague signs in, the app looks for pending changes of other users. This opens the damaged database.
  await database.openUser('KIM');
  await database.countPendingChanges('JO');
  const noticeTitles: string[] = [];
  const removeListener = events.on('notice', ({ title }) => noticeTitles.push(title));
  await database.openUser('JO');
  // The second login must stay silent, because the first one has cleared the flag that asks for
  // the notice.
  await database.openUser('JO');
  removeListener();
  expect(noticeTitles).toEqual(['Damaged Data']);
  const readableChairs = await database.q({ table: 'Remcost' });
  expect(readableChairs.length).toBeGreaterThan(400);
  // The chairs were saved into an empty table, so number and row ID were equal. The rescue must
  // keep the IDs, or the log would point to other items.
  expect(readableChairs.every(({ tableID, rcdesc }) => rcdesc === `Chair ${tableID}`)).toBe(true);
  expect(await database.recordCount('Sync')).toBe(500);
  expect(await database.q({ table: 'Removal' })).toMatchObject([{ rnumber: '1234', rsynctoken: '' }]);
  expect(await sql.listFiles()).not.toContain('JO.db');
});

test('damaged reference data is deleted, so that the server sends all of it again', async () => {
  await database.open();
  await database.save('Code', { ccode: 'A' });
  // Page 1 holds the file header and the schema, so nothing in the file can be read without it.
  await damagePage('codes.db', 1);
  await (await sql.open('codes.db')).close();
  await database.open();
  expect(await database.q({ table: 'Code' })).toEqual([]);
  await database.save('Code', { ccode: 'B' });
  // Opening once more shows that the replacement file is found again and isn't replaced itself.
  await database.open();
  expect(await database.q({ table: 'Code' })).toMatchObject([{ ccode: 'B' }]);
});

test('databases that are opened at the same time are opened one after the other', async () => {
  await Promise.all([database.open(), database.open(), database.openUser('JO'), database.openUser('KIM')]);
  expect(database.getDb().alias).toBe('KIM');
});

test('each user has their own database, and work that has started can continue in the old one', async () => {
  await database.open();
  await database.openUser('JO');
  const dbOfJo = database.getDb();
  await database.openUser('KIM');
  // Kim is signed in, but the passed `db` decides where the row goes. Kim's count and tables must
  // not change.
  await database.save('Removal', { rnumber: '1234' }, { db: dbOfJo });
  expect(current.syncCount).toBe(0);
  expect(await database.q({ table: 'Removal' })).toEqual([]);
  await database.openUser('JO');
  expect(await database.recordCount('Removal')).toBe(1);
  expect(current.syncCount).toBe(1);

  // If the database of the signed-in user can't be opened again, for example to restore a backup, it stays open.
  const createTrigger = "CREATE TRIGGER stop BEFORE DELETE ON Code BEGIN SELECT raise(ABORT, 'stopped'); END";
  // SQLite runs such a trigger once for each deleted row, so there has to be a row in `Code` for
  // it to stop anything.
  await runSql('JO.db', "INSERT INTO Code (ccode) VALUES ('A')", createTrigger);
  await expect(database.importData('JO', [])).rejects.toThrow('stopped');
  expect(await database.recordCount('Removal')).toBe(1);
});

// Other characters become their hexadecimal code between equals signs, as `/` becomes `=2f=`. A
// dot is only replaced at the start of the name. The conversion must work both ways, since the
// list of users is made from the file names.
test.each([
  ['JOHN', 'JOHN.db'],
  ['jo.b-2_x@movers.com', 'jo.b-2_x@movers.com.db'],
  ['../../x', '=2e=.=2f=..=2f=x.db'],
  ["O'HARA 1", 'O=27=HARA=20=1.db'],
])('the data of the user %s is in the file %s', (user, file) => {
  expect([userFileName(user), userOfFile(file)]).toEqual([file, user]);
});

test.each(['', ' ', 'TAVU', 'Codes', 'CODE', 'blank'])('"%s" can’t be used as a user name', async (name) => {
  await database.open();
  await expect(database.openUser(name)).rejects.toThrow(/user name/);
  // For an unknown name `getDb` returns the database from before the login, so this shows that
  // nobody was signed in.
  expect(database.getDb()).toBe(database.getDb('nobody'));
});

test('a restored backup is added to the existing data, and its photos and changes still belong to their items', async () => {
  await database.open();
  await database.openUser('JO');
  const [chairId = 0] = await database.save('Remcost', { rpidnumber: '1234', rcdesc: 'Chair' });
  await database.save('File', { fitable: 'Remcost', fiitem: String(chairId) }, { bypass: true });
  // The round trip through JSON leaves only what a backup stored as text could contain.
  const backup = JSON.parse(JSON.stringify(await database.exportData(database.getDb('JO'))));
  await database.importData('JO', backup);
  const readIds = async (table: TableName, column: string) =>
    (await database.qp({ query: `SELECT ${column} AS id FROM ${table} ORDER BY tableID` })).map(({ id }) => id);
  const itemIds = (await readIds('Remcost', 'tableID')).map(String);
  expect(itemIds).toHaveLength(2);
  expect(await readIds('File', 'fiitem')).toEqual(itemIds);
  expect(await readIds('Sync', 'sid')).toEqual(itemIds);
});

test('a report that was being signed still has its photos after a backup is restored', async () => {
  await database.open();
  await database.openUser('DI');
  // This file takes ID 1, so the photo from the backup becomes 2 and the draft 3. The number
  // inside the draft's markup has to change from 1 to 2 as well.
  await database.save('File', { fidesc: 'Another customer' }, { bypass: true });
  const createReport = (id: number) => JSON.stringify({ body: `<img data-file="${id}" alt="">` });
  await database.importData('DI', [
    'File',
    [
      { tableID: 1, fidata: 'AAAA' },
      { fitype: 'Draft', fidata: createReport(1) },
    ],
  ]);
  const [, , draft] = await database.q({ table: 'File', order: 'tableID' });
  expect(draft?.fidata).toBe(createReport(2));
});

test("in a restored backup, a review's files belong to their answers, and pending changes are counted", async () => {
  await database.open();
  await database.openUser('AL');
  await database.save('Rating', { radesc: 'Somebody else' }, { bypass: true });
  await database.importData('AL', [
    'Rating',
    [{ tableID: 1, radesc: 'Mine' }],
    'File',
    [
      { fitype: 'Photo', fitable: 'Rating', firef: '1', fiitem: '10' },
      { fitype: 'Signature', firef: '1' },
      { fitype: 'Signature', firef: 'Inventory_1' },
      { fitype: 'Photo', fitable: 'Code', firef: '1', fiitem: '4711' },
    ],
    'Sync',
    [{ stable: 'Rating', sid: '1', sfk: '1234', sstatus: 'A' }],
    'Taken',
    [{ stable: 'Rating', sid: '1', sfk: '1234', sdata: 'radesc' }],
  ]);
  const files = await database.q({ table: 'File', order: 'tableID' });
  // The review moves from ID 1 to 2, and only references to it may change. `Inventory_1` isn't a
  // plain row ID, and the last photo belongs to another table, although its `firef` is 1 too.
  expect(files.map(({ firef, fiitem }) => `${firef}/${fiitem}`)).toEqual(['2/10', '2/', 'Inventory_1/', '1/4711']);
  expect(await database.qp({ query: 'SELECT sid FROM Taken' })).toEqual([{ sid: '2' }]);
  expect(current.syncCount).toBe(1);
});

test('a restored backup replaces rows that the server has sent since, but not rows with pending changes', async () => {
  await database.open();
  await database.openUser('BO');
  await database.save('Custcon', [{ ccid: '7', cctype: 'Office' }, { ccid: '8' }, { cctype: 'No key' }], {
    bypass: true,
  });
  await database.save('Custcon', { tableID: 2, cctype: 'Unsent' });
  // The backup's rows have the IDs 40 to 42. Key 7 replaces row 1, key 8 is added beside the
  // unsent row 2, and the empty key matches nothing, not even row 3, which has no key either.
  const rows = ['7', '8', ''].map((ccid, i) => ({ tableID: 40 + i, ccid, cctype: 'Backup' }));
  await database.importData('BO', ['Custcon', rows, 'Sync', [{ stable: 'Custcon', sid: '40', sstatus: 'M' }]]);
  const contacts = await database.q({ table: 'Custcon', order: 'tableID' });
  expect(contacts.map(({ ccid, cctype }) => ccid + cctype)).toEqual([
    '7Backup',
    '8Unsent',
    'No key',
    '8Backup',
    'Backup',
  ]);
  // The backup's change to row 40 now belongs to row 1, which that row has replaced.
  expect(await database.q({ table: 'Sync', order: 'tableID' })).toMatchObject([{ sid: '2' }, { sid: '1' }]);
});
