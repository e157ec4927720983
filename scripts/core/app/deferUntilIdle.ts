/*
 * Keeps notices in one queue for the whole app and shows them one after the other, in the order in
 * which they came. While the screen is busy or a customer has the device, the queue is looked at
 * again every second. A reset of the session empties it.
 */
import { isCustomerUsingApp } from '#core/navigation/history/clientLock';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { spinner } from '#core/view/dialogs/spinner';
import { isUserBusy } from '#core/view/pages/userActivity';
import { pause } from '#device/timing';
import { events } from '#session/events';
import { shareRunningCall } from '#values/queue';

export const isScreenBusy = (): boolean => modals.isOpen() || message.isOpen() || spinner.isSpinning() || isUserBusy();

const RETRY_DELAY = 1000;

let pendingNotices: { show: unknown; text: string; run(): unknown }[] = [];

const showPendingNotices = shareRunningCall(async (): Promise<void> => {
  // The head is read anew in each round, because a reset during the pause replaces the queue.
  for (let notice = pendingNotices[0]; notice; notice = pendingNotices[0]) {
    if (isScreenBusy() || isCustomerUsingApp()) await pause(RETRY_DELAY);
    else {
      await attempt('Notice', notice.run);
      // Removed only after it was shown, so a repeat in the meantime is still recognised. It is
      // removed by identity, as after a reset another notice may be first.
      pendingNotices = pendingNotices.filter((other) => other !== notice);
    }
  }
});

/**
 * Returns a function that shows a notice as soon as the user isn't busy and no customer holds the device. A notice that
 * is already pending isn't added again.
 */
export const deferUntilIdle =
  <Notice>(show: (notice: Notice) => unknown) =>
  (notice: Notice): void => {
    const text = JSON.stringify(notice);
    const isPending = pendingNotices.some((other) => other.show === show && other.text === text);
    if (!isPending) pendingNotices.push({ show, text, run: () => show(notice) });
    void showPendingNotices();
  };

events.on('sessionReset', () => {
  pendingNotices = [];
});
