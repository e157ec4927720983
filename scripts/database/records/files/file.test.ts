import { beforeEach, expect, test, vi } from 'vitest';
import { database } from '#database/database';
import { bb } from '#session/bb';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { blankRow, type DiaryEntryRow, type ReferenceRow } from '#session/rows';
import { file } from './file';

const setting = (ccode: string, cvalue: string) => blankRow<ReferenceRow>({ ctype: 'Setting', ccode, cvalue });

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 4, 1, 15, 7, 9, 45) });
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  bb.clear();
  fillCodes([setting('IncludeddidInReports', 'yes'), setting('SafeFile', 'Yes')]);
  current.user = { ...current.user, ccode: 'JO' };
  current.diary = blankRow<DiaryEntryRow>({ ddid: '' });
});

test.each([
  [{ rp: '12345', type: 'Signature' }, '12345-Signature-20240501150'],
  [{ rp: '00123', desc: 'Tür 1/2', riid: 'r1' }, '123-Tuer 1-2-riid-r1-20240501150'],
  [{ rp: '2024-05-01' }, '2024-05-01-20240501150'],
  [{}, 'JO-20240501150'],
])('the name of a file with %j contains the job or user to which it belongs', (request, start) => {
  const [first, second] = [file.create(request), file.create(request)];
  expect(first.fifilename).toMatch(new RegExp(`^${start}\\d{6}$`));
  expect(second.fifilename).not.toBe(first.fifilename);
  expect(first).toMatchObject({ fidate: '01/05/24', fidateiso: '2024-05-01', fitime: '15:07', fiitem: '' });
});

test('a file that is made for a diary entry belongs to this entry', async () => {
  current.diary = blankRow<DiaryEntryRow>({ ddid: 'd1', dddesc: 'Pack' });
  bb.set('isDiary', true);
  const [photo] = await file.save(file.create({ rp: '1', data: 'data:image/jpeg;base64,AAAA' }));
  expect(photo).toMatchObject({ ddid: 'd1', fiencoding: 'image/jpeg', fidata: 'AAAA' });
  expect(photo.fifilename).toMatch(/^1-d1-Pack-/);
  expect(await file.getByTid(photo.tableID)).toMatchObject([{ ddid: 'd1', fidata: 'AAAA' }]);
});

test('a list is read without the content of its files, which stays if a row is saved', async () => {
  const [{ tableID }] = await file.save({ fidata: 'AAAA', fiencoding: 'image/png', fidesc: 'a-b', tableID: '' });
  const [row] = await file.getDetails({ desc: 'a:b' });
  expect(row).toMatchObject({ tableID, fifilename: 'File' });
  expect(row).not.toHaveProperty('fidata');
  await file.save({ ...row, fidetails: 'seen' });
  await file.save({ tableID, url: 'data:image/gif;base64,BBBB' });
  const [stored] = await file.getByTid(tableID);
  expect(stored).toMatchObject({ fidetails: 'seen', fidata: 'BBBB', fifilename: 'File' });
  expect(file.getUrl(stored!)).toBe('data:image/gif;base64,BBBB');
});

test('a photo can be changed and saved again', async () => {
  const [photo] = await file.save({ fidata: '', url: 'data:image/png;base64,AAAA' });
  photo.fidata = 'BBBB';
  await file.save(photo);
  expect(await file.getByTid(photo.tableID)).toMatchObject([{ fidata: 'BBBB' }]);
});

test.each([
  ['data:image/jpeg;base64,AAAA', { enc: 'image/jpeg', b64: 'AAAA' }],
  ['blob:image/jpeg;base64,AAAA', { enc: 'application/octet-stream', b64: 'AAAA' }],
  ['data:text/plain;charset=x;base64,AAAA', { enc: 'text/plain', b64: 'AAAA' }],
  ['data:text/plain;charset=x,plain', { enc: 'text/plain', b64: '' }],
  ['data:image/jpeg;base64', false],
  ['data,image:jpeg;base64', false],
  ['', false],
])('the data URL %s is parsed', (url, content) => {
  expect(file.parseUrl(url)).toEqual(content);
});
