import { beforeAll, expect, it } from 'vitest';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type CodeRow } from '#session/rows';
import { plainDates } from '#values/time/dates';
import { runKindOf } from '../run/kinds';
import { createRun } from '../run/run';
import { type SyncRequest, wrapper } from '../wire/request';
import { createRunEntries } from './runEntries';

const TOKEN = '261226080000000';
const day = (shift: number) => plainDates.toIso(new Date(Date.now() + shift * 86_400_000));
const range = { Type: 'JobSync', DateFrom: day(-1), DateTo: day(3) };

beforeAll(async () => {
  await database.open();
  await database.openUser('JS');
});

const entriesOf = (kind: string, request: SyncRequest = {}) => createRunEntries(createRun(kind, request));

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
    { Type: 'JobSync', DateFrom: day(0), DateTo: day(0) },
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
])('%o asks for one thing', async (request, entry) => {
  const complete = wrapper(request);
  const [found, ...others] = await entriesOf(runKindOf(complete), complete);
  expect([Object.entries(found!), others]).toEqual([Object.entries(entry), []]);
});

it('a run for jobs that no request has named asks for those of the coming days', async () => {
  expect(await entriesOf('JobSync')).toEqual([range]);
  fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode: 'SyncDateRange', cvalue: '0' })]);
  expect(await entriesOf('JobSync')).toEqual([{ ...range, DateTo: day(0) }]);
});

it.each([
  ['', '', [{ Type: 'BackgroundSync', LastSync: '' }]],
  [TOKEN, 'Both', [{ Type: 'ChatSync', LastSync: '' }, range]],
  [TOKEN, '', [{ Type: 'ChatSync', LastSync: '' }, range]],
  [TOKEN, 'Existing Jobs', [{ Type: 'ChatSync', LastSync: '' }]],
])('the run at start-up, last run "%s", jobs check "%s"', async (last, jobsCheck, entries) => {
  storage.set('lastBackgroundSync', last);
  const setting = { ctype: 'Setting', ccode: 'BackgroundSyncJobsCheck', cvalue: jobsCheck };
  fillCodes([blankRow<CodeRow>(setting)]);
  expect(await entriesOf('BackgroundSync')).toEqual(entries);
});
