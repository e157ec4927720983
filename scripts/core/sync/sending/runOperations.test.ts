import { beforeAll, expect, it } from 'vitest';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import { plainDates } from '#values/time/dates';
import { runKindOf } from '../run/kinds';
import { createRun } from '../run/run';
import { type SyncRequest, wrapper } from '../wire/request';
import { createOperationsOfRun } from './runOperations';

/** 26 December 2026, 8:00. */
const SYNC_TOKEN = '261226080000000';
const isoDateIn = (days: number) => plainDates.toIso(new Date(Date.now() + days * 86_400_000));
const jobsOfNextDays = { Type: 'JobSync', DateFrom: isoDateIn(-1), DateTo: isoDateIn(3) };

beforeAll(async () => {
  await database.open();
  await database.openUser('JS');
});

const createEntries = (kind: string, request: SyncRequest = {}) => createOperationsOfRun(createRun(kind, request));

it.each<[SyncRequest, object]>([
  [
    { rpidnumber: 'R1', number: '2' },
    { Type: 'JobSync', Rpid: 'R1', LastSync: '1' },
  ],
  [
    { number: '2', start: 'now' },
    { Type: 'JobSync', JobNumber: '2', LastSync: '1' },
  ],
  [
    { start: '2026-01-02', diary: 'S' },
    { Type: 'JobSync', DateFrom: '2026-01-02', DateTo: '2026-01-02', Diary: 'S' },
  ],
  [{ rp: 'R1' }, { Type: 'JobSync' }],
  [
    { type: 'News', start: 'now', end: 'now' },
    { Type: 'JobSync', DateFrom: isoDateIn(0), DateTo: isoDateIn(0) },
  ],
  [{ codeSync: true }, { Type: 'CodeSync', LastSync: '', CodeAll: 'true' }],
  [
    { loginSync: true, username: 'a_b', resetDefaults: true },
    { LastSync: -1, ResetDefaults: 'Y', Type: 'UserSync' },
  ],
  [{ type: 'FinaliseSync' }, { Type: 'FinaliseSync' }],
  [
    { type: 'Barcode', barcode: 'X1', selfonly: 'Y' },
    { Type: 'Barcode', Barcode: 'X1', LastSync: '1', SelfOnly: 'Y' },
  ],
  [
    { type: 'SaveObject', objects: [{ riid: '5' }], rpidnumber: 'R1' },
    { Type: 'SaveObject', Objects: [{ riid: '5' }], rpidnumber: 'R1', LastSync: '1' },
  ],
  [{ type: 'ChangePassword', oldPassword: '', newPassword: 'new' }, { Type: 'ChangePassword' }],
])(
  'the request %o asks the server for a single thing, in the expected order of fields',
  async (request, expectedEntry) => {
    const completeRequest = wrapper(request);
    const [entry, ...others] = await createEntries(runKindOf(completeRequest), completeRequest);
    expect([Object.entries(entry!), others]).toEqual([Object.entries(expectedEntry), []]);
  },
);

it('without a given job or day, the jobs of the next days are requested, as the office has set them', async () => {
  expect(await createEntries('JobSync')).toEqual([jobsOfNextDays]);
  fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'SyncDateRange', cvalue: '0' })]);
  expect(await createEntries('JobSync')).toEqual([{ ...jobsOfNextDays, DateTo: isoDateIn(0) }]);
});

it.each([
  ['', '', [{ Type: 'BackgroundSync', LastSync: '' }]],
  [SYNC_TOKEN, 'Both', [{ Type: 'ChatSync', LastSync: '' }, jobsOfNextDays]],
  [SYNC_TOKEN, '', [{ Type: 'ChatSync', LastSync: '' }, jobsOfNextDays]],
  [SYNC_TOKEN, 'Existing Jobs', [{ Type: 'ChatSync', LastSync: '' }]],
])(
  'at the start of the app, with the last sync run at "%s" and the setting "%s", the request entries are %o',
  async (lastRun, jobsCheck, entries) => {
    storage.set('lastBackgroundSync', lastRun);
    const setting = { ctype: 'Setting', ccode: 'BackgroundSyncJobsCheck', cvalue: jobsCheck };
    fillCodes([blankRow<ReferenceRow>(setting)]);
    expect(await createEntries('BackgroundSync')).toEqual(entries);
  },
);
