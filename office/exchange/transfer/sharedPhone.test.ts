import { expect, test, vi } from 'vitest';
import { sendAutomaticMessages, sendForSignedOutUsers, sendStatusMessage } from '#core/mail/automaticMessages';
import { sync, syncWorker } from '#core/sync/sync';
import { applyUserCodes } from '#core/user/session';
import { countPendingByUser } from '#core/user/signedOutUsers';
import { user } from '#core/user/user';
import { database } from '#database/database';
import { type NetworkState, network } from '#device/network';
import { code } from '#records/codes/code';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { events } from '#session/events';
import { addChair, JOB, readStoredLine, startDevice } from '../testDevice';

vi.mock('#core/view/shell/shellStyle', () => ({ applyStyle: () => {} }));

const device = await startDevice();

const codeOf = async (ctype: string, ccode: string) => (await code.getByCode(ctype, ccode))[0]!;
const atOffice = async (rowid: string) => (await device.officeRows('Code')).find((row) => row.rowid === rowid)!;

async function signIn(name: string): Promise<void> {
  device.logout();
  await device.login(name);
  await applyUserCodes(name);
}

test("one user's unsent changes of codes outlast a colleague's downloads, and go as his own", async () => {
  const vase = (await code.getByType('Object')).find(({ clocation }) => clocation)!;
  const page = await codeOf('Setting', 'StartingPage');
  const choose = (cvalue: string) => code.save({ tableID: page.tableID, cvalue });

  await signIn('KB');
  await code.save({ tableID: vase.tableID, clocation: '' });
  await choose('Jobs');
  await signIn('JS');
  expect((await codeOf('Setting', 'StartingPage')).cvalue).toBe('');
  await choose('Diary');
  const codes = { ...sync.wrapper('Codes'), username: 'JS', password: 'practice', silent: true };
  expect((await sync.sendRequest(codes)).outcome).toBe('done');
  expect((await codeOf('Object', vase.ccode)).clocation).toBe(vase.clocation);

  await signIn('KB');
  expect((await codeOf('Setting', 'StartingPage')).cvalue).toBe('Jobs');
  expect(await device.send()).toBe(true);
  expect(await device.pendingChanges()).toEqual([]);
  expect(await atOffice(vase.rowid)).toMatchObject({ clocation: '' });
});

const connect = (connected: boolean) => {
  (network.state as { value: NetworkState }).value = { connected, type: connected ? 'wifi' : 'none' };
};
const enter = (username: string) => user.login({ username, password: 'practice', vehicle: '', remember: true });

/** The regular run, and what follows it. */
async function run(): Promise<void> {
  await syncWorker('ChatSync', 'now');
  await sendForSignedOutUsers();
}

test('what somebody has left here without a network goes in his name while his colleague works, who hears of it', async () => {
  expect(await enter('JS')).toBeUndefined();
  expect(await enter('KB')).toBeUndefined();
  await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'alone');
  connect(false);
  await addChair('h1');
  await database.save('Diary', { rpidnumber: JOB, ddtype: 'Payment', dddesc: 'Card' });
  await file.save({ fifilename: 'harp.jpg', fitype: 'Photo', fidata: 'AAAA', rpidnumber: JOB });
  await code.save({ tableID: (await codeOf('Setting', 'StartingPage')).tableID, cvalue: 'Jobs' });
  await user.logout();
  expect(await countPendingByUser()).toEqual([{ name: 'KB', pendingChanges: 4 }]);

  expect(await enter('JS')).toBeUndefined();
  const own = await addChair('h2');
  connect(true);
  await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'alone');
  await run();
  const conditions = [{ name: 'rcunique', op: 'eq', val: 'h1' }] as const;
  await vi.waitFor(async () => expect(await database.q({ table: 'Remcost', conditions })).toHaveLength(1));
  expect(await device.officeRows('Diary', { dddesc: 'Card' })).toHaveLength(1);
  expect([current.user.ccode, (await device.pendingChanges()).length, await readStoredLine(own)]).toMatchObject([
    'JS',
    0,
    { rcunique: 'h2' },
  ]);
  // A photo, and what he has chosen for himself, wait for him.
  expect(await countPendingByUser()).toEqual([{ name: 'KB', pendingChanges: 2 }]);
  await run();
  expect(await device.officeRows('Reminvent', { rcunique: 'h1' })).toHaveLength(1);
});

test('what the app has written for somebody who left goes once and in his name, after its job, and is in the diary when he is back', async () => {
  expect(await enter('KB')).toBeUndefined();
  // His changes go, then his files: once the job has gone, too, the message is all that he has left.
  for (const fileSync of [false, true]) await device.send({ fileSync });
  connect(false);
  await database.save('Removal', { rnumber: '999999', rnum: '999999', rlast: 'Moreau' });
  const to = 'hale@example.org';
  await sendStatusMessage({
    type: 'Email',
    action: 'Send',
    folder: 'sent',
    to,
    number: '999999',
    subject: 'Ref: 999999',
  });
  await user.logout();
  expect(await enter('JS')).toBeUndefined();
  connect(true);
  await run();
  await run();
  const [{ rnumber } = {}] = await device.officeRows('Removal', { rlast: 'Moreau' });
  const sent = { chsubject: `Ref: ${rnumber}`, rpidnumber: rnumber, chfolder: 'sent' };
  expect(await device.officeRows('Chat', { chto: to })).toMatchObject([sent]);
  expect(await enter('KB')).toBeUndefined();
  await sendAutomaticMessages();
  await device.send();
  expect(await device.officeRows('Chat', { chto: to })).toHaveLength(1);
  expect(await device.officeRows('Diary', { ddtype: 'Email', rpidnumber: rnumber! })).toMatchObject([
    { ddassigned: 'KB' },
  ]);
});

test('without a network, the pieces of the next user go on after those that his colleague has numbered here', async () => {
  expect(await enter('JS')).toBeUndefined();
  await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'alone');
  expect(await enter('KB')).toBeUndefined();
  await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'alone');
  connect(false);
  const add = async (rp: string) => {
    const items = [{ ctype: 'Furniture', cdesc: 'Chair' }];
    const [id] = await remcost.add({ items, rp, estAct: 'A', invent: 'Y', dest: 'Residence' });
    return Number((await readStoredLine(id!))!.rcno);
  };
  const [first, own] = [await add(JOB), await add('999999')];
  expect(await enter('JS')).toBeUndefined();
  expect([await add(JOB), await add(JOB), await add('999999')]).toEqual([first + 1, first + 2, own]);
  expect(await enter('KB')).toBeUndefined();
  expect(await add(JOB)).toBe(first + 3);
  connect(true);
});

test('what somebody has left outlasts a colleague who has written over it from another phone', async () => {
  const key = { riid: '50094' };
  expect(await enter('KB')).toBeUndefined();
  await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'alone');
  const [piece] = await database.q({ table: 'Remcost', conditions: [{ name: 'riid', op: 'eq', val: key.riid }] });
  await database.save('Remcost', { tableID: piece!.tableID, rcdesc: 'Dresser' });
  expect(await device.send()).toBe(true);
  connect(false);
  await addChair('h5');
  await user.logout();
  const lastupdated = `${new Date(Date.now() - 60_000).toISOString().slice(0, 19)}Z`;
  await device.editOfficeRows('Reminvent', { ...key, rcdesc: piece!.rcdesc, lastupdated });
  expect(await enter('JS')).toBeUndefined();
  connect(true);
  await run();
  await vi.waitFor(async () => expect(await device.officeRows('Reminvent', { rcunique: 'h5' })).toHaveLength(1));
  await vi.waitFor(async () =>
    expect(await device.officeRows('Reminvent', key)).toMatchObject([{ rcdesc: 'Dresser' }]),
  );
});

test('what the office refuses of a colleague’s waits for him, without a word to who works now, and holds up nothing', async () => {
  expect(await enter('KB')).toBeUndefined();
  connect(false);
  for (const mark of ['h3', 'h4']) await addChair(mark);
  await user.logout();
  expect(await enter('JS')).toBeUndefined();
  connect(true);
  await device.simulateFault({ error: 'FALSE Closed for lunch.', about: 'h3', times: 9 });
  const told = vi.fn();
  const stop = events.on('notice', told);
  await run();
  await vi.waitFor(async () => expect(await device.officeRows('Reminvent', { rcunique: 'h4' })).toHaveLength(1));
  await run();
  stop();
  expect([await device.officeRows('Reminvent', { rcunique: 'h3' }), told.mock.calls]).toEqual([[], []]);
});
