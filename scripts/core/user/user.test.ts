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
import { setOfficeCodes } from '#session/access/userData';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { plainDates } from '#values/time/dates';
import { user } from './user';

vi.mock('#core/view/shell/shellStyle', () => ({ applyStyle: () => {} }));

const staff = ['JS', 'KB'].map((ccode) => ({ ctype: 'Payemp', ccode, cdesc: ccode, cemail: `${ccode}@crew.example` }));
const DAY = 86_400_000;
const daysAgo = (days: number) => plainDates.toToken(new Date(Date.now() - days * DAY));

/** Without a reply, the way to the office is cut although the device believes in its network. */
function office(reply?: string): void {
  (network.state as Signal<NetworkState>).value = { connected: true, type: 'wifi' };
  vi.spyOn(web, 'get').mockImplementation(async () => reply ?? Promise.reject(new Error('unreachable')));
}

function goOffline(): void {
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
  // The office answers the request for the user's settings, and that stamps his record.
  vi.spyOn(sync, 'sendRequest').mockImplementation(async ({ loginSync, username = '' }) => {
    if (loginSync) user.setUser(username, { last: plainDates.toToken() });
    return createSyncResult({ outcome: 'done' });
  });
  await user.logout();
});

describe('who may come in', () => {
  const incorrect = 'The username or password is incorrect.';

  it.each([
    { reply: 'TRUE', known: false },
    { reply: 'FALSE The office does not know this name.', problem: ['password', incorrect] },
    { reply: 'FALSE', name: 'XY', problem: ['password', incorrect] },
    { reply: 'Unable to connect to the remote server', known: false, problem: [undefined, 'not responding'] },
    { reply: 'Unable to connect to the remote server' },
    { reply: '<html>Hotel Wi-Fi</html>', known: false, problem: [undefined, 'If this Wi-Fi has a login page'] },
    { reply: undefined, known: false, problem: [undefined, 'not responding'] },
    { reply: undefined },
    { reply: undefined, password: 'wrong', problem: ['password', incorrect] },
  ])('with a network: %o', async ({ reply, problem, known = true, name = 'js', password = 'practice' }) => {
    office('TRUE');
    if (known) await signIn('JS');
    await user.logout();
    const openUser = vi.spyOn(database, 'openUser').mockClear();
    office(reply);
    const found = await signIn(name, password);
    expect([found?.field, found?.text ?? '']).toEqual([problem?.[0], expect.stringContaining(problem?.[1] ?? '')]);
    expect([openUser.mock.calls.length, current.user.ccode]).toEqual(problem ? [0, ''] : [1, 'JS']);
  });

  it.each([
    { last: 3, password: 'practice' },
    { last: 3, password: 'other', problem: incorrect },
    { last: 3, password: '', problem: incorrect },
    { last: 5, password: 'practice', problem: 'more than 4 days' },
  ])('without a network: %o', async ({ last, password, problem }) => {
    office('TRUE');
    await signIn('JS');
    await user.logout();
    user.setUser('JS', { last: daysAgo(last) });
    goOffline();
    const found = await signIn('JS', password);
    expect(found?.text ?? '').toEqual(problem ? expect.stringContaining(problem) : '');
    expect(current.user.ccode).toBe(problem ? '' : 'JS');
  });

  it.each([
    { tried: 'practice', problem: 'first login for this user' },
    { tried: 'guess', problem: '' },
  ])('after the office said no to "$tried", the kept password opens the device no more, if it was that', async (no) => {
    office('TRUE');
    await signIn('JS');
    await user.logout();
    office('FALSE');
    expect((await signIn('JS', no.tried))?.text).toBe(incorrect);
    goOffline();
    expect((await signIn('JS'))?.text ?? '').toEqual(no.problem ? expect.stringContaining(no.problem) : '');
  });

  it('whom the office let in works on without it, although it never sent his settings', async () => {
    office('TRUE');
    vi.spyOn(sync, 'sendRequest').mockResolvedValue(createSyncResult());
    await signIn('JS');
    await user.logout();
    goOffline();
    expect(await signIn('JS')).toBeUndefined();
  });

  it('a vehicle must exist, and may be left out unless the office checks it', async () => {
    const setting = (ccode: string) => ({ ctype: 'Setting', ccode, cvalue: 'Yes' });
    const truck = { ctype: 'Vehicle', ccode: '701', cnumber: 'T7', inid: '9' };
    await code.save([setting('VehicleLogin'), truck], { bypass: true });
    await loadCodesAll();
    office('TRUE');
    expect((await signIn('JS', 'practice', 'T8'))?.field).toBe('vehicle');
    expect(await signIn('JS')).toBeUndefined();
    expect(await signIn('JS', 'practice', 't7')).toBeUndefined();
    expect(current.vehicle.inid).toBe('9');
    await code.save(setting('Validate Vehicle on Login'), { bypass: true });
    await loadCodesAll();
    expect((await signIn('JS'))?.text).toBe('No vehicle selected.');
  });

  it('says what is missing when the device has no staff list, and leaves nobody signed in', async () => {
    await database.delm(code.deleteCodes(true));
    office('TRUE');
    expect((await signIn('JS'))?.text).toContain('refresh the codes');
    expect([current.sync.username, storage.get('loginDate')]).toEqual(['', null]);
  });
});

it('two people on one phone each find their own work and settings, unsent changes included', async () => {
  office('TRUE');
  await code.save({ ctype: 'Setting', ccode: 'Theme', rowid: 's1', cvalue: 'Blue' }, { bypass: true });
  await loadCodesAll();
  await signIn('JS');
  await removal.save({ rnumber: 'R1', rlast: 'Hartmann' });
  await signIn('KB');
  const [theme] = await code.getByCode('Setting', 'Theme');
  await code.save({ tableID: theme?.tableID, cvalue: 'Amber' }, { bypass: true });
  expect([current.user.ccode, await database.recordCount('Removal')]).toEqual(['KB', 0]);
  goOffline();
  await signIn('js');
  expect([current.user.ccode, await database.recordCount('Removal')]).toEqual(['JS', 1]);
  expect(await database.q({ table: 'Sync', fields: ['sfk'] })).toContainEqual(expect.objectContaining({ sfk: 'R1' }));
  expect((await code.getByCode('Setting', 'Theme'))[0]?.cvalue).toBe('Blue');
});

it('who is known on a full phone comes in all the same, with his unsent work', async () => {
  office('TRUE');
  await code.save({ ctype: 'Setting', ccode: 'Theme', rowid: 's1', cvalue: 'Blue' }, { bypass: true });
  await loadCodesAll();
  await signIn('JS');
  await removal.save({ rnumber: 'R7' });
  await user.logout();
  const full = new Error('no room', { cause: 'full' });
  vi.spyOn(database, 'saveReceived').mockRejectedValue(full);
  vi.spyOn(remcost, 'tasks').mockRejectedValue(full);
  expect(await signIn('JS')).toBeUndefined();
  expect([current.user.ccode, await removal.isNeverSent('R7')]).toEqual(['JS', true]);
});

it('who is new on the phone begins with the settings of the office, not with those of the last user', async () => {
  office('TRUE');
  const theme = { ctype: 'Setting', ccode: 'Theme', rowid: 's1' };
  await code.save({ ...theme, cvalue: 'Blue' }, { bypass: true });
  setOfficeCodes([{ ...theme, cvalue: '' }]);
  vi.spyOn(sync, 'sendRequest').mockResolvedValue(createSyncResult());
  await signIn('KB');
  expect(getSetting('Theme').value).toBe('');
});

it('settings that did not come with the login come with the next start', async () => {
  office('TRUE');
  await code.save({ ctype: 'Setting', ccode: 'Theme', rowid: 's1', cvalue: 'Blue' }, { bypass: true });
  await loadCodesAll();
  sync.lastSync('now');
  const ask = vi.spyOn(sync, 'sendRequest').mockResolvedValue(createSyncResult());
  await signIn('JS');
  expect(user.getUserCodes('JS')).toEqual([]);
  ask.mockResolvedValue(createSyncResult({ outcome: 'done' }));
  await user.load();
  await vi.waitFor(() => expect(user.getUserCodes('JS')).toHaveLength(1));
});

it('whom the office has blocked since he signed in must ask it the next time', async () => {
  office('TRUE');
  sync.lastSync('now');
  await signIn('JS');
  office('FALSE');
  vi.spyOn(web, 'post').mockResolvedValue('FALSE The office does not know this name and password.');
  await user.load();
  await vi.waitFor(() => expect(user.getUser('JS').password).toBe(''));
});

describe('a password that was changed on another device', () => {
  function knows(accepted: string): void {
    vi.spyOn(web, 'getSyncURL').mockImplementation(({ password = '' }) => password);
    vi.spyOn(web, 'get').mockImplementation(async (url) => (url === accepted ? 'TRUE' : 'FALSE'));
  }

  beforeEach(async () => {
    office('TRUE');
    await signIn('JS', 'before');
    knows('after');
  });

  it('is asked for once the office does nothing for the old one, and everything goes on with it', async () => {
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

it('one person finds the same work under each of his names, and nobody that of a namesake', async () => {
  office('TRUE');
  const people = { MO: 'mo@crew.example', AB: 'crew@crew.example', BC: 'crew@crew.example' };
  const rows = Object.entries(people).map(([ccode, cemail]) => ({ ctype: 'Payemp', ccode, cemail }));
  await code.save(rows, { bypass: true });
  await signIn('mo@crew.example');
  await removal.save({ rnumber: 'R1' });
  await signIn('AB');
  await removal.save({ rnumber: 'R2' });
  const jobs = async (name: string) => {
    await signIn(name);
    return (await removal.get({})).map(({ rnumber }) => rnumber);
  };
  expect(await jobs('mo')).toEqual(['R1']);
  expect(await jobs('MO@crew.example')).toEqual(['R1']);
  expect(await jobs('crew@crew.example')).toEqual([]);
});

it('the password is never stored in the clear', async () => {
  office('TRUE');
  await signIn('JS', 'pr4ctice-secret');
  const stored = storage.keys().map((key) => storage.get(key));
  expect(stored.join()).not.toContain('pr4ctice-secret');
  expect(user.initLogin()).toMatchObject({ username: 'JS', password: '', remember: true });
  expect(['js', 'KB'].map((name) => cipher.dec(user.rememberedPassword(name)))).toEqual(['pr4ctice-secret', '']);
});

it.each([
  { when: 'he signed in today', change: () => {}, goesOn: true },
  { when: 'he is not to be remembered', change: () => storage.set('loginRemember', 'false') },
  { when: 'the day is over', change: () => storage.set('loginDate', '01/01/2020') },
  { when: 'the codes never came', change: () => sync.lastSync('reset') },
  { when: 'he has not synced for days', change: () => user.setUser('JS', { last: daysAgo(5) }) },
])('the app opened again when $when: his session goes on is $goesOn', async ({ change, goesOn = false }) => {
  office('TRUE');
  sync.lastSync('now');
  await signIn('JS');
  change();
  current.loginDate = storage.get('loginDate') ?? '';
  await user.load();
  expect([current.user.ccode, current.sync.username]).toEqual(goesOn ? ['JS', 'JS'] : ['', '']);
});

it('who signs out while his papers are made leaves when all of them are filed, the long ones too', async () => {
  office('TRUE');
  await signIn('JS');
  const filed: string[] = [];
  // Each page takes a look at his data.
  const print = async (paper: string, pages: number) => {
    for (let page = 0; page < pages; page++) await removal.getByRp('R1');
    filed.push(`${paper} by ${current.user.ccode}`);
  };
  sync.holdFiles(print('Inventory', 20));
  sync.holdFiles(print('Receipt', 1));
  await user.logout();
  expect(filed.sort()).toEqual(['Inventory by JS', 'Receipt by JS']);
});

it('a clock that was ahead for a moment locks nobody out', async () => {
  office('TRUE');
  await signIn('JS');
  await user.logout();
  goOffline();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10 * DAY });
  expect((await signIn('JS'))?.text).toContain('more than 4 days');
  vi.useRealTimers();
  expect(await signIn('JS')).toBeUndefined();
});

it('a device is emptied only when no answer can fill it again', async () => {
  office('TRUE');
  await signIn('JS');
  vi.spyOn(web, 'post').mockReturnValue(new Promise(() => {}));
  const request = syncWorker('ChatSync', 'now');
  const empty = vi.spyOn(database, 'deleteData').mockImplementationOnce(async () => {
    expect(await request).toBe(false);
  });
  await user.forceLogoutDelete();
  expect(empty).toHaveBeenCalledOnce();
});
