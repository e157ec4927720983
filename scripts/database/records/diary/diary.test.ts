import { beforeEach, expect, test, vi } from 'vitest';
import { database } from '#database/database';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { events } from '#session/events';
import { blankRow, type ReferenceRow } from '#session/rows';
import { removal } from '../jobs/removal';
import { diary } from './diary';

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 6, 14, 5) });
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  current.user = { ...current.user, ccode: 'JO' };
});

test('entries are sorted from the newest, and can be read with their jobs', async () => {
  await removal.save({ rnumber: '1234', rlast: 'Smith' });
  await diary.add({ type: 'SMS', date: '31/01/2024', dateIso: '2024-01-31', rpidnumber: '1234' });
  await diary.add({ type: 'Call', date: '01/02/2024', dateIso: '2024-02-01', rpidnumber: '9999' });
  const pairs = await diary.getRemovals(diary.wrapper('2024-01-01', '2024-02-28'));
  expect(pairs).toMatchObject([
    { diary: { ddtype: 'Call', dddate: '01/02/2024' }, removal: {} },
    { diary: { ddtype: 'SMS', dddate: '31/01/2024' }, removal: { rlast: 'Smith' } },
  ]);
  expect(pairs[0]?.removal.rlast).toBeUndefined();
});

test.each([
  [{ assigned: 'abc' }, ['a']],
  [{ assigned: 'abc,def' }, ['a', 'b']],
  [{ assigned: 'Jür' }, ['d']],
  [{ diary: 'O,W' }, ['a', 'b', 'c']],
  [{ diary: 'OW' }, ['b']],
  [{ typeNot: 'Transferee,Uplift' }, ['b', 'c']],
  [{ completed: 'S' }, ['c']],
  [{ notnulldate: true }, ['a']],
])('the filter %j finds these entries', async (filter, expected) => {
  await diary.save([
    { ddid: 'a', ddassigned: 'ABC', dddiary: 'o', ddtype: 'uplift', dddateiso: '2024-01-01' },
    { ddid: 'b', ddassigned: 'DEF', dddiary: 'XOW', ddtype: 'Pack' },
    { ddid: 'c', ddassigned: 'ABC,DEF', dddiary: 'W', ddtype: 'Pack', ddcompleted: 'S' },
    { ddid: 'd', ddassigned: 'Jür', ddtype: 'Uplift' },
  ]);
  expect((await diary.get(filter)).map(({ ddid }) => ddid).sort()).toEqual(expected);
});

test('the entry on which the user is working can be completed without its ID, and stays completed', async () => {
  const [id = 0, other = 0] = await diary.save([{ ddtype: 'Daily Task' }, { ddtype: 'Pack' }]);
  const readStatuses = async () => (await diary.get({}, { order: 'tableID' })).map(({ ddcompleted }) => ddcompleted);
  await diary.complete(id, 'S');
  expect(await diary.getByTid(id)).toMatchObject([{ ddcompleted: 'S', ddtime: '14:05', ddcompletedby: 'JO' }]);
  await diary.complete(null, 'Y');
  await diary.complete(id, 'S');
  expect(await readStatuses()).toEqual(['Y', '']);
  await diary.complete(other, 'S');
  events.emit('sessionReset');
  await diary.complete(null, 'Y');
  expect(await readStatuses()).toEqual(['Y', 'S']);
});

test('the type and the diaries of an entry follow from the chosen action', () => {
  const action = { ctype: 'Action', ccode: 'SV', cdesc: 'Home survey', ckeyaction: 'Survey', cdiary: 'O, W' };
  fillCodes([blankRow<ReferenceRow>({ ...action, cisappt: 'Y', cistask: 'N' })]);
  expect(diary.preSave({ ddkeyaction: 'Survey' }, 'keyaction')).toEqual({
    ddkeyaction: 'Survey',
    ddtype: 'SV',
    dddesc: 'Home survey',
    dddiary: 'OW',
    ddisappt: 'Y',
    ddistask: 'N',
  });
  expect(diary.preSave({ dddesc: 'Home survey', ddisappt: 'N' })).toMatchObject({ ddtype: 'SV', ddisappt: 'N' });
  expect(diary.preSave({ dddesc: 'Other', dddiary: 'O, W' })).toEqual({ dddesc: 'Other', dddiary: 'OW' });
});
