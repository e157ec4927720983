import { isCustomerUsingApp } from '#core/navigation/history/clientLock';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { spinner } from '#core/view/dialogs/spinner';
import { isUserBusy } from '#core/view/pages/userActivity';
import { pause } from '#device/timing';
import { events } from '#session/events';
import { shareRunningCall } from '#values/queue';

/** Whether a notice would interrupt the user: a dialog is open, or they are writing or scanning items. */
export const isScreenBusy = (): boolean => modals.isOpen() || message.isOpen() || spinner.isSpinning() || isUserBusy();

/** The time between two attempts to show a notice, in milliseconds. */
const RETRY_DELAY = 1000;

/** The notices that still have to be shown, with the functions that show them. */
let pendingNotices: { show: unknown; text: string; run(): unknown }[] = [];

const showPendingNotices = shareRunningCall(async (): Promise<void> => {
  for (let notice = pendingNotices[0]; notice; notice = pendingNotices[0]) {
    if (isScreenBusy() || isCustomerUsingApp()) await pause(RETRY_DELAY);
    else {
      await attempt('Notice', notice.run);
      pendingNotices = pendingNotices.filter((other) => other !== notice);
    }
  }
});

/**
 * Wraps `show`, which shows a notice such as "You have new messages". The returned function defers the notice while the
 * user is typing or scanning, or while a customer holds the device. A notice that is already pending isn't added again.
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
