import type { Signal } from '@preact/signals-core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { syncWorker } from '#core/sync/requests/timers';
import { createSyncResult } from '#core/sync/run/syncResult';
import { sync } from '#core/sync/sync';
import { web } from '#core/sync/wire/web';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { type NetworkState, network } from '#device/network';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { loadCodesAll } from '#records/codes/loadCodes';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { cipher } from '#session/access/cipher';
import { installation } from '#session/access/installation';
import { setDefaultUserCodes } from '#session/access/userData';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import { current, setCurrentDefaults } from '#session/current';
import { setNewItemValues } from '#session/newItemValues';
import { plainDates } from '#values/time/dates';
import { user } from './user';

vi.mock('#core/view/shell/shellStyle', () => ({ applyStyle: () => {} }));

const staff = ['JS', 'KB'].map((ccode) => ({ ctype: 'Payemp', ccode, cdesc: ccode, cemail: `${ccode}@crew.example` }));
const DAY = 86_400_000;
const daysAgo = (days: number) => plainDates.toToken(new Date(Date.now() - days * DAY));

/** Without a reply, the server can't be reached, although there is a network. */
function mockServer(reply?: string): void {
  (network.state as Signal<NetworkState>).value = { connected: true, type: 'wifi' };
  vi.spyOn(web, 'get').mockImplementation(async () => reply ?? Promise.reject(new Error('unreachable')));
}

function simulateNoNetwork(): void {
  (network.state as Signal<NetworkState>).value = { connected: false, type: 'none' };
}

const signIn = (username: string, password = 'practice', vehicle = '') =>
  user.login({ username, password, vehicle, remember: true });

beforeEach(async () => {
  storage.clear();
  await installation.setUp('lantern');
  await database.open();
  await database.delm(code.deleteCodes(true));
  await code.save(staff, { bypass: true });
  await loadCodesAll();
  // The server sends the user's settings. The device then records when the server has last replied to this user.
  vi.spyOn(sync, 'sendRequest').mockImplementation(async ({ loginSync, username = '' }) => {
    if (loginSync) user.setUser(username, { last: plainDates.toToken() });
    return createSyncResult({ outcome: 'done' });
  });
  await user.logout();
});

describe('signing in', () => {
  const WRONG_LOGIN = 'The username or password is incorrect.';

  it.each([
    { reply: 'TRUE', isKnownUser: false },
    { reply: 'FALSE The office does not know this name.', problem: ['password', WRONG_LOGIN] },
    { reply: 'FALSE', name: 'XY', problem: ['password', WRONG_LOGIN] },
    { reply: 'Unable to connect to the remote server', isKnownUser: false, problem: [undefined, 'not responding'] },
    { reply: 'Unable to connect to the remote server' },
    { reply: '<html>Hotel Wi-Fi</html>', isKnownUser: false, problem: [undefined, 'If this Wi-Fi has a login page'] },
    { reply: undefined, isKnownUser: false, problem: [undefined, 'not responding'] },
    { reply: undefined },
    { reply: undefined, password: 'wrong', problem: ['password', WRONG_LOGIN] },
  ])('with a network, the server checks the password, and the device if there is no reply: %o', async (testCase) => {
    const { reply, problem, isKnownUser = true, name = 'js', password = 'practice' } = testCase;
    mockServer('TRUE');
    if (isKnownUser) await signIn('JS');
    await user.logout();
    const openUser = vi.spyOn(database, 'openUser').mockClear();
    mockServer(reply);
    const foundProblem = await signIn(name, password);
    expect([foundProblem?.field, foundProblem?.text ?? '']).toEqual([
      problem?.[0],
      expect.stringContaining(problem?.[1] ?? ''),
    ]);
    expect([openUser.mock.calls.length, current.user.ccode]).toEqual(problem ? [0, ''] : [1, 'JS']);
  });

  it.each([
    { daysSinceReply: 3, password: 'practice' },
    { daysSinceReply: 3, password: 'other', problem: WRONG_LOGIN },
    { daysSinceReply: 3, password: '', problem: WRONG_LOGIN },
    { daysSinceReply: 5, password: 'practice', problem: 'more than 4 days' },
  ])('without a network, the last password works for four days: %o', async ({ daysSinceReply, password, problem }) => {
    mockServer('TRUE');
    await signIn('JS');
    await user.logout();
    user.setUser('JS', { last: daysAgo(daysSinceReply) });
    simulateNoNetwork();
    const foundProblem = await signIn('JS', password);
    expect(foundProblem?.text ?? '').toEqual(problem ? expect.stringContaining(problem) : '');
    expect(current.user.ccode).toBe(problem ? '' : 'JS');
  });

  it.each([
    { refusedPassword: 'practice', offlineProblem: 'first login for this user' },
    { refusedPassword: 'guess', offlineProblem: '' },
  ])(
    'if the server refuses the password "$refusedPassword", the stored password "practice" is deleted only if it is the same',
    async ({ refusedPassword, offlineProblem }) => {
      mockServer('TRUE');
      await signIn('JS');
      await user.logout();
      mockServer('FALSE');
      expect((await signIn('JS', refusedPassword))?.text).toBe(WRONG_LOGIN);
      simulateNoNetwork();
      expect((await signIn('JS'))?.text ?? '').toEqual(offlineProblem ? expect.stringContaining(offlineProblem) : '');
    },
  );

  it('a user whom the server has accepted once can sign in without a network, even if their settings never arrived', async () => {
    mockServer('TRUE');
    vi.spyOn(sync, 'sendRequest').mockResolvedValue(createSyncResult());
    await signIn('JS');
    await user.logout();
    simulateNoNetwork();
    expect(await signIn('JS')).toBeUndefined();
  });

  it('an entered vehicle must exist, and may be left out unless the office requires one', async () => {
    const createSetting = (ccode: string) => ({ ctype: 'Setting', ccode, cvalue: 'Yes' });
    const truck = { ctype: 'Vehicle', ccode: '701', cnumber: 'T7', inid: '9' };
    await code.save([createSetting('VehicleLogin'), truck], { bypass: true });
    await loadCodesAll();
    mockServer('TRUE');
    expect((await signIn('JS', 'practice', 'T8'))?.field).toBe('vehicle');
    expect(await signIn('JS')).toBeUndefined();
    expect(await signIn('JS', 'practice', 't7')).toBeUndefined();
    expect(current.vehicle.inid).toBe('9');
    await code.save(createSetting('Validate Vehicle on Login'), { bypass: true });
    await loadCodesAll();
    expect((await signIn('JS'))?.text).toBe('No vehicle selected.');
  });

  it('without a list of staff, nobody is signed in, and the user is told to refresh the codes', async () => {
    await database.delm(code.deleteCodes(true));
    mockServer('TRUE');
    expect((await signIn('JS'))?.text).toContain('refresh the codes');
    expect([current.sync.username, storage.get('loginDate')]).toEqual(['', null]);
  });
});

it('two people who share a phone each have their own jobs, settings and pending changes', async () => {
  mockServer('TRUE');
  await code.save({ ctype: 'Setting', ccode: 'Theme', rowid: 's1', cvalue: 'Blue' }, { bypass: true });
  await loadCodesAll();
  await signIn('JS');
  await removal.save({ rnumber: 'R1', rlast: 'Hartmann' });
  await signIn('KB');
  const [theme] = await code.getByCode('Setting', 'Theme');
  await code.save({ tableID: theme?.tableID, cvalue: 'Amber' }, { bypass: true });
  expect([current.user.ccode, await database.recordCount('Removal')]).toEqual(['KB', 0]);
  simulateNoNetwork();
  await signIn('js');
  expect([current.user.ccode, await database.recordCount('Removal')]).toEqual(['JS', 1]);
  expect(await database.q({ table: 'Sync', fields: ['sfk'] })).toContainEqual(expect.objectContaining({ sfk: 'R1' }));
  expect((await code.getByCode('Setting', 'Theme'))[0]?.cvalue).toBe('Blue');
});

it('a user can sign in on a full phone, and their pending changes are still there', async () => {
  mockServer('TRUE');
  await code.save({ ctype: 'Setting', ccode: 'Theme', rowid: 's1', cvalue: 'Blue' }, { bypass: true });
  await loadCodesAll();
  await signIn('JS');
  await removal.save({ rnumber: 'R7' });
  await user.logout();
  const deviceFullError = new Error('no room', { cause: 'full' });
  vi.spyOn(database, 'saveReceived').mockRejectedValue(deviceFullError);
  vi.spyOn(remcost, 'tasks').mockRejectedValue(deviceFullError);
  expect(await signIn('JS')).toBeUndefined();
  expect([current.user.ccode, await removal.isNeverSent('R7')]).toEqual(['JS', true]);
});

it('a new user starts with the office’s default settings, and not with those of the last user', async () => {
  mockServer('TRUE');
  const theme = { ctype: 'Setting', ccode: 'Theme', rowid: 's1' };
  await code.save({ ...theme, cvalue: 'Blue' }, { bypass: true });
  setDefaultUserCodes([{ ...theme, cvalue: '' }]);
  vi.spyOn(sync, 'sendRequest').mockResolvedValue(createSyncResult());
  await signIn('KB');
  expect(getSetting('Theme').value).toBe('');
});

it('settings that didn’t arrive at the login are received at the next start of the app', async () => {
  mockServer('TRUE');
  await code.save({ ctype: 'Setting', ccode: 'Theme', rowid: 's1', cvalue: 'Blue' }, { bypass: true });
  await loadCodesAll();
  sync.lastSync('now');
  const sendRequest = vi.spyOn(sync, 'sendRequest').mockResolvedValue(createSyncResult());
  await signIn('JS');
  expect(user.getUserCodes('JS')).toEqual([]);
  sendRequest.mockResolvedValue(createSyncResult({ outcome: 'done' }));
  await user.load();
  await vi.waitFor(() => expect(user.getUserCodes('JS')).toHaveLength(1));
});

it('if the office has blocked a user in the meantime, the device deletes the stored password', async () => {
  mockServer('TRUE');
  sync.lastSync('now');
  await signIn('JS');
  mockServer('FALSE');
  vi.spyOn(web, 'post').mockResolvedValue('FALSE The office does not know this name and password.');
  await user.load();
  await vi.waitFor(() => expect(user.getUser('JS').password).toBe(''));
});

describe('a password that was changed on another device', () => {
  function acceptOnly(acceptedPassword: string): void {
    vi.spyOn(web, 'getSyncURL').mockImplementation(({ password = '' }) => password);
    vi.spyOn(web, 'get').mockImplementation(async (url) => (url === acceptedPassword ? 'TRUE' : 'FALSE'));
  }

  beforeEach(async () => {
    mockServer('TRUE');
    await signIn('JS', 'before');
    acceptOnly('after');
  });

  it('is asked for after the server has refused a request, and is used from then on', async () => {
    const prompt = vi.spyOn(message, 'prompt');
    for (const input1 of ['before', 'after']) prompt.mockResolvedValueOnce({ buttonIndex: 1, input1 });
    const alert = vi.spyOn(message, 'alert').mockResolvedValue(true);
    vi.spyOn(web, 'post').mockResolvedValue('FALSE The office does not know this name and password.');
    await syncWorker('ChatSync', 'now');
    await vi.waitFor(() => expect(cipher.dec(current.sync.password)).toBe('after'));
    expect([prompt.mock.calls.length, alert.mock.calls.length]).toEqual([2, 1]);
    expect(cipher.dec(user.getUser('JS').password ?? '')).toBe('after');
  });
});

it('a user has the same data under their initials and their e-mail address, unless colleagues share the address', async () => {
  mockServer('TRUE');
  const people = { MO: 'mo@crew.example', AB: 'crew@crew.example', BC: 'crew@crew.example' };
  const rows = Object.entries(people).map(([ccode, cemail]) => ({ ctype: 'Payemp', ccode, cemail }));
  await code.save(rows, { bypass: true });
  await signIn('mo@crew.example');
  await removal.save({ rnumber: 'R1' });
  await signIn('AB');
  await removal.save({ rnumber: 'R2' });
  const signInAndReadJobs = async (name: string) => {
    await signIn(name);
    return (await removal.get({})).map(({ rnumber }) => rnumber);
  };
  expect(await signInAndReadJobs('mo')).toEqual(['R1']);
  expect(await signInAndReadJobs('MO@crew.example')).toEqual(['R1']);
  expect(await signInAndReadJobs('crew@crew.example')).toEqual([]);
});

it('the password is only stored encrypted', async () => {
  mockServer('TRUE');
  await signIn('JS', 'pr4ctice-secret');
  const storedTexts = storage.keys().map((key) => storage.get(key));
  expect(storedTexts.join()).not.toContain('pr4ctice-secret');
  expect(user.initLogin()).toMatchObject({ username: 'JS', password: '', remember: true });
  expect(['js', 'KB'].map((name) => cipher.dec(user.rememberedPassword(name)))).toEqual(['pr4ctice-secret', '']);
});

it.each([
  { situation: 'the user has signed in today', prepare: () => {}, isRestored: true },
  { situation: 'the user doesn’t want to be remembered', prepare: () => storage.set('loginRemember', 'false') },
  { situation: 'the user has signed in on another day', prepare: () => storage.set('loginDate', '01/01/2020') },
  { situation: 'the codes were never received', prepare: () => sync.lastSync('reset') },
  { situation: 'the last sync was five days ago', prepare: () => user.setUser('JS', { last: daysAgo(5) }) },
])(
  'when the app starts and $situation, the session is restored: $isRestored',
  async ({ prepare, isRestored = false }) => {
    mockServer('TRUE');
    sync.lastSync('now');
    await signIn('JS');
    prepare();
    current.loginDate = storage.get('loginDate') ?? '';
    await user.load();
    expect([current.user.ccode, current.sync.username]).toEqual(isRestored ? ['JS', 'JS'] : ['', '']);
  },
);

it.each([true, false])(
  'the pack method for new items stays when the phone ends the app, but only for its user and day (remembered: %s)',
  async (remember) => {
    mockServer('TRUE');
    sync.lastSync('now');
    const startApp = async (username: string) => {
      setCurrentDefaults();
      await user.load();
      if (current.sync.username !== username)
        await user.login({ username, password: 'practice', vehicle: '', remember });
      return bb.get('lastPackMethod');
    };
    await startApp('JS');
    setNewItemValues({ lastPackMethod: 'CP' });
    expect(await startApp('JS')).toBe('CP');
    expect(await startApp('KB')).toBe('');
    await startApp('JS');
    setNewItemValues({ lastPackMethod: 'CP' });
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY });
    expect(await startApp('JS')).toBe('');
    setNewItemValues({ lastPackMethod: 'CP' });
    await user.logout();
    expect(await startApp('JS')).toBe('');
    vi.useRealTimers();
  },
);

it('signing out waits until all PDFs of the user are complete, even long ones', async () => {
  mockServer('TRUE');
  await signIn('JS');
  const createdDocuments: string[] = [];
  // Each page of a PDF needs the user's data.
  const createPdf = async (title: string, pageCount: number) => {
    for (let page = 0; page < pageCount; page++) await removal.getByRp('R1');
    createdDocuments.push(`${title} by ${current.user.ccode}`);
  };
  sync.holdBackFiles(createPdf('Inventory', 20));
  sync.holdBackFiles(createPdf('Receipt', 1));
  await user.logout();
  expect(createdDocuments.sort()).toEqual(['Inventory by JS', 'Receipt by JS']);
});

it('a clock that was ten days ahead for a while doesn’t lock users out', async () => {
  mockServer('TRUE');
  await signIn('JS');
  await user.logout();
  simulateNoNetwork();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10 * DAY });
  expect((await signIn('JS'))?.text).toContain('more than 4 days');
  vi.useRealTimers();
  expect(await signIn('JS')).toBeUndefined();
});

it('before all data is deleted, running requests are cancelled, so that no reply is stored afterwards', async () => {
  mockServer('TRUE');
  await signIn('JS');
  vi.spyOn(web, 'post').mockReturnValue(new Promise(() => {}));
  const request = syncWorker('ChatSync', 'now');
  const deleteData = vi.spyOn(database, 'deleteData').mockImplementationOnce(async () => {
    expect(await request).toBe(false);
  });
  await user.forceLogoutDelete();
  expect(deleteData).toHaveBeenCalledOnce();
});
