import { signOut } from '#core/app/signOut';
import { outboxDetailsOf, readUnsentMessages } from '#core/mail/outbox';
import { contextMenu } from '#core/navigation/menus/contextMenu';
import { openTarget } from '#core/navigation/menus/targets';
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

/** Makes the job and the diary entry current at which the day's work was left. */
async function takeUpDay(): Promise<void> {
  const job = bb.get('TodayRemoval');
  // The entry comes second: a change of the job takes away the entry of another one.
  if (job) await setCurrentRemoval(job);
  await setCurrentDiary(bb.get('TodayDiary'));
}

async function refreshCodes(): Promise<void> {
  try {
    const isDone = await sync.getCodes();
    event.quickAdd(isDone ? 'Codes Refreshed by User' : 'Code Refresh by User Failed');
  } catch (error) {
    sync.catchSync(error);
  }
}

async function unsentNote(): Promise<string> {
  const count = await database.countPendingChanges();
  const isStuck = (await readUnsentMessages()).some((row) => !outboxDetailsOf(row).isAutomatic);
  const notes = [
    count && translate('Changes not sent to the office yet: %1.', count),
    isStuck && translate('A message has not been sent. It is in your Outbox.'),
  ];
  return notes.filter(Boolean).join('\n\n');
}

/** What the office's menus can do beside opening pages; each is called by its name, such as "logout()". */
export const menuActions = {
  async logout(): Promise<void> {
    const subject = await unsentNote();
    const options = { title: 'Logout', buttons: ['OK', 'Cancel'], subject };
    if (!(await message.askYesNo('You will now be logged out.', options))) return;
    await sendBeforeSignOut();
    await signOut().catch(event.err);
    // What the next user typed before the page is loaded again would be lost.
    if (await offline.hasNewVersion()) await spinner.progressBar(offline.switchToNewVersion);
  },

  /** Ends the session of whoever handed the phone to a customer: that takes his password. */
  async getCodes(): Promise<void> {
    if (navigate.lockNavigation(refreshCodes, 'sync.html')) return;
    await refreshCodes();
  },

  /** Tells the office how far the current job is, in these words. */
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
  restoreHistory: (): void => void navigate.restoreHistory(takeUpDay),

  async forceLoad(address?: string | Event): Promise<void> {
    if (typeof address === 'string') await openTarget(address);
  },
};
