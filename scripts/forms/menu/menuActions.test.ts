import { beforeEach, expect, test, vi } from 'vitest';
import { lodge } from '#core/mail/outbox';
import { message } from '#core/view/layers/message';
import { database } from '#database/database';
import { removal } from '#records/jobs/removal';
import { menuActions } from './menuActions';

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  await database.clearSyncTable();
});

const question = async () => {
  const leaving = menuActions.logout();
  await vi.waitFor(() => expect(message.isOpen()).toBe(true));
  const { text } = message.dialog()!;
  message.back();
  await leaving;
  return text;
};

test('who logs out reads what he leaves behind unsent', async () => {
  expect(await question()).toBe('You will now be logged out.');
  await removal.save([{ rnumber: 'R10234' }]);
  await lodge({ type: 'Message', to: 'OFFICE', subject: 'Van' });
  expect(await question()).toMatch(
    /^You will now be logged out\.\s+Changes not sent to the office yet: 1\..*in your Outbox\.$/s,
  );
});
