import { computed, signal } from '@preact/signals-core';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { recordScan } from '#core/view/pages/userActivity';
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

/** Makes a receiver active. Codes that are scanned quickly one after the other reach it in their order. */
function createActiveReceiver(receiver: ScanReceiver, owner: ActiveReceiver['owner']): ActiveReceiver {
  const runInOrder = createQueue();
  const activeReceiver: ActiveReceiver = {
    receiver,
    owner,
    modalSerial: owner === 'page' ? 0 : modals.topSerial(),
    state: createState({ isListening: true, isFaded: isCameraEnabled() }),
    isActive: (): boolean => stack.peek().includes(activeReceiver),
    deliver(code: string): void {
      // If the receiver has closed before it is the code's turn, the code is dropped.
      const handled = runInOrder(() => attempt('Barcode', () => activeReceiver.isActive() && receiver.scan(code)));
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
  state: { isListening: boolean; isFaded: boolean };
  isActive(): boolean;
  deliver(code: string): void;
}

/** The receivers of the page, followed by those of the dialogs over it. */
const stack = signal<readonly ActiveReceiver[]>([]);

const canReceive = ({ receiver }: ActiveReceiver): boolean =>
  (receiver.force || isBarcodingOn()) && (receiver.enabled?.() ?? true);

/** The receiver that gets the scans, unless something else lies over its page or dialog. */
export const topReceiver = computed(() => stack.value.findLast(canReceive));

/**
 * Whether an open message stops the scans for a receiver. A question does. A message that only informs doesn't stop a
 * page, because users scan several barcodes in a row and read the message afterwards. But it stops a dialog, because
 * there it is about the code that was just scanned.
 */
function isBlockedByMessage({ owner, receiver }: ActiveReceiver): boolean {
  const dialog = message.currentDialog();
  if (!dialog || receiver.canScanDuringQuestions) return false;
  const isQuestion = dialog.buttons.length > 1;
  return owner === 'dialog' || isQuestion;
}

/** Returns the receiver that gets a code if it is scanned now. */
export function currentReceiver(): ActiveReceiver | undefined {
  const activeReceiver = topReceiver.peek();
  const isInFront = !shell.isDrawerOpen && activeReceiver?.modalSerial === modals.topSerial();
  return isInFront && !isBlockedByMessage(activeReceiver) ? activeReceiver : undefined;
}

/** For a receiver that is still waiting for the answer to the code before. */
export const showScanIgnoredMessage = (): void =>
  message.popup('Scan not used: please wait for the answer to the one before.', 'long');

/**
 * Delivers a code to the receiver that was current when the scan began. If another one is current by now, the code
 * isn't used, because the user has scanned it for the first one. Every code comes through here, from the scanner and
 * from the camera.
 */
export function deliverScan(code: string, receiverAtStart: ActiveReceiver | undefined): void {
  recordScan();
  if (receiverAtStart && receiverAtStart === currentReceiver()) receiverAtStart.deliver(code);
  else message.popup('Scan not used: nothing here takes barcodes now.', 'long');
}

/**
 * Adds a receiver, and returns the function that removes it. The receiver of a page always comes below those of the
 * dialogs, even if it is added while a dialog is open.
 */
export function addReceiver(receiver: ScanReceiver, owner: ActiveReceiver['owner']): () => void {
  const newReceiver = createActiveReceiver(receiver, owner);
  const all = [...stack.peek(), newReceiver];
  const ofPage = all.filter((activeReceiver) => activeReceiver.owner === 'page');
  const ofDialogs = all.filter((activeReceiver) => activeReceiver.owner === 'dialog');
  stack.value = [...ofPage, ...ofDialogs];
  return () => {
    stack.value = stack.peek().filter((other) => other !== newReceiver);
  };
}

events.on('sessionReset', () => {
  stack.value = [];
});
