import { tabs } from '#core/navigation/menus/tabs';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';
import { readUnsentMessages } from './outbox';

/** The number on the tab "Messages" also includes the messages in the outbox. */
export async function showUnreadMessageCount(): Promise<void> {
  const { username } = current.sync;
  if (!username) return;
  const isUnread = [{ name: 'chread', op: 'neq', val: 'Y' }] as const;
  const filter = { folder: 'inbox', noSort: true, conditions: isUnread };
  const unreadMessages = await chat.get(filter, { fields: ['tableID'] });
  const count = unreadMessages.length + (await readUnsentMessages()).length;
  if (username === current.sync.username)
    tabs.updateFooterBadge({ tabName: 'GlobalMessages', tabValue: count || false });
}
