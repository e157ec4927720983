import { tabs } from '#core/navigation/menus/tabs';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';
import { readUnsentMessages } from './outbox';

/** Shows on the tab "Messages" how many messages are unread in the inbox or still in the outbox. */
export async function showUnreadMessageCount(): Promise<void> {
  const { username } = current.sync;
  if (!username) return;
  const conditions = [{ name: 'chread', op: 'neq', val: 'Y' }] as const;
  const unreadMessages = await chat.get({ folder: 'inbox', noSort: true, conditions }, { fields: ['tableID'] });
  const count = unreadMessages.length + (await readUnsentMessages()).length;
  if (username === current.sync.username)
    tabs.updateFooterBadge({ tabName: 'GlobalMessages', tabValue: count || false });
}
