/*
 * Runs the chat records against a real database that is opened for KIM while the session user is
 * JO, so the sender and the folder come from `current.user` and not from the owner of the
 * database. The tests write with `add` or `save`, then read back rows, the change log in `Sync`,
 * or what the delete statements have left.
 */
import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { current } from '#session/current';
import { chat } from './chat';

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  current.user = { ...current.user, ccode: 'JO', cdesc: 'Jo Hill' };
});

test('a new message is stored with its sender, and is sent with the next synchronisation', async () => {
  const [id] = await chat.add({ type: 'Message', to: 'KIM', message: 'Late' });
  await chat.add({ type: 'Email', to: 'kim@example.com', bypass: true });
  // `noSort` with `getLast` sorts by descending `tableID`, so the e-mail, added second, comes
  // first. Its sender stays empty because only the type "Message" defaults to the current user.
  expect(await chat.get({ getLast: 2, noSort: true })).toMatchObject([
    { chtype: 'Email', chfrom: '' },
    { tableID: id, chfrom: 'JO', chfromname: 'Jo Hill', chgeolocation: '-1,-1', chmessage: 'Late' },
  ]);
  expect(await database.q({ table: 'Sync' })).toMatchObject([{ stable: 'Chat', sid: String(id), sstatus: 'A' }]);
});

test('a folder has only the user’s messages, with the newest first', async () => {
  const inbox = { chfolder: 'inbox', chdateiso: '2024-03-06' };
  await chat.save([
    { ...inbox, chto: 'JO', chtimeint: '0905', chsubject: 'morning' },
    { ...inbox, chfrom: 'JO', chtimeint: '1410', chsubject: 'afternoon' },
    { ...inbox, chto: 'KIM', chtimeint: '1500', chsubject: 'not his' },
    { ...inbox, chto: 'JO', chdateiso: '2024-02-28', chtimeint: '2300', chsubject: 'last month' },
  ]);
  const readSubjects = async (filter: object) =>
    (await chat.get({ ...chat.wrapper(), folder: 'inbox', ...filter })).map(({ chsubject }) => chsubject);
  // The date counts before the time: 2300 on 28 February comes after 0905 on 6 March.
  expect(await readSubjects({})).toEqual(['afternoon', 'morning', 'last month']);
  expect(await readSubjects({ getLast: 1 })).toEqual(['afternoon']);
  expect(await readSubjects({ start: '2024-03-01' })).toEqual(['afternoon', 'morning']);
});

test('before all messages are received again, only those that the server has are deleted', async () => {
  const [received] = await chat.save([{ mid: 'm1' }, { chsubject: 'unsent' }, { mid: 'm2' }]);
  // Deleting goes by `tableID`, so the entry that has only a `mid` removes nothing, and two of
  // three rows stay.
  await database.delm(chat.deleteChats({ Chat: [{ tableID: received }, { mid: 'm2' }] }));
  expect(await chat.get()).toHaveLength(2);
  await database.delm(chat.deleteChats(true));
  expect(await chat.get()).toMatchObject([{ chsubject: 'unsent' }]);
});
