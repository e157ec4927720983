import { tabs } from '#core/navigation/menus/tabs';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';

/** Puts the number of unread messages on their tab. */
export async function showUnread(): Promise<void> {
  const { username } = current.sync;
  if (!username) return;
  const conditions = [{ name: 'chread', op: 'neq', val: 'Y' }] as const;
  const unread = await chat.get({ folder: 'inbox', noSort: true, conditions }, { fields: ['tableID'] });
  if (username === current.sync.username)
    tabs.updateFooterBadge({ tabName: 'GlobalMessages', tabValue: unread.length || false });
}
