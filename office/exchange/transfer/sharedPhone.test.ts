/*
 * Checks what becomes of work that one user leaves unsent when a colleague takes over the device.
 * A test typically signs a user in, switches the simulated network off, makes changes and signs
 * out; the colleague then signs in, the network returns, and runRegularSync() sends for both.
 * Results are read from the office's rows and from the database of whoever is signed in. The
 * device, the office behind it and the network state are shared by the tests, so a test may meet
 * what an earlier one left, and has to switch the network on again before it ends.
 */
import { expect, test, vi } from 'vitest';
import { sendAutomaticMessages, sendForSignedOutUsers, sendStatusMessage } from '#core/mail/automaticMessages';
import { sync, syncWorker } from '#core/sync/sync';
import { applyUserSettings } from '#core/user/session';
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

/*
 * Jo Smith (JS) and Karim Bell (KB) use the same phone one after the other. Each has a database of their own, but they
 * share the codes. What a user couldn't send before signing out is sent in their name while the other one is signed in.
 */

vi.mock('#core/view/shell/shellStyle', () => ({ applyStyle: () => {} }));

const device = await startDevice();

/**
 * Takes the first match and relies on its being there: for an unknown code the result is
 * undefined, and reading a cell of it fails the test.
 */
const readCode = async (ctype: string, ccode: string) => (await code.getByCode(ctype, ccode))[0]!;
const readCodeAtOffice = async (rowid: string) => (await device.officeRows('Code')).find((row) => row.rowid === rowid)!;

/** Makes no request to the office. */
async function signInWithSettings(name: string): Promise<void> {
  // The order matters: the previous user has to be out before the next one logs in, and the
  // settings are applied to the name that is then signed in.
  device.logout();
  await device.login(name);
  await applyUserSettings(name);
}

test('a user’s unsent changes of codes survive a download by a colleague, and are sent in the user’s own name', async () => {
  // Needs an object that has a location, since clearing it must be a real change that can be told
  // from the office's value.
  const vase = (await code.getByType('Object')).find(({ clocation }) => clocation)!;
  const startingPage = await readCode('Setting', 'StartingPage');
  const changeStartingPage = (cvalue: string) => code.save({ tableID: startingPage.tableID, cvalue });

  await signInWithSettings('KB');
  await code.save({ tableID: vase.tableID, clocation: '' });
  await changeStartingPage('Jobs');
  await signInWithSettings('JS');
  // KB has just saved 'Jobs' in this same row of the shared codes, yet for JS the setting must
  // read as empty.
  expect((await readCode('Setting', 'StartingPage')).cvalue).toBe('');
  // This must not replace the starting page of KB.
  await changeStartingPage('Diary');
  const codesRequest = { ...sync.wrapper('Codes'), username: 'JS', password: 'practice', silent: true };
  expect((await sync.sendRequest(codesRequest)).outcome).toBe('done');
  // The download has put the office's location back over the one that KB cleared. KB's change must
  // therefore survive apart from this cell, or the send below would have nothing to deliver.
  expect((await readCode('Object', vase.ccode)).clocation).toBe(vase.clocation);

  await signInWithSettings('KB');
  expect((await readCode('Setting', 'StartingPage')).cvalue).toBe('Jobs');
  expect(await device.send()).toBe(true);
  expect(await device.pendingChanges()).toEqual([]);
  expect(await readCodeAtOffice(vase.rowid)).toMatchObject({ clocation: '' });
});

const simulateNetwork = (connected: boolean) => {
  // The cast lets the test write the value. The type changes along with the flag, so that code
  // reading either of them sees the same situation.
  (network.state as { value: NetworkState }).value = { connected, type: connected ? 'wifi' : 'none' };
};

/** As the login page does. Returns undefined if the sign-in succeeds. */
const signIn = (username: string) => user.login({ username, password: 'practice', vehicle: '', remember: true });

/** Also sends what signed-out users have left, as the app does after each run. */
async function runRegularSync(): Promise<void> {
  // The run of the signed-in user is awaited first; what the others have left follows.
  await syncWorker('ChatSync', 'now');
  await sendForSignedOutUsers();
}

test('work that a user has left without a network is sent while a colleague is signed in, who then receives it', async () => {
  expect(await signIn('JS')).toBeUndefined();
  expect(await signIn('KB')).toBeUndefined();
  // KB's database asks for the job while there is still a network, because the changes below
  // belong to it.
  await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'alone');
  simulateNetwork(false);
  // Four unsent changes of different kinds follow: an inventory line, a diary line, a file and a
  // code. Hence the count of 4 after the sign-out, of which the first run below leaves 2.
  await addChair('h1');
  await database.save('Diary', { rpidnumber: JOB, ddtype: 'Payment', dddesc: 'Card' });
  await file.save({ fifilename: 'harp.jpg', fitype: 'Photo', fidata: 'AAAA', rpidnumber: JOB });
  await code.save({ tableID: (await readCode('Setting', 'StartingPage')).tableID, cvalue: 'Jobs' });
  await user.logout();
  expect(await countPendingByUser()).toEqual([{ name: 'KB', pendingChanges: 4 }]);

  expect(await signIn('JS')).toBeUndefined();
  // The network is still off here, so this chair is unsent work of JS while KB's four changes are
  // waiting too.
  const itemOfJS = await addChair('h2');
  simulateNetwork(true);
  await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'alone');
  await runRegularSync();
  const conditions = [{ name: 'rcunique', op: 'eq', val: 'h1' }] as const;
  // This is now the database of JS. KB's chair may reach it some time after the run has resolved,
  // so the test waits for it.
  await vi.waitFor(async () => expect(await database.q({ table: 'Remcost', conditions })).toHaveLength(1));
  expect(await device.officeRows('Diary', { dddesc: 'Card' })).toHaveLength(1);
  // JS is still signed in, and their own work was sent as well.
  expect([current.user.ccode, (await device.pendingChanges()).length, await readStoredLine(itemOfJS)]).toMatchObject([
    'JS',
    0,
    { rcunique: 'h2' },
  ]);
  // The photo and the changed setting stay pending until KB signs in again.
  expect(await countPendingByUser()).toEqual([{ name: 'KB', pendingChanges: 2 }]);
  // KB's chair went out in the run before. Another run must not add a second row for it.
  await runRegularSync();
  expect(await device.officeRows('Reminvent', { rcunique: 'h1' })).toHaveLength(1);
});

test('an automatic message of a signed-out user is sent once, after its new job, and is later in the user’s diary', async () => {
  expect(await signIn('KB')).toBeUndefined();
  // First send everything else that KB has left, changes and then files. Only the job and its message remain.
  for (const fileSync of [false, true]) await device.send({ fileSync });
  simulateNetwork(false);
  // The job has the number 999999 until the office numbers it. The message must follow: its
  // subject "Ref: 999999" has to arrive with the office's number in it, which works only if the
  // job is sent first.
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
  expect(await signIn('JS')).toBeUndefined();
  simulateNetwork(true);
  // The first run sends the job and the message; the second must not send the message again.
  await runRegularSync();
  await runRegularSync();
  // The empty default keeps a missing job from throwing here; the comparison below then fails
  // instead.
  const [{ rnumber: officeNumber } = {}] = await device.officeRows('Removal', { rlast: 'Moreau' });
  const sentMessage = { chsubject: `Ref: ${officeNumber}`, rpidnumber: officeNumber, chfolder: 'sent' };
  expect(await device.officeRows('Chat', { chto: to })).toMatchObject([sentMessage]);
  expect(await signIn('KB')).toBeUndefined();
  // KB's own session now gets the chance to send the message as well. The office must still have
  // just one.
  await sendAutomaticMessages();
  await device.send();
  expect(await device.officeRows('Chat', { chto: to })).toHaveLength(1);
  expect(await device.officeRows('Diary', { ddtype: 'Email', rpidnumber: officeNumber! })).toMatchObject([
    { ddassigned: 'KB' },
  ]);
});

test('without a network, new items continue the numbers that a colleague has given on the same phone', async () => {
  expect(await signIn('JS')).toBeUndefined();
  await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'alone');
  expect(await signIn('KB')).toBeUndefined();
  await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'alone');
  simulateNetwork(false);
  /** Returns the number of the chair in the inventory. */
  const addNumberedChair = async (jobNumber: string) => {
    const items = [{ ctype: 'Furniture', cdesc: 'Chair' }];
    const [itemId] = await remcost.add({ items, rp: jobNumber, estAct: 'A', invent: 'Y', dest: 'Residence' });
    return Number((await readStoredLine(itemId!))!.rcno);
  };
  const firstNumber = await addNumberedChair(JOB);
  // The numbers of a new job don't continue, because both users may have created a job "999999".
  const numberInNewJob = await addNumberedChair('999999');
  expect(await signIn('JS')).toBeUndefined();
  // If KB's chair got number 12, JS gets 13 and 14 in the shared job, and KB continues with 15
  // below. In job 999999 JS gets the same number as KB did, as these are two separate jobs.
  expect([await addNumberedChair(JOB), await addNumberedChair(JOB), await addNumberedChair('999999')]).toEqual([
    firstNumber + 1,
    firstNumber + 2,
    numberInNewJob,
  ]);
  expect(await signIn('KB')).toBeUndefined();
  expect(await addNumberedChair(JOB)).toBe(firstNumber + 3);
  // The network state outlives the test, so the next one would otherwise start without a
  // connection.
  simulateNetwork(true);
});

test('a signed-out user’s change is sent again if a colleague has overwritten it without knowing it', async () => {
  const itemKey = { riid: '50094' };
  expect(await signIn('KB')).toBeUndefined();
  await sync.sendRequest({ silent: true, rpidnumber: JOB }, 'alone');
  const [item] = await database.q({ table: 'Remcost', conditions: [{ name: 'riid', op: 'eq', val: itemKey.riid }] });
  await database.save('Remcost', { tableID: item!.tableID, rcdesc: 'Dresser' });
  // The office has accepted "Dresser", so this change is no longer pending when KB signs out. Only
  // the chair added below is left to be sent in KB's name.
  expect(await device.send()).toBe(true);
  simulateNetwork(false);
  await addChair('h5');
  await user.logout();
  // The colleague's row is a minute old, so it was written before KB's change arrived.
  const aMinuteAgo = `${new Date(Date.now() - 60_000).toISOString().slice(0, 19)}Z`;
  // Puts the old description back, as a colleague's phone would that had not yet heard of
  // "Dresser".
  await device.editOfficeRows('Reminvent', { ...itemKey, rcdesc: item!.rcdesc, lastupdated: aMinuteAgo });
  expect(await signIn('JS')).toBeUndefined();
  simulateNetwork(true);
  await runRegularSync();
  await vi.waitFor(async () => expect(await device.officeRows('Reminvent', { rcunique: 'h5' })).toHaveLength(1));
  await vi.waitFor(async () =>
    expect(await device.officeRows('Reminvent', itemKey)).toMatchObject([{ rcdesc: 'Dresser' }]),
  );
});

test('if the office refuses a signed-out user’s change, their others are sent, and the colleague gets no notice', async () => {
  expect(await signIn('KB')).toBeUndefined();
  simulateNetwork(false);
  for (const clientId of ['h3', 'h4']) await addChair(clientId);
  await user.logout();
  expect(await signIn('JS')).toBeUndefined();
  simulateNetwork(true);
  // The fault concerns h3 alone, and lasts for nine requests so that repeated attempts are refused
  // too.
  await device.simulateFault({ error: 'FALSE Closed for lunch.', about: 'h3', times: 9 });
  const onNotice = vi.fn();
  // Listening begins before the first run and ends after the second, so a notice from either would
  // be caught.
  const stopListening = events.on('notice', onNotice);
  await runRegularSync();
  await vi.waitFor(async () => expect(await device.officeRows('Reminvent', { rcunique: 'h4' })).toHaveLength(1));
  await runRegularSync();
  stopListening();
  expect([await device.officeRows('Reminvent', { rcunique: 'h3' }), onNotice.mock.calls]).toEqual([[], []]);
});
