import { signOut } from '#core/app/signOut';
import { outboxDetailsOf, readUnsentMessages } from '#core/mail/outbox';
import { contextMenu } from '#core/navigation/menus/contextMenu';
import { openMenuTarget } from '#core/navigation/menus/targets';
import { navigate } from '#core/navigation/navigate';
import { sendBeforeSignOut } from '#core/sync/requests/sendBeforeSignOut';
import { sync } from '#core/sync/sync';
import { helpScreen } from '#core/view/dialogs/helpScreen';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { offline } from '#device/offline';
import { setCurrentDiary, setCurrentRemoval } from '#records/diary/currentJob';
import { event } from '#records/messages/event';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { translate } from '#session/language/translation';

/** Selects the job and the diary entry again at which the user has left the day's work. */
async function restoreJobAndEntry(): Promise<void> {
  const job = bb.get('TodayRemoval');
  // Select the job first, because selecting another job clears the diary entry.
  if (job) await setCurrentRemoval(job);
  await setCurrentDiary(bb.get('TodayDiary'));
}

/** Downloads all codes again, such as settings and menus. Logs whether it has worked. */
async function refreshCodes(): Promise<void> {
  try {
    const isDone = await sync.getCodes();
    event.quickAdd(isDone ? 'Codes Refreshed by User' : 'Code Refresh by User Failed');
  } catch (error) {
    sync.catchSync(error);
  }
}

/**
 * Returns the texts about changes and messages that haven't been sent yet, for the question before a logout. Messages
 * that the app has written by itself don't count, because the app sends them later.
 */
async function describeUnsentWork(): Promise<string> {
  const count = await database.countPendingChanges();
  const hasUnsentMessage = (await readUnsentMessages()).some((row) => !outboxDetailsOf(row).isAutomatic);
  const notes = [
    count && translate('Changes not sent to the office yet: %1.', count),
    hasUnsentMessage && translate('A message has not been sent. It is in your Outbox.'),
  ];
  return notes.filter(Boolean).join('\n\n');
}

/**
 * The operations that menu entries of the office can call, apart from opening pages. The entries contain their names,
 * such as "logout()".
 */
export const menuActions = {
  async logout(): Promise<void> {
    const subject = await describeUnsentWork();
    const options = { title: 'Logout', buttons: ['OK', 'Cancel'], subject };
    if (!(await message.askYesNo('You will now be logged out.', options))) return;
    await sendBeforeSignOut();
    await signOut().catch(event.err);
    // Switch to a new version now. Later, the next user would lose what they have typed, because the page loads again.
    if (await offline.hasNewVersion()) await spinner.progressBar(offline.switchToNewVersion);
  },

  /** Refreshes the codes. If a customer holds the device, the crew's password is needed first. */
  async getCodes(): Promise<void> {
    if (navigate.lockNavigation(refreshCodes, 'sync.html')) return;
    await refreshCodes();
  },

  /** Logs a new status of the current job for the office. The menu entry contains its text, such as "On site". */
  async statusUpdate(text?: string | Event): Promise<void> {
    if (typeof text !== 'string') return;
    const { rnumber: number } = current.removal;
    await event
      .add({ type: 'Removals', number, rep: current.user.ccode, level: '1', brief: text })
      .then(() => message.popup(text), event.err);
  },

  forceShow: (): void => helpScreen.forceShow(),
  goBack: (): void => navigate.goBack(),
  showDrawer: (): void => contextMenu.showDrawer(),
  restoreHistory: (): void => void navigate.restoreHistory(restoreJobAndEntry),

  async forceLoad(address?: string | Event): Promise<void> {
    if (typeof address === 'string') await openMenuTarget(address);
  },
};
