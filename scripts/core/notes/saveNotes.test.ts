import { beforeEach, expect, test, vi } from 'vitest';
import { database } from '#database/database';
import { removal } from '#records/jobs/removal';
import { event } from '#records/messages/event';
import { events } from '#session/events';
import { saveNotes } from './saveNotes';

let id = 0;

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  [id = 0] = await removal.save({ rnumber: 'R1', rsmspecial: 'a', rsmcomments: 'b' });
});

test.each([
  [{ rsmspecial: '' }, ['Crew Notes Changed\nFrom:\na\nTo:\n']],
  [
    { rsmspecial: 'c', rsmcomments: 'd' },
    ['Crew Notes Changed\nFrom:\na\nTo:\ncInternal  Notes Changed\nFrom:\nb\nTo:\nd'],
  ],
  [{ rsmspecialappend: 'more' }, []],
])('%j is stored, and what it replaced is logged', async (notes, logged) => {
  await saveNotes({ tableID: id, rnumber: 'R1' }, notes);
  expect(await removal.getByTid(id)).toMatchObject([{ rsmspecial: 'a', rsmcomments: 'b', ...notes }]);
  const details = (await event.get()).map(({ edetails }) => edetails);
  expect(details).toEqual(logged.map((text) => `Notes Changed for Job R1\n\n${text}`));
});

test('what was typed about a job that is gone meanwhile is shown once more', async () => {
  await database.delm({ statements: [{ sql: 'DELETE FROM Removal' }] });
  const told = vi.fn();
  const stop = events.on('notice', told);
  await saveNotes({ tableID: id, rnumber: 'R1' }, { rsmspecial: 'Ring twice' });
  stop();
  expect(told).toHaveBeenCalledWith(expect.objectContaining({ title: 'Job Deleted', params: 'R1\nRing twice' }));
});
