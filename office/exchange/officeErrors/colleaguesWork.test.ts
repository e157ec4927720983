import { expect, test } from 'vitest';
import { sync, syncWorker } from '#core/sync/sync';
import { receiveJobs } from '#core/user/receive';
import { database } from '#database/database';
import { chat } from '#records/messages/chat';
import { plainDates } from '#values/time/dates';
import { addChair, JOB, readStoredLine, startDeviceWithJobs, withSetting } from '../testDevice';

const device = await startDeviceWithJobs(JOB);

test('what a colleague has written into the same piece since stays, in an office that stores what it is sent', async () => {
  const id = await addChair('u-shared');
  await device.send();
  const [{ riid } = {}] = await device.officeRows('Reminvent', { rcunique: 'u-shared' });
  await device.editOfficeRows('Reminvent', { riid: riid!, rccomments: 'Loose leg' });
  await database.save('Remcost', { tableID: id, rcroom: 'Attic' });
  expect(await device.send()).toBe(true);
  const both = { rccomments: 'Loose leg', rcroom: 'Attic' };
  expect(await device.officeRows('Reminvent', { rcunique: 'u-shared' })).toMatchObject([both]);
  expect(await readStoredLine(id)).toMatchObject(both);
});

test.each([
  ['only sends by itself', 'BackgroundSyncMode', 'Send', () => syncWorker('ChatSync', 'now')],
  ['hears nothing when it sends', 'SendOnlyOnSend', 'Yes', () => sync.sendOneJob('R10251')],
])('a device that %s keeps a colleague’s words too', async (_, setting, value, send) => {
  await database.save('Removal', { rnumber: 'R10251' }, { bypass: true });
  const id = await addChair('u-shared', { rpidnumber: 'R10251' });
  await withSetting(setting, value, async () => {
    await send();
    const [{ riid } = {}] = await device.officeRows('Reminvent', { rcunique: 'u-shared' });
    await device.editOfficeRows('Reminvent', { riid: riid!, rccomments: 'Loose leg' });
    await database.save('Remcost', { tableID: id, rcroom: 'Attic' });
    await send();
  });
  const both = { rccomments: 'Loose leg', rcroom: 'Attic' };
  expect(await device.officeRows('Reminvent', { rcunique: 'u-shared' })).toMatchObject([both]);
  expect(await readStoredLine(id)).toMatchObject(both);
});

test.each([
  ['in its turn', () => sync.sendRequest({ fileSync: true, silent: true }, 'withChanges')],
  ['at once', (id: number) => sync.sendFileRow(id)],
])('what a colleague has written on a file stays when it is sent %s', async (_, send) => {
  const [stored] = await database.q({ table: 'File', conditions: [{ name: 'rpidnumber', op: 'key', val: JOB }] });
  await device.editOfficeRows('File', { fiid: stored!.fiid, firef: 'Gate 4' });
  await database.save('File', { tableID: stored!.tableID, fidesc: 'Permit, signed' });
  expect(await send(stored!.tableID)).toMatchObject({ outcome: 'done' });
  expect(await device.officeRows('File', { fiid: stored!.fiid })).toMatchObject([
    { firef: 'Gate 4', fidesc: 'Permit, signed' },
  ]);
});

test('a message that was filed on another device and is read on this one stays where it was filed', async () => {
  await syncWorker('ChatSync_ALL', 'now');
  const [own] = await chat.get({ folder: 'inbox' });
  await device.editOfficeRows('Chat', { mid: own!.mid, chfolder: 'saved' });
  await chat.save({ tableID: own!.tableID, chread: 'Y' });
  await device.send();
  expect(await device.officeRows('Chat', { mid: own!.mid })).toMatchObject([{ chfolder: 'saved', chread: 'Y' }]);
});

test('the first request for work names its days', async () => {
  await database.deleteData(true);
  await receiveJobs();
  expect(await database.recordCount('Removal')).toBeGreaterThan(1);
  await sync.finaliseSync();
});

test('a refresh takes away what is no longer the user’s, with and without a job', async () => {
  const entries = await device.officeRows('Diary', { dddateiso: plainDates.toIso() });
  const own = entries.filter(({ ddlabact, ddassigned }) => `${ddlabact},${ddassigned}`.includes('JS'));
  const days = { start: 'now', end: 'now' };
  await sync.sendRequest(days, 'alone');
  const left = [own.find(({ rpidnumber }) => rpidnumber), own.find(({ rpidnumber }) => !rpidnumber)];
  for (const entry of left)
    await device.editOfficeRows('Diary', { ddid: entry!.ddid!, ddlabact: 'AB', ddassigned: 'AB' });
  await sync.sendRequest(days, 'alone');
  const here = await database.q({
    table: 'Diary',
    conditions: [{ name: 'ddid', op: 'in', val: left.map((entry) => entry!.ddid!) }],
  });
  expect(here.map(({ ddlabact }) => ddlabact)).toEqual(['AB', 'AB']);
});
