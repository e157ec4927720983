import { beforeEach, expect, test } from 'vitest';
import { sql } from '#device/sql/sql';
import { current } from '#session/current';
import { events } from '#session/events';
import { database, type TableName } from '../database';
import { userFileName, userOfFile } from './userFile';

const run = async (file: string, ...statements: string[]) => {
  const results = await (await sql.open(file)).run(statements.map((text) => ({ sql: text })));
  return results.at(-1)?.rows ?? [];
};

beforeEach(() => database.deleteDb());

test('work done before the first login moves to the user, and its parts still belong together', async () => {
  await database.open();
  await database.save('Remcost', [{}, {}], { bypass: true });
  const [item = 0, gone = 0] = await database.save('Remcost', [{ rpidnumber: '1234', rcdesc: 'Chair' }, {}]);
  await database.save('File', { fitable: 'remcost', fiitem: String(item) }, { bypass: true });
  await database.del('Remcost', gone);
  // This user has worked on the device before.
  const tables = await run('tavu.db', "SELECT sql FROM sqlite_master WHERE name = 'Remcost'");
  await run(
    'JO.db',
    String(tables[0]?.sql),
    "INSERT INTO Remcost (rcdesc) VALUES ('Bed'), ('Sofa'), ('Desk'), ('Lamp')",
  );

  // The app is stopped between the copy and the clearing.
  await run('tavu.db', "CREATE TRIGGER stop BEFORE DELETE ON Sync BEGIN SELECT raise(ABORT, 'stopped'); END");
  await expect(database.openUser('JO')).rejects.toThrow('stopped');
  await run('tavu.db', 'DROP TRIGGER stop');

  await database.openUser('JO');
  const [chair] = await database.q({ table: 'Remcost', conditions: [{ name: 'rcdesc', op: 'eq', val: 'Chair' }] });
  expect(chair?.tableID).toBeGreaterThan(4);
  expect(await database.recordCount('Remcost')).toBe(7);
  expect(await database.getLast('File')).toMatchObject([{ fiitem: String(chair?.tableID) }]);
  const log = await database.q({ table: 'Sync', order: 'tableID' });
  const removed = log.at(-1)?.sid;
  expect(log.map(({ sid, sstatus }) => [sid, sstatus])).toEqual([
    [String(chair?.tableID), 'A'],
    [removed, 'A'],
    [removed, 'D'],
  ]);
  expect(await database.save('Remcost', {}, { bypass: true })).not.toContain(Number(removed));
  expect(current.syncCount).toBe(1);
  expect(await run('tavu.db', 'SELECT tableID FROM Remcost UNION SELECT tableID FROM Sync')).toEqual([]);
});

test('an older database gains what it lacks and keeps its rows', async () => {
  await run(
    'tavu.db',
    'CREATE TABLE Remcost (tableID INTEGER PRIMARY KEY AUTOINCREMENT, RCDESC TEXT, oldcolumn TEXT)',
    "INSERT INTO Remcost (rcdesc, oldcolumn) VALUES ('Chair', 'x')",
    'CREATE INDEX Remcost_Type ON Remcost (oldcolumn)',
  );
  await database.open();
  expect(await database.q({ table: 'Remcost' })).toMatchObject([{ rcroom: '', oldcolumn: 'x' }]);
  const [type] = await run('tavu.db', "SELECT group_concat(name) AS columns FROM pragma_index_info('Remcost_Type')");
  expect(type?.columns).toBe('rpidnumber,rctype');
  const indexes = await run('tavu.db', "SELECT name FROM sqlite_master WHERE type = 'index' AND tbl_name = 'Remcost'");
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

test('a build that failed is made up for at the next start', async () => {
  await run('codes.db', 'CREATE VIEW Waybill AS SELECT 1');
  await expect(database.open()).rejects.toThrow();
  await expect(database.q({ table: 'Code', nowait: true })).rejects.toThrow('Query dropped; database not ready.');
  const waiting = database.save('Waybill', { wdesc: 'Crate' });
  await run('codes.db', 'DROP VIEW Waybill');
  await database.open();
  expect(await waiting).toEqual([1]);
  expect(await database.q({ table: 'Code' })).toEqual([]);
});

/** Fills a page with rubbish, as a failing memory chip does. */
const spoil = (file: string, page: unknown) =>
  run(
    file,
    `UPDATE sqlite_dbpage SET data = CAST(replace(hex(zeroblob(length(data) / 2)), '0', 'M') AS blob) WHERE pgno = ${page}`,
  );

test('a damaged file locks nobody out: what can be read of it goes on in a new one', async () => {
  await database.open();
  await database.openUser('JO');
  const chairs = Array.from({ length: 500 }, (_, i) => ({ rcdesc: `Chair ${i + 1}` }));
  await database.save('Remcost', chairs);
  await database.save('Removal', { rnumber: '1234', rsynctoken: '240307' }, { bypass: true });
  const [leaf] = await run('JO.db', "SELECT pageno FROM dbstat WHERE name = 'Remcost' AND pagetype = 'leaf' LIMIT 1");
  await spoil('JO.db', leaf?.pageno);
  await expect(database.q({ table: 'Remcost' })).rejects.toMatchObject({ cause: 'damaged' });

  // A colleague who signs in looks for unsent work.
  await database.openUser('KIM');
  await database.countPendingChanges('JO');
  const told: string[] = [];
  const stop = events.on('notice', ({ title }) => told.push(title));
  await database.openUser('JO');
  await database.openUser('JO');
  stop();
  expect(told).toEqual(['Damaged Data']);
  const found = await database.q({ table: 'Remcost' });
  expect(found.length).toBeGreaterThan(400);
  expect(found.every(({ tableID, rcdesc }) => rcdesc === `Chair ${tableID}`)).toBe(true);
  expect(await database.recordCount('Sync')).toBe(500);
  expect(await database.q({ table: 'Removal' })).toMatchObject([{ rnumber: '1234', rsynctoken: '' }]);
  expect(await sql.listFiles()).not.toContain('JO.db');
});

test('codes that can not be read are as good as none: the office sends them again', async () => {
  await database.open();
  await database.save('Code', { ccode: 'A' });
  await spoil('codes.db', 1);
  await (await sql.open('codes.db')).close();
  await database.open();
  expect(await database.q({ table: 'Code' })).toEqual([]);
  await database.save('Code', { ccode: 'B' });
  await database.open();
  expect(await database.q({ table: 'Code' })).toMatchObject([{ ccode: 'B' }]);
});

test('openings that overlap take turns', async () => {
  await Promise.all([database.open(), database.open(), database.openUser('JO'), database.openUser('KIM')]);
  expect(database.getDb().alias).toBe('KIM');
});

test('each user has a database of his own, and a run can stay with the one it began in', async () => {
  await database.open();
  await database.openUser('JO');
  const jo = database.getDb();
  await database.openUser('KIM');
  await database.save('Removal', { rnumber: '1234' }, { db: jo });
  expect(current.syncCount).toBe(0);
  expect(await database.q({ table: 'Removal' })).toEqual([]);
  await database.openUser('JO');
  expect(await database.recordCount('Removal')).toBe(1);
  expect(current.syncCount).toBe(1);

  // Who is at work goes on with his data, though they can't be opened once more: for a backup, say.
  const stop = "CREATE TRIGGER stop BEFORE DELETE ON Code BEGIN SELECT raise(ABORT, 'stopped'); END";
  await run('JO.db', "INSERT INTO Code (ccode) VALUES ('A')", stop);
  await expect(database.importData('JO', [])).rejects.toThrow('stopped');
  expect(await database.recordCount('Removal')).toBe(1);
});

test.each([
  ['JOHN', 'JOHN.db'],
  ['jo.b-2_x@movers.com', 'jo.b-2_x@movers.com.db'],
  ['../../x', '=2e=.=2f=..=2f=x.db'],
  ["O'HARA 1", 'O=27=HARA=20=1.db'],
])('the data of %s stand in %s', (user, file) => {
  expect([userFileName(user), userOfFile(file)]).toEqual([file, user]);
});

test.each(['', ' ', 'TAVU', 'Codes', 'CODE', 'blank'])('"%s" is no user name', async (name) => {
  await database.open();
  await expect(database.openUser(name)).rejects.toThrow(/user name/);
  expect(database.getDb()).toBe(database.getDb('nobody'));
});

test('a backup comes back with its links, beside what is there', async () => {
  await database.open();
  await database.openUser('JO');
  const [item = 0] = await database.save('Remcost', { rpidnumber: '1234', rcdesc: 'Chair' });
  await database.save('File', { fitable: 'Remcost', fiitem: String(item) }, { bypass: true });
  const backup = JSON.parse(JSON.stringify(await database.exportData(database.getDb('JO'))));
  await database.importData('JO', backup);
  const ids = async (table: TableName, column: string) =>
    (await database.qp({ query: `SELECT ${column} AS id FROM ${table} ORDER BY tableID` })).map(({ id }) => id);
  const items = (await ids('Remcost', 'tableID')).map(String);
  expect(items).toHaveLength(2);
  expect(await ids('File', 'fiitem')).toEqual(items);
  expect(await ids('Sync', 'sid')).toEqual(items);
});

test('a paper that was being signed comes back with its own photos', async () => {
  await database.open();
  await database.openUser('DI');
  await database.save('File', { fidesc: 'Another customer' }, { bypass: true });
  const fidata = (id: number) => JSON.stringify({ body: `<img data-file="${id}" alt="">` });
  await database.importData('DI', [
    'File',
    [
      { tableID: 1, fidata: 'AAAA' },
      { fitype: 'Draft', fidata: fidata(1) },
    ],
  ]);
  const [, , draft] = await database.q({ table: 'File', order: 'tableID' });
  expect(draft?.fidata).toBe(fidata(2));
});

test("a review's files come back to their answer, codes stay codes, and what waits is counted", async () => {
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
  expect(files.map(({ firef, fiitem }) => `${firef}/${fiitem}`)).toEqual(['2/10', '2/', 'Inventory_1/', '1/4711']);
  expect(await database.qp({ query: 'SELECT sid FROM Taken' })).toEqual([{ sid: '2' }]);
  expect(current.syncCount).toBe(1);
});

test('a backup takes the place of what the office has sent since, but never of unsent work', async () => {
  await database.open();
  await database.openUser('BO');
  await database.save('Custcon', [{ ccid: '7', cctype: 'Office' }, { ccid: '8' }, { cctype: 'No key' }], {
    bypass: true,
  });
  await database.save('Custcon', { tableID: 2, cctype: 'Unsent' });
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
  expect(await database.q({ table: 'Sync', order: 'tableID' })).toMatchObject([{ sid: '2' }, { sid: '1' }]);
});
