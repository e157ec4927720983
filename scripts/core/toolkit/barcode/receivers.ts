import { computed, signal } from '@preact/signals-core';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { noteScanTime } from '#core/view/pages/userActivity';
import { currentVisit } from '#core/view/pages/visit';
import { shell } from '#core/view/shell/shellState';
import { isSettingOn } from '#session/codes';
import { createState } from '#session/current';
import { events } from '#session/events';
import { createQueue } from '#values/queue';

export interface ScanReceiver {
  /** Receives each code. While its promise is pending, the next codes wait in a queue. */
  scan(code: string): unknown;
  /**
   * For a page that stores what is scanned: the user can only leave it when all codes have been handled, because those
   * in the queue would otherwise be lost. The promise of `scan` must then never wait for an answer of the user.
   */
  shouldFinishBeforeLeaving?: boolean;
  /** Runs when the user taps the scan button. Nothing is scanned if it returns false. `fade` makes the button grey. */
  init?(fade: () => void): unknown;
  /** Receives scans even if the office hasn't switched barcodes on. */
  force?: boolean;
  /** Whether it receives scans now. It may read signals: the scan button in the header follows them. */
  enabled?(): boolean;
  /** Receives scans even while a question is open. For pages whose questions are only about single codes. */
  canScanDuringQuestions?: boolean;
}

export const isBarcodingOn = (): boolean => isSettingOn('WarehouseBarcodingEnabled');
export const isCameraEnabled = (): boolean => isSettingOn('WarehouseBarcodingCamera');

function createActiveReceiver(receiver: ScanReceiver, owner: ActiveReceiver['owner']): ActiveReceiver {
  const runInOrder = createQueue();
  const activeReceiver: ActiveReceiver = {
    receiver,
    owner,
    modalSerial: owner === 'page' ? 0 : modals.topSerial(),
    // If the crew scans with the camera, the scan button is grey until they tap it.
    state: createState({ isListening: true, isButtonFaded: isCameraEnabled() }),
    isActive: (): boolean => activeReceivers.peek().includes(activeReceiver),
    deliver(code: string): void {
      const scanIfActive = () => activeReceiver.isActive() && receiver.scan(code);
      const handled = runInOrder(() => attempt('Barcode', scanIfActive));
      if (receiver.shouldFinishBeforeLeaving) currentVisit().delayLeaving(handled);
    },
  };
  return activeReceiver;
}

export interface ActiveReceiver {
  receiver: ScanReceiver;
  owner: 'page' | 'dialog';
  /** The number of the dialog that was on top when the receiver was added, or 0 for a page. */
  modalSerial: number;
  state: { isListening: boolean; isButtonFaded: boolean };
  isActive(): boolean;
  deliver(code: string): void;
}

/** The receivers of the page come first, and those of dialogs last, because they take precedence. */
const activeReceivers = signal<readonly ActiveReceiver[]>([]);

const canReceive = ({ receiver }: ActiveReceiver): boolean =>
  (receiver.force || isBarcodingOn()) && (receiver.enabled?.() ?? true);

/** The page or dialog that gets the scanned barcodes, unless something else covers it. */
export const topReceiver = computed(() => activeReceivers.value.findLast(canReceive));

/**
 * Any message stops the scans of a dialog, because it is about the barcode that was just scanned there. On a page, only
 * a question stops them: users scan several barcodes in a row, and read other messages afterwards.
 */
function isBlockedByMessage({ owner, receiver }: ActiveReceiver): boolean {
  const dialog = message.currentDialog();
  if (!dialog || receiver.canScanDuringQuestions) return false;
  const isQuestion = dialog.buttons.length > 1;
  return owner === 'dialog' || isQuestion;
}

export function currentReceiver(): ActiveReceiver | undefined {
  const activeReceiver = topReceiver.peek();
  const isInFront = !shell.isDrawerOpen && activeReceiver?.modalSerial === modals.topSerial();
  return isInFront && !isBlockedByMessage(activeReceiver) ? activeReceiver : undefined;
}

export const showScanIgnoredMessage = (): void =>
  message.popup('Scan not used: please wait for the answer to the one before.', 'long');

/** The barcode isn't used if another page or dialog is open now than when the scan began. */
export function deliverScan(code: string, receiverAtStart: ActiveReceiver | undefined): void {
  noteScanTime();
  if (receiverAtStart && receiverAtStart === currentReceiver()) receiverAtStart.deliver(code);
  else message.popup('Scan not used: nothing here takes barcodes now.', 'long');
}

/** Returns a function that removes the receiver again. */
export function addReceiver(receiver: ScanReceiver, owner: ActiveReceiver['owner']): () => void {
  const newReceiver = createActiveReceiver(receiver, owner);
  const allReceivers = [...activeReceivers.peek(), newReceiver];
  const receiversOfPage = allReceivers.filter((activeReceiver) => activeReceiver.owner === 'page');
  const receiversOfDialogs = allReceivers.filter((activeReceiver) => activeReceiver.owner === 'dialog');
  activeReceivers.value = [...receiversOfPage, ...receiversOfDialogs];
  return () => {
    activeReceivers.value = activeReceivers.peek().filter((other) => other !== newReceiver);
  };
}

events.on('sessionReset', () => {
  activeReceivers.value = [];
});
