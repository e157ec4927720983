import { expect, test } from 'vitest';
import { sync, syncWorker } from '#core/sync/sync';
import { receiveJobs } from '#core/user/receive';
import { database } from '#database/database';
import { chat } from '#records/messages/chat';
import { plainDates } from '#values/time/dates';
import { addChair, JOB, readStoredLine, startDeviceWithJobs, withSetting } from '../testDevice';

/*
 * The office stores whole rows. So a device that sends an old row, in which it has changed a single column, would undo
 * what colleagues have changed in the other columns.
 */

const device = await startDeviceWithJobs(JOB);

test('a change of an item does not overwrite what a colleague has entered in the same item meanwhile', async () => {
  const itemId = await addChair('u-shared');
  await device.send();
  const [{ riid } = {}] = await device.officeRows('Reminvent', { rcunique: 'u-shared' });
  await device.editOfficeRows('Reminvent', { riid: riid!, rccomments: 'Loose leg' });
  await database.save('Remcost', { tableID: itemId, rcroom: 'Attic' });
  expect(await device.send()).toBe(true);
  const valuesOfBoth = { rccomments: 'Loose leg', rcroom: 'Attic' };
  expect(await device.officeRows('Reminvent', { rcunique: 'u-shared' })).toMatchObject([valuesOfBoth]);
  expect(await readStoredLine(itemId)).toMatchObject(valuesOfBoth);
});

test.each([
  ['may only send by itself', 'BackgroundSyncMode', 'Send', () => syncWorker('ChatSync', 'now')],
  ['receives nothing when it sends', 'SendOnlyOnSend', 'Yes', () => sync.sendOneJob('R10251')],
])('what a colleague has entered in the same item also stays if the device %s', async (_, setting, value, send) => {
  await database.save('Removal', { rnumber: 'R10251' }, { bypass: true });
  const itemId = await addChair('u-shared', { rpidnumber: 'R10251' });
  await withSetting(setting, value, async () => {
    await send();
    const [{ riid } = {}] = await device.officeRows('Reminvent', { rcunique: 'u-shared' });
    await device.editOfficeRows('Reminvent', { riid: riid!, rccomments: 'Loose leg' });
    await database.save('Remcost', { tableID: itemId, rcroom: 'Attic' });
    await send();
  });
  const valuesOfBoth = { rccomments: 'Loose leg', rcroom: 'Attic' };
  expect(await device.officeRows('Reminvent', { rcunique: 'u-shared' })).toMatchObject([valuesOfBoth]);
  expect(await readStoredLine(itemId)).toMatchObject(valuesOfBoth);
});

test.each([
  ['with all pending files', () => sync.sendRequest({ fileSync: true, silent: true }, 'withChanges')],
  ['directly', (fileId: number) => sync.sendFileRow(fileId)],
])('what a colleague has entered about a file stays when the file is sent %s', async (_, send) => {
  const [storedFile] = await database.q({ table: 'File', conditions: [{ name: 'rpidnumber', op: 'key', val: JOB }] });
  await device.editOfficeRows('File', { fiid: storedFile!.fiid, firef: 'Gate 4' });
  await database.save('File', { tableID: storedFile!.tableID, fidesc: 'Permit, signed' });
  expect(await send(storedFile!.tableID)).toMatchObject({ outcome: 'done' });
  expect(await device.officeRows('File', { fiid: storedFile!.fiid })).toMatchObject([
    { firef: 'Gate 4', fidesc: 'Permit, signed' },
  ]);
});

test('a message that the user has moved to another folder on one device stays there when they read it on another', async () => {
  await syncWorker('ChatSync_ALL', 'now');
  const [storedMessage] = await chat.get({ folder: 'inbox' });
  await device.editOfficeRows('Chat', { mid: storedMessage!.mid, chfolder: 'saved' });
  await chat.save({ tableID: storedMessage!.tableID, chread: 'Y' });
  await device.send();
  expect(await device.officeRows('Chat', { mid: storedMessage!.mid })).toMatchObject([
    { chfolder: 'saved', chread: 'Y' },
  ]);
});

test('a device without any jobs receives those of the coming days', async () => {
  await database.deleteData(true);
  await receiveJobs();
  expect(await database.recordCount('Removal')).toBeGreaterThan(1);
  await sync.finaliseSync();
});

test('a refresh also updates diary entries that are no longer the user’s own, with and without a job', async () => {
  const entriesOfToday = await device.officeRows('Diary', { dddateiso: plainDates.toIso() });
  const entriesOfUser = entriesOfToday.filter(({ ddlabact, ddassigned }) => `${ddlabact},${ddassigned}`.includes('JS'));
  const today = { start: 'now', end: 'now' };
  await sync.sendRequest(today, 'alone');
  const reassignedEntries = [
    entriesOfUser.find(({ rpidnumber }) => rpidnumber),
    entriesOfUser.find(({ rpidnumber }) => !rpidnumber),
  ];
  for (const entry of reassignedEntries)
    await device.editOfficeRows('Diary', { ddid: entry!.ddid!, ddlabact: 'AB', ddassigned: 'AB' });
  await sync.sendRequest(today, 'alone');
  const storedEntries = await database.q({
    table: 'Diary',
    conditions: [{ name: 'ddid', op: 'in', val: reassignedEntries.map((entry) => entry!.ddid!) }],
  });
  expect(storedEntries.map(({ ddlabact }) => ddlabact)).toEqual(['AB', 'AB']);
});
