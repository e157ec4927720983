import { beforeEach, expect, test, vi } from 'vitest';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { prepareTestDevice } from '#records/items/remcost.fixture';
import { setUserCodes } from '#session/access/userData';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { parseBackup, splitIntoChunks, writeBackup } from './backupText';
import { importBackup } from './importBackup';

beforeEach(async () => {
  // The user answers that the changes in the backup were not sent.
  vi.spyOn(message, 'confirm').mockResolvedValue(2);
  await prepareTestDevice();
  current.sync = { username: 'KIM', password: '', salt: '' };
});

const createBackup = async () => new Blob((await writeBackup('KIM', database.getDb())).parts).text();

test('a backup contains the state of one moment, and can be imported with all unsent changes', async () => {
  const [item] = await database.save('Remcost', Array(500).fill({ rpidnumber: '1234', rcdesc: 'Sofa 🛋' }));
  await database.save('File', Array(11).fill({ rpidnumber: '1234', fitable: 'Remcost', fiitem: item, fidata: 'AAAA' }));
  const writing = createBackup();
  const savingAnotherItem = database.save('Remcost', { rpidnumber: '1234' });
  const [text] = await Promise.all([writing, savingAnotherItem]);
  expect(text).toMatch(/^\{"KIM":\["Chat",\[\],[ -~]*$/);
  await database.deleteData(true);
  expect(await importBackup(text)).toBeUndefined();
  const [items, photos] = await database.queryMany([{ table: 'Remcost', order: 'tableID' }, { table: 'File' }]);
  expect([items?.length, photos?.length, current.syncCount]).toEqual([500, 11, 511]);
  expect(items?.[0]).toMatchObject({ rcdesc: 'Sofa 🛋', tableID: Number(photos?.[0]?.fiitem) });
  expect(await importBackup(text)).toMatch(/sync them first/);
});

test('the import names the same number of unsent changes as signing out did', async () => {
  const [tableID = 0] = await database.save('Remcost', { rpidnumber: '1234', rcid: '7' }, { bypass: true });
  for (const change of [{ rcdesc: 'Sofa' }, { rcroom: 'Hall' }]) await database.save('Remcost', { tableID, ...change });
  const countAtSignOut = current.syncCount;
  const text = await createBackup();
  await database.deleteData(true);
  await importBackup(text);
  expect([countAtSignOut, vi.mocked(message.confirm).mock.lastCall?.[1]?.params]).toEqual([2, 2]);
});

test.each([
  ['time that belongs to no job', () => database.save('Remcost', { rcdesc: 'Travel' })],
  [
    'a message',
    () => database.save('Chat', { chfolder: 'outbox', chsubject: 'We are late', guid: '1' }, { bypass: true }),
  ],
])('after an import with %s that is not sent yet, the same backup can not be imported again', async (_, save) => {
  await save();
  const text = await createBackup();
  await database.deleteData(true);
  expect([await importBackup(text), current.syncCount]).toEqual([undefined, 0]);
  expect(await importBackup(text)).toMatch(/sync them first/);
});

test('tasks of today that are done in the backup are done on a new phone too, and none is there twice', async () => {
  const task = { rctype: 'Menu', rctable: 'Daily Task', rcmenutype: 'Check', rcdate: '28/12/26' };
  const logo = { fifilename: 'Logo.svg' };
  await database.save('Remcost', { ...task, rcstatus: 'Y' }, { bypass: true });
  await database.save('File', logo, { bypass: true });
  const text = await createBackup();
  await database.deleteData(true);
  await database.save('Remcost', [task, { ...task, rcmenutype: 'Fuel' }], { bypass: true });
  await database.save('File', logo, { bypass: true });
  expect(await importBackup(text)).toBeUndefined();
  const tasks = await database.q({ table: 'Remcost', order: 'tableID' });
  expect(tasks.map(({ rcmenutype, rcstatus }) => rcmenutype + rcstatus)).toEqual(['CheckY', 'Fuel']);
  expect(await database.recordCount('File')).toBe(1);
});

test('a message that was sent since the backup is not put into the outbox again', async () => {
  const messages = ['We are late', 'On our way'].map((chsubject) => ({
    chsubject,
    chfolder: 'outbox',
    guid: chsubject,
  }));
  await database.save('Chat', messages, { bypass: true });
  const text = await createBackup();
  await database.deleteData(true);
  await database.save('Chat', { ...messages[0], chfolder: 'sent', mid: '7' }, { bypass: true });
  expect(await importBackup(text)).toBeUndefined();
  const storedMessages = await database.q({ table: 'Chat', order: 'tableID' });
  expect(storedMessages.map(({ chsubject, chfolder }) => [chsubject, chfolder])).toEqual([
    ['We are late', 'sent'],
    ['On our way', 'outbox'],
  ]);
});

const theme = { ctype: 'Setting', ccode: 'Theme', rowid: '1' };
const vase = { ctype: 'Object', ccode: '9001', rowid: '3' };
const readCodes = () => database.q({ table: 'Code', order: 'tableID' });

/**
 * Creates a backup with four changed codes. Then simulates another device, which has the codes under other row IDs and
 * lacks one of them.
 */
async function prepareBackupForOtherDevice(): Promise<string> {
  const lock = { ctype: 'Setting', ccode: 'ClientPasswordLock', rowid: '2' };
  const bust = { ctype: 'Object', ccode: '9002', rowid: '4' };
  const room = { ctype: 'Room', ccode: 'Attic', rowid: '5' };
  const ids = await database.save('Code', [theme, lock, vase, bust, room], { bypass: true });
  const changes = [{ cvalue: 'Beach' }, { cvalue: 'secret' }, { clocation: 'A-02' }, { clocation: 'B-01' }];
  await database.save(
    'Code',
    changes.map((change, index) => ({ tableID: ids[index], ...change })),
  );
  setUserCodes(
    'KIM',
    (await readCodes()).filter(({ ctype }) => ctype === 'Setting'),
  );
  await database.save('Code', { tableID: ids[0], cvalue: 'Of the next user' }, { bypass: true });
  const text = await createBackup();
  await database.deleteData(true);
  await database.qp({ query: 'DELETE FROM Code', db: database.getDb('code') });
  await database.save('Code', [room, { ...vase, cdesc: 'Renamed' }, lock, theme], { bypass: true });
  return text;
}

const readUnsentCodes = async () => {
  const codes = await readCodes();
  const changeLog = await database.q({ table: 'Sync', order: 'tableID' });
  return changeLog.map(({ sid }) => codes.find(({ tableID }) => tableID === Number(sid)));
};

test('unsent changes of codes are imported on another device, except for passwords', async () => {
  const text = await prepareBackupForOtherDevice();
  expect(text).not.toMatch(/secret|Attic/);
  expect(await importBackup(text)).toBeUndefined();
  expect(await readUnsentCodes()).toMatchObject([
    { ccode: 'Theme', cvalue: 'Beach' },
    { ccode: '9001', clocation: 'A-02', cdesc: 'Renamed' },
    { ccode: '9002', clocation: 'B-01' },
  ]);
  expect([(await readCodes()).length, getSetting('Theme').value]).toEqual([5, 'Beach']);
});

test('a code that was changed on the other device keeps this change', async () => {
  const text = await prepareBackupForOtherDevice();
  await database.save('Code', { tableID: (await readCodes())[1]?.tableID, clocation: 'C-03' });
  await importBackup(text);
  expect((await readUnsentCodes()).map((row) => row?.clocation)).toEqual(['C-03', '', 'B-01']);
});

test('the photos of a warehouse object still belong to it on another device, even if the object was unknown there', async () => {
  const objects = [vase, { ctype: 'Object', ccode: '9002', rowid: '4' }];
  const ids = await database.save('Code', objects, { bypass: true });
  await database.save(
    'File',
    ids.map((fiitem) => ({ fitable: 'Code', fiitem })),
  );
  const text = await createBackup();
  await database.deleteData(true);
  await database.qp({ query: 'DELETE FROM Code', db: database.getDb('code') });
  await database.save('Code', [theme, { ...vase, cdesc: 'Renamed' }], { bypass: true });
  await importBackup(text);
  const codes = await readCodes();
  const photos = await database.q({ table: 'File', order: 'tableID' });
  expect(photos.map(({ fiitem }) => codes.find(({ tableID }) => String(tableID) === fiitem))).toMatchObject([
    { ccode: '9001', cdesc: 'Renamed' },
    { ccode: '9002' },
  ]);
});

test('an import that fails changes no codes', async () => {
  const text = await prepareBackupForOtherDevice();
  const codesBefore = await readCodes();
  await database.qp({ query: "CREATE TRIGGER stop BEFORE INSERT ON Sync BEGIN SELECT raise(ABORT, 'full'); END" });
  await expect(importBackup(text)).rejects.toThrow('full');
  await database.qp({ query: 'DROP TRIGGER stop' });
  expect(await readCodes()).toEqual(codesBefore);
});

test('a backup of the codes contains no passwords', async () => {
  const lock = { ctype: 'Setting', ccode: 'ClientPasswordLock', ckeyaction: 'crate' };
  await database.save('Code', [...Array(500).fill(lock), { ctype: 'Room', ccode: 'Attic' }], { bypass: true });
  const text = await new Blob((await writeBackup('CODE', database.getDb('code'))).parts).text();
  expect([!!parseBackup(text), text.includes('Attic'), text.includes('crate')]).toEqual([true, true, false]);
});

test('codes are imported only after a confirmation, and never change passwords or addresses', async () => {
  const lock = { ctype: 'Setting', ccode: 'ClientPasswordLock', rowid: '7', ckeyaction: 'crate' };
  await database.qp({ query: 'DELETE FROM Code', db: database.getDb('code') });
  const portal = { ctype: 'Setting', ccode: 'PaymentPortal', rowid: '8', ckeyaction: 'https://pay.example' };
  await database.save('Code', [lock, portal, { ...theme, cvalue: 'Blue' }], { bypass: true });
  const codesInFile = [
    { ...lock, ckeyaction: '' },
    { ...theme, rowid: '7' },
    { ...portal, rowid: '', ckeyaction: 'https://elsewhere.example' },
    { ...portal, ckeyaction: '' },
    { ...theme, cvalue: 'Amber' },
  ].map((row, index) => ({ ...row, tableID: index + 1 }));
  const importAndReadValues = async (pressedButton: number) => {
    vi.mocked(message.confirm).mockResolvedValue(pressedButton);
    await importBackup(JSON.stringify({ CODE: ['Code', codesInFile] }));
    return (await readCodes()).map(({ cvalue, ckeyaction }) => cvalue || ckeyaction).sort();
  };
  expect(await importAndReadValues(2)).toEqual(['Blue', 'crate', 'https://pay.example']);
  expect(await importAndReadValues(1)).toEqual(['Amber', 'crate', 'https://pay.example']);
});

test.each([
  ['{"KIM":["Chat",[{"chsubject":"Hi"}],"Diary",[{', /not a whole/],
  ['{"KIM":["Chat",[{"chsubject":"Hi"}],"Diary"]}', /not a whole/],
  ['{"KIM":["Chat",[{"chsubject":"Hi"}],"Recipes",[]]}', /not a whole/],
  ['{"KIM":["Chat",[{"chsubject":"Hi"},7]]}', /not a whole/],
  ['{"KIM":[]}', /not a whole/],
  ['', /not a whole/],
  ['{"JO":["Chat",[{"chsubject":"Hi"}]]}', /another user/],
])('the text %s is refused, and nothing is imported', async (text, reason) => {
  expect(await importBackup(text)).toMatch(reason);
  expect([database.getDb().alias, await database.recordCount('Chat')]).toEqual(['KIM', 0]);
});

test.each([
  [['ab', 'cä'], ['abcä']],
  [
    ['a', 'bcdefghi'],
    ['abcd', 'efgh', 'i'],
  ],
])('the parts %j are divided into chunks without damaging any character', async (parts, expected) => {
  const chunks = [];
  for await (const chunk of splitIntoChunks(
    parts.map((part) => new Blob([part])),
    4,
  ))
    chunks.push(chunk);
  expect(chunks).toEqual(expected);
});
