import { afterEach, expect, test, vi } from 'vitest';
import { location } from '#core/location/location';
import { newAnswer } from '#core/sync/engine/answer';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/layers/message';
import { contents, objects, reread, search, ticks } from '#forms/warehouse/search/found';
import { locate } from '#forms/warehouse/search/objectChanges';
import { code } from '#records/codes/code';
import { startWork } from './testDevice';

await startWork();

afterEach(() => {
  vi.restoreAllMocks();
  while (message.isOpen()) message.back();
});

const listed = () => contents.view.map(({ cnumber }) => cnumber);
const idOf = async (cnumber: string) => (await code.getObject(cnumber))[0]!.tableID;

test('a move that waited goes with a search, and is not among what it finds', async () => {
  await search('ART-1');
  await code.save({ tableID: await idOf('20001A'), clocation: 'DOCK' });
  await search('ART-2');
  expect(listed()).toEqual(['20002A', '20002B']);
});

test('what another screen has moved away leaves the contents of the place, and its tick with it', async () => {
  await search('ART-2');
  const [moved, other] = [await idOf('20002A'), await idOf('20002B')];
  ticks.set([moved, other]);
  await code.save({ tableID: moved, clocation: 'DOCK' }, { bypass: true });
  await reread();
  expect([listed(), ticks.all]).toEqual([['20002B'], [other]]);
});

test('a move that the office confirms without rows shows, although the next search fails', async () => {
  await search('20001A');
  vi.spyOn(location, 'locate').mockResolvedValue({ code: 'DOCK', rows: [] });
  vi.spyOn(sync, 'ask').mockImplementation(async ({ type }) =>
    newAnswer(type === 'SetLocations' ? { outcome: 'done' } : {}),
  );
  await locate([await idOf('20001A')]);
  expect(objects.rows).toMatchObject([{ clocation: 'DOCK' }]);
});
