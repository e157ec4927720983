import { tabs } from '#core/navigation/menus/tabs';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';
import { readUnsentMessages } from './outbox';

/** Puts on their tab how many messages are unread, or wait to be sent. */
export async function showUnreadCount(): Promise<void> {
  const { username } = current.sync;
  if (!username) return;
  const conditions = [{ name: 'chread', op: 'neq', val: 'Y' }] as const;
  const unread = await chat.get({ folder: 'inbox', noSort: true, conditions }, { fields: ['tableID'] });
  const count = unread.length + (await readUnsentMessages()).length;
  if (username === current.sync.username)
    tabs.updateFooterBadge({ tabName: 'GlobalMessages', tabValue: count || false });
}
