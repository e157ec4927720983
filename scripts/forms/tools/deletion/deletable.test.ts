import { beforeEach, expect, test } from 'vitest';
import { lodge } from '#core/mail/outbox';
import { startDay } from '#records/items/remcost.fixture';
import { chat } from '#records/messages/chat';
import { readDeletable } from './deletable';

beforeEach(startDay);

test('a message that waits in the outbox counts as unsent', async () => {
  await lodge({ type: 'Message', subject: 'Waiting' });
  await chat.add({ type: 'Message', subject: 'Gone', folder: 'sent', bypass: true });
  const rows = await readDeletable('Messages', {});
  expect(Object.fromEntries(rows.map(({ title, unsent }) => [title, unsent]))).toEqual({ Waiting: 1, Gone: 0 });
});
