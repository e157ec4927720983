import { isDeviceWithCustomer } from '#core/navigation/history/clientLock';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { spinner } from '#core/view/dialogs/spinner';
import { isUserBusy } from '#core/view/pages/userActivity';
import { pause } from '#device/timing';
import { events } from '#session/events';
import { shareRunningCall } from '#values/queue';

/** Nobody is taken away from an open window, from a text or from a run of scans. */
export const isScreenBusy = (): boolean => modals.isOpen() || message.isOpen() || spinner.isSpinning() || isUserBusy();

const MOMENT = 1000;
let waiting: { tell: unknown; text: string; run(): unknown }[] = [];

const tellAll = shareRunningCall(async (): Promise<void> => {
  for (let notice = waiting[0]; notice; notice = waiting[0]) {
    if (isScreenBusy() || isDeviceWithCustomer()) await pause(MOMENT);
    else {
      await attempt('Notice', notice.run);
      waiting = waiting.filter((other) => other !== notice);
    }
  }
});

/** What comes by itself is told when the crew has the phone and is free to read it, and once, however often it comes. */
export const deferUntilIdle =
  <Notice>(tell: (notice: Notice) => unknown) =>
  (notice: Notice): void => {
    const text = JSON.stringify(notice);
    const isKnown = waiting.some((other) => other.tell === tell && other.text === text);
    if (!isKnown) waiting.push({ tell, text, run: () => tell(notice) });
    void tellAll();
  };

events.on('sessionReset', () => {
  waiting = [];
});
