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
])('saving the notes %j logs the texts that they replace', async (notes, logged) => {
  await saveNotes({ tableID: id, rnumber: 'R1' }, notes);
  expect(await removal.getByTid(id)).toMatchObject([{ rsmspecial: 'a', rsmcomments: 'b', ...notes }]);
  const details = (await event.get()).map(({ edetails }) => edetails);
  expect(details).toEqual(logged.map((text) => `Notes Changed for Job R1\n\n${text}`));
});

test('notes about a job that was deleted in the meantime are shown to the user again', async () => {
  await database.delm({ statements: [{ sql: 'DELETE FROM Removal' }] });
  const showNotice = vi.fn();
  const stop = events.on('notice', showNotice);
  await saveNotes({ tableID: id, rnumber: 'R1' }, { rsmspecial: 'Ring twice' });
  stop();
  expect(showNotice).toHaveBeenCalledWith(expect.objectContaining({ title: 'Job Deleted', params: 'R1\nRing twice' }));
});
