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
  // Has it been sent since? It has not.
  vi.spyOn(message, 'confirm').mockResolvedValue(2);
  await prepareTestDevice();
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
  const [items, photos] = await database.queryMany([{ table: 'Remcost', order: 'tableID' }, { table: 'File' }]);
  expect([items?.length, photos?.length, current.syncCount]).toEqual([500, 11, 511]);
  expect(items?.[0]).toMatchObject({ rcdesc: 'Sofa 🛋', tableID: Number(photos?.[0]?.fiitem) });
  expect(await importBackup(text)).toMatch(/sync them first/);
});

test('a backup holds as many changes as the logout has told', async () => {
  const [tableID = 0] = await database.save('Remcost', { rpidnumber: '1234', rcid: '7' }, { bypass: true });
  for (const change of [{ rcdesc: 'Sofa' }, { rcroom: 'Hall' }]) await database.save('Remcost', { tableID, ...change });
  const told = current.syncCount;
  const text = await backUp();
  await database.deleteData(true);
  await importBackup(text);
  expect([told, vi.mocked(message.confirm).mock.lastCall?.[1]?.params]).toEqual([2, 2]);
});

test.each([
  ['hours without a job', () => database.save('Remcost', { rcdesc: 'Travel' })],
  [
    'a message',
    () => database.save('Chat', { chfolder: 'outbox', chsubject: 'We are late', guid: '1' }, { bypass: true }),
  ],
])('%s that came with a backup and wait can not come a second time', async (_, save) => {
  await save();
  const text = await backUp();
  await database.deleteData(true);
  expect([await importBackup(text), current.syncCount]).toEqual([undefined, 0]);
  expect(await importBackup(text)).toMatch(/sync them first/);
});

test('what was done today is done on a new phone, too: its own tasks and logos make room', async () => {
  const task = { rctype: 'Menu', rctable: 'Daily Task', rcmenutype: 'Check', rcdate: '28/12/26' };
  const logo = { fifilename: 'Logo.svg' };
  await database.save('Remcost', { ...task, rcstatus: 'Y' }, { bypass: true });
  await database.save('File', logo, { bypass: true });
  const text = await backUp();
  await database.deleteData(true);
  await database.save('Remcost', [task, { ...task, rcmenutype: 'Fuel' }], { bypass: true });
  await database.save('File', logo, { bypass: true });
  expect(await importBackup(text)).toBeUndefined();
  const tasks = await database.q({ table: 'Remcost', order: 'tableID' });
  expect(tasks.map(({ rcmenutype, rcstatus }) => rcmenutype + rcstatus)).toEqual(['CheckY', 'Fuel']);
  expect(await database.recordCount('File')).toBe(1);
});

test('a message that has left its outbox since the backup does not come back into it', async () => {
  const texts = ['We are late', 'On our way'].map((chsubject) => ({ chsubject, chfolder: 'outbox', guid: chsubject }));
  await database.save('Chat', texts, { bypass: true });
  const text = await backUp();
  await database.deleteData(true);
  await database.save('Chat', { ...texts[0], chfolder: 'sent', mid: '7' }, { bypass: true });
  expect(await importBackup(text)).toBeUndefined();
  const found = await database.q({ table: 'Chat', order: 'tableID' });
  expect(found.map(({ chsubject, chfolder }) => [chsubject, chfolder])).toEqual([
    ['We are late', 'sent'],
    ['On our way', 'outbox'],
  ]);
});

const theme = { ctype: 'Setting', ccode: 'Theme', rowid: '1' };
const vase = { ctype: 'Object', ccode: '9001', rowid: '3' };
const readCodes = () => database.q({ table: 'Code', order: 'tableID' });

/** A backup with four changed codes, and a device that has its codes under other row ids and lacks one. */
async function changeCodesAndDevice(): Promise<string> {
  const lock = { ctype: 'Setting', ccode: 'ClientPasswordLock', rowid: '2' };
  const bust = { ctype: 'Object', ccode: '9002', rowid: '4' };
  const room = { ctype: 'Room', ccode: 'Attic', rowid: '5' };
  const ids = await database.save('Code', [theme, lock, vase, bust, room], { bypass: true });
  const changes = [{ cvalue: 'Beach' }, { cvalue: 'secret' }, { clocation: 'A-02' }, { clocation: 'B-01' }];
  await database.save(
    'Code',
    changes.map((change, place) => ({ tableID: ids[place], ...change })),
  );
  setUserCodes(
    'KIM',
    (await readCodes()).filter(({ ctype }) => ctype === 'Setting'),
  );
  await database.save('Code', { tableID: ids[0], cvalue: 'Of the next user' }, { bypass: true });
  const text = await backUp();
  await database.deleteData(true);
  await database.qp({ query: 'DELETE FROM Code', db: database.getDb('code') });
  await database.save('Code', [room, { ...vase, cdesc: 'Renamed' }, lock, theme], { bypass: true });
  return text;
}

const unsentCodes = async () => {
  const all = await readCodes();
  const log = await database.q({ table: 'Sync', order: 'tableID' });
  return log.map(({ sid }) => all.find(({ tableID }) => tableID === Number(sid)));
};

test('unsent changes of codes come to another device, but for a password', async () => {
  const text = await changeCodesAndDevice();
  expect(text).not.toMatch(/secret|Attic/);
  expect(await importBackup(text)).toBeUndefined();
  expect(await unsentCodes()).toMatchObject([
    { ccode: 'Theme', cvalue: 'Beach' },
    { ccode: '9001', clocation: 'A-02', cdesc: 'Renamed' },
    { ccode: '9002', clocation: 'B-01' },
  ]);
  expect([(await readCodes()).length, getSetting('Theme').value]).toEqual([5, 'Beach']);
});

test('a code that was changed on the new device keeps that change', async () => {
  const text = await changeCodesAndDevice();
  await database.save('Code', { tableID: (await readCodes())[1]?.tableID, clocation: 'C-03' });
  await importBackup(text);
  expect((await unsentCodes()).map((row) => row?.clocation)).toEqual(['C-03', '', 'B-01']);
});

test("a warehouse object's photos stay its own, whether or not the new device knows it", async () => {
  const objects = [vase, { ctype: 'Object', ccode: '9002', rowid: '4' }];
  const ids = await database.save('Code', objects, { bypass: true });
  await database.save(
    'File',
    ids.map((fiitem) => ({ fitable: 'Code', fiitem })),
  );
  const text = await backUp();
  await database.deleteData(true);
  await database.qp({ query: 'DELETE FROM Code', db: database.getDb('code') });
  await database.save('Code', [theme, { ...vase, cdesc: 'Renamed' }], { bypass: true });
  await importBackup(text);
  const [all, photos] = [await readCodes(), await database.q({ table: 'File', order: 'tableID' })];
  expect(photos.map(({ fiitem }) => all.find(({ tableID }) => String(tableID) === fiitem))).toMatchObject([
    { ccode: '9001', cdesc: 'Renamed' },
    { ccode: '9002' },
  ]);
});

test('an import that fails leaves the codes as they were', async () => {
  const text = await changeCodesAndDevice();
  const before = await readCodes();
  await database.qp({ query: "CREATE TRIGGER stop BEFORE INSERT ON Sync BEGIN SELECT raise(ABORT, 'full'); END" });
  await expect(importBackup(text)).rejects.toThrow('full');
  await database.qp({ query: 'DROP TRIGGER stop' });
  expect(await readCodes()).toEqual(before);
});

test('a backup of the codes leaves out the settings that hold a password', async () => {
  const lock = { ctype: 'Setting', ccode: 'ClientPasswordLock', ckeyaction: 'crate' };
  await database.save('Code', [...Array(500).fill(lock), { ctype: 'Room', ccode: 'Attic' }], { bypass: true });
  const text = await new Blob((await writeBackup('CODE', database.getDb('code'))).parts).text();
  expect([!!parseBackup(text), text.includes('Attic'), text.includes('crate')]).toEqual([true, true, false]);
});

test('a file of codes asks before it is read, and leaves passwords and addresses as the office has set them', async () => {
  const lock = { ctype: 'Setting', ccode: 'ClientPasswordLock', rowid: '7', ckeyaction: 'crate' };
  await database.qp({ query: 'DELETE FROM Code', db: database.getDb('code') });
  const portal = { ctype: 'Setting', ccode: 'PaymentPortal', rowid: '8', ckeyaction: 'https://pay.example' };
  await database.save('Code', [lock, portal, { ...theme, cvalue: 'Blue' }], { bypass: true });
  const foreign = [
    { ...lock, ckeyaction: '' },
    { ...theme, rowid: '7' },
    { ...portal, rowid: '', ckeyaction: 'https://elsewhere.example' },
    { ...portal, ckeyaction: '' },
    { ...theme, cvalue: 'Amber' },
  ].map((row, place) => ({ ...row, tableID: place + 1 }));
  const read = async (button: number) => {
    vi.mocked(message.confirm).mockResolvedValue(button);
    await importBackup(JSON.stringify({ CODE: ['Code', foreign] }));
    return (await readCodes()).map(({ cvalue, ckeyaction }) => cvalue || ckeyaction).sort();
  };
  expect(await read(2)).toEqual(['Blue', 'crate', 'https://pay.example']);
  expect(await read(1)).toEqual(['Amber', 'crate', 'https://pay.example']);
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
  for await (const chunk of splitIntoChunks(
    parts.map((part) => new Blob([part])),
    4,
  ))
    chunks.push(chunk);
  expect(chunks).toEqual(expected);
});
