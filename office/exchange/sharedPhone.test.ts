/*
 * Checks that a phone used by several colleagues in turn keeps each one's unsent work apart and
 * sends it under its owner's name. The first test changes users with `signIn` and looks at codes.
 * The others go through `user.login` and `user.logout` while `connect` switches the network off
 * and on, so that work piles up offline and leaves at the next login or at `beginDay`. All tests
 * share one device, one office and the global network state, so those that disconnect also
 * reconnect before they end.
 */
import { expect, test, vi } from 'vitest';
import { sendStatus, sendWaitingStatus } from '#core/mail/postman';
import { sync } from '#core/sync/sync';
import { applyUserCodes } from '#core/user/session';
import { user } from '#core/user/user';
import { database } from '#database/database';
import { type NetworkState, network } from '#device/network';
import { code } from '#records/codes/code';
import { file } from '#records/files/file';
import { current } from '#session/current';
import { events } from '#session/events';
import { addChair, JOB, startDevice } from './testDevice';

// Vitest moves this call above the imports, so modules that import `applyStyle` get the empty
// function from the start.
vi.mock('#core/view/shell/shellStyle', () => ({ applyStyle: () => {} }));

const device = await startDevice();

const codeOf = async (ctype: string, ccode: string) => (await code.getByCode(ctype, ccode))[0]!;
const atOffice = async (rowid: string) => (await device.rows('Code')).find((row) => row.rowid === rowid)!;

/**
 * The codes are applied last, when the named user is already the current one.
 */
async function signIn(name: string): Promise<void> {
  device.logout();
  await device.login(name);
  await applyUserCodes(name);
}

test("one user's unsent changes of codes outlast a colleague's downloads, and go as his own", async () => {
  // A code with a location is needed, because clearing an empty one would change nothing.
  const vase = (await code.getByType('Object')).find(({ clocation }) => clocation)!;
  const page = await codeOf('Setting', 'StartingPage');
  const choose = (cvalue: string) => code.save({ tableID: page.tableID, cvalue });

  await signIn('KB');
  await code.save({ tableID: vase.tableID, clocation: '' });
  await choose('Jobs');
  await signIn('JS');
  // KB has chosen 'Jobs' but not sent it, so JS must not see it.
  expect((await codeOf('Setting', 'StartingPage')).cvalue).toBe('');
  await choose('Diary');
  const codes = { ...sync.wrapper('Codes'), username: 'JS', password: 'practice', silent: true };
  expect((await sync.ask(codes)).outcome).toBe('done');
  // The office hasn't heard of KB's change yet, so JS still finds the old location after his
  // download.
  expect((await codeOf('Object', vase.ccode)).clocation).toBe(vase.clocation);

  await signIn('KB');
  expect((await codeOf('Setting', 'StartingPage')).cvalue).toBe('Jobs');
  expect(await device.send()).toBe(true);
  expect(await device.pending()).toEqual([]);
  expect(await atOffice(vase.rowid)).toMatchObject({ clocation: '' });
});

const connect = (connected: boolean) => {
  (network.state as { value: NetworkState }).value = { connected, type: connected ? 'wifi' : 'none' };
};
const enter = (username: string) => user.login({ username, password: 'practice', vehicle: '', remember: true });

test('what somebody has left here without a network goes in his name, photos too, before his colleague begins', async () => {
  expect(await enter('KB')).toBeUndefined();
  connect(false);
  await addChair('h1');
  await database.save('Remcost', { rctype: 'Labour', rcdesc: 'Hours of no job', rcunique: 'h2' });
  await file.save({ fifilename: 'harp.jpg', fitype: 'Photo', fidata: 'AAAA', rpidnumber: JOB });
  // The chair, the hours and the photo.
  expect(await database.countWaiting()).toBe(3);
  await user.logout();
  connect(true);
  expect(await enter('JS')).toBeUndefined();
  expect([current.user.ccode, await database.countWaiting('KB')]).toEqual(['JS', 0]);
  expect(await device.rows('Reminvent', { rcunique: 'h1' })).toHaveLength(1);
  expect(await device.rows('File', { fifilename: 'harp.jpg' })).toHaveLength(1);

  connect(false);
  await database.save('Remcost', { rctype: 'Labour', rcdesc: 'Hours of JS', rcunique: 'h4' });
  await user.logout();
  // KB enters while there is still no network, so the line that JS left can go only at `beginDay`,
  // after the reconnection.
  expect(await enter('KB')).toBeUndefined();
  connect(true);
  expect(await user.beginDay()).toBeUndefined();
  expect([current.user.ccode, await database.countWaiting('JS')]).toEqual(['KB', 0]);
});

test('his status updates go, too; what the office refuses waits until he reads it himself', async () => {
  const stops = [events.on('leaving', (waitFor) => waitFor(sendWaitingStatus()))];
  expect(await enter('KB')).toBeUndefined();
  connect(false);
  await sendStatus({ type: 'Message', to: 'OFFICE', subject: 'Delayed', message: 'One hour', folder: 'sent' });
  await user.logout();
  connect(true);
  expect(await enter('JS')).toBeUndefined();
  expect(await device.rows('Chat', { chsubject: 'Delayed', chfolder: 'sent' })).toMatchObject([{ chfrom: 'KB' }]);
  await user.logout();

  expect(await enter('KB')).toBeUndefined();
  connect(false);
  await addChair('h3');
  await user.logout();
  connect(true);
  // The fault concerns only the chair 'h3' and lasts for several attempts, so a repeated request
  // is refused too.
  await device.misbehave({ error: 'FALSE Closed for lunch.', about: 'h3', times: 9 });
  const told: unknown[] = [];
  // The user name is read at the moment of the notice. It shows that the sending ran as KB,
  // although JS is the one logging in.
  stops.push(events.on('notice', ({ title, isNews }) => told.push([current.sync.username, title, isNews])));
  expect(await enter('JS')).toBeUndefined();
  for (const stop of stops) stop();
  expect([await database.countWaiting('KB'), told]).toEqual([1, [['KB', 'Changes Not Sent', true]]]);
});
