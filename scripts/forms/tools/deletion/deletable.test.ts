/*
 * Checks the unsent counts of records whose pending data is counted apart from the change log:
 * signatures, outbox messages and their attached files. Each test runs after `prepareTestDevice`,
 * saves its own rows and reads them back through `readDeletableRecords`.
 */
import { beforeEach, expect, test } from 'vitest';
import { addToOutbox } from '#core/mail/outbox';
import { database } from '#database/database';
import { configureOffice, prepareTestDevice } from '#records/items/remcost.fixture';
import { chat } from '#records/messages/chat';
import { readDeletableRecords } from './deletable';

beforeEach(prepareTestDevice);

test('a signature that is never sent to the server counts as unsent, also for its job', async () => {
  configureOffice({ StopSignatureSync: 'Yes' });
  await database.save('Removal', { rnumber: '1234' }, { bypass: true });
  await database.save('File', { rpidnumber: '1234', fitype: 'Signature' }, { bypass: true });
  // The empty range lists all records. The job comes first, then the file, so the one signature
  // counts once in each list.
  const rows = [...(await readDeletableRecords('Jobs', {})), ...(await readDeletableRecords('Files', {}))];
  expect(rows.map(({ unsentCount }) => unsentCount)).toEqual([1, 1]);
});

test('a message in the outbox counts as unsent, and so does the file that is attached to it', async () => {
  const attachids = await database.save('File', { fifilename: 'Receipt' }, { bypass: true });
  await addToOutbox({ type: 'Message', subject: 'Waiting', attachids });
  expect(await readDeletableRecords('Files', {})).toMatchObject([{ title: 'Receipt', unsentCount: 1 }]);
  await chat.add({ type: 'Message', subject: 'Gone', folder: 'sent', bypass: true });
  const rows = await readDeletableRecords('Messages', {});
  // Compares by title, so the order of the messages doesn't matter.
  expect(Object.fromEntries(rows.map(({ title, unsentCount }) => [title, unsentCount]))).toEqual({
    Waiting: 1,
    Gone: 0,
  });
});
