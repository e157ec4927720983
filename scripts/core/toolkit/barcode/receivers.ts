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

/** What a page or dialog does with the barcodes that are scanned while it is open. */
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

/**
 * Creates the state of a page or dialog that can receive barcodes, while it is open. Barcodes are handled one after the
 * other: if the user scans faster than the page can handle them, the next ones wait in a queue.
 */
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
      // If the page or dialog has closed in the meantime, the queued barcode is dropped.
      const scanIfActive = () => activeReceiver.isActive() && receiver.scan(code);
      const handled = runInOrder(() => attempt('Barcode', scanIfActive));
      if (receiver.shouldFinishBeforeLeaving) currentVisit().delayLeaving(handled);
    },
  };
  return activeReceiver;
}

/** A receiver whose page or dialog is open. */
export interface ActiveReceiver {
  receiver: ScanReceiver;
  owner: 'page' | 'dialog';
  /** The number of the dialog that was on top when the receiver was added, or 0 for a page. */
  modalSerial: number;
  /** Whether it listens to a scanner, and whether its scan button is grey. */
  state: { isListening: boolean; isButtonFaded: boolean };
  isActive(): boolean;
  deliver(code: string): void;
}

/** The receivers of the page, followed by those of the dialogs over it. */
const activeReceivers = signal<readonly ActiveReceiver[]>([]);

/**
 * Whether a page or dialog accepts barcodes now, and the office has enabled them in its settings. With `force`, the
 * settings don't matter.
 */
const canReceive = ({ receiver }: ActiveReceiver): boolean =>
  (receiver.force || isBarcodingOn()) && (receiver.enabled?.() ?? true);

/** The page or dialog that gets the scanned barcodes, unless something else covers it. */
export const topReceiver = computed(() => activeReceivers.value.findLast(canReceive));

/**
 * Whether an open message prevents a page or dialog from receiving barcodes. A question always does. A message that
 * only informs doesn't stop a page, because users scan several barcodes in a row and read the message afterwards. But
 * it stops a dialog, because the message is then about the barcode that was just scanned there.
 */
function isBlockedByMessage({ owner, receiver }: ActiveReceiver): boolean {
  const dialog = message.currentDialog();
  if (!dialog || receiver.canScanDuringQuestions) return false;
  const isQuestion = dialog.buttons.length > 1;
  return owner === 'dialog' || isQuestion;
}

/** Returns the page or dialog that gets a barcode if the user scans it now. */
export function currentReceiver(): ActiveReceiver | undefined {
  const activeReceiver = topReceiver.peek();
  const isInFront = !shell.isDrawerOpen && activeReceiver?.modalSerial === modals.topSerial();
  return isInFront && !isBlockedByMessage(activeReceiver) ? activeReceiver : undefined;
}

/** Tells the user that a scan was ignored, because the app hasn't finished with the previous scan yet. */
export const showScanIgnoredMessage = (): void =>
  message.popup('Scan not used: please wait for the answer to the one before.', 'long');

/**
 * Delivers a barcode from the scanner or the camera to the page or dialog that was open when the scan began. If another
 * one is open now, the barcode isn't used, because the user has scanned it for the first one.
 */
export function deliverScan(code: string, receiverAtStart: ActiveReceiver | undefined): void {
  noteScanTime();
  if (receiverAtStart && receiverAtStart === currentReceiver()) receiverAtStart.deliver(code);
  else message.popup('Scan not used: nothing here takes barcodes now.', 'long');
}

/**
 * Makes a page or dialog receive the scanned barcodes. Returns a function that removes the receiver again. A dialog
 * takes precedence over its page, even if the page is added later.
 */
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
