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

/** The user was working on this job and entry before they opened another part of the app, such as the messages. */
async function restoreJobAndEntry(): Promise<void> {
  const jobNumber = bb.get('TodayRemoval');
  // Select the job first, because selecting another job clears the diary entry.
  if (jobNumber) await setCurrentRemoval(jobNumber);
  const entryId = bb.get('TodayDiary');
  await setCurrentDiary(entryId);
}

async function refreshCodes(): Promise<void> {
  try {
    const isDone = await sync.getCodes();
    event.quickAdd(isDone ? 'Codes Refreshed by User' : 'Code Refresh by User Failed');
  } catch (error) {
    sync.catchSync(error);
  }
}

/** Messages that the app has written by itself don't count, because the app sends them later. */
async function describeUnsentWork(): Promise<string> {
  const changeCount = await database.countPendingChanges();
  const unsentMessages = await readUnsentMessages();
  const hasUnsentMessage = unsentMessages.some((unsentMessage) => !outboxDetailsOf(unsentMessage).isAutomatic);
  const notes = [
    changeCount && translate('Changes not sent to the office yet: %1.', changeCount),
    hasUnsentMessage && translate('A message has not been sent. It is in your Outbox.'),
  ];
  return notes.filter(Boolean).join('\n\n');
}

/** The office defines the menu entries, and writes the name of the operation into them, such as "logout()". */
export const menuActions = {
  async logout(): Promise<void> {
    const subject = await describeUnsentWork();
    const options = { title: 'Logout', buttons: ['OK', 'Cancel'], subject };
    if (!(await message.askYesNo('You will now be logged out.', options))) return;
    await sendBeforeSignOut();
    await signOut().catch(event.err);
    // Switch to a new version of the app now, because this reloads the page. Later, somebody could lose what they have
    // typed.
    if (await offline.hasNewVersion()) await spinner.progressBar(offline.switchToNewVersion);
  },

  async getCodes(): Promise<void> {
    // If the device is locked for a customer, `lockNavigation` asks for the password, and then calls `refreshCodes`.
    if (navigate.lockNavigation(refreshCodes, 'sync.html')) return;
    await refreshCodes();
  },

  /** The menu entry contains the text, such as "On site". */
  async statusUpdate(text?: string | Event): Promise<void> {
    if (typeof text !== 'string') return;
    const { rnumber: jobNumber } = current.removal;
    await event
      .add({ type: 'Removals', number: jobNumber, rep: current.user.ccode, level: '1', brief: text })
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
