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

export interface ScanReceiver {
  /** Gets each code. While its promise is open, the next codes wait in their order. */
  scan(code: string): unknown;
  /**
   * Stores what is scanned: the page is left when each code is through. Those that wait would be lost with the app, so
   * its promise is never open for an answer of the user.
   */
  shouldFinishBeforeLeaving?: boolean;
  /** Runs when the scan button is used, and refuses by answering false. It may grey the button out. */
  init?(fade: () => void): unknown;
  /** Scans whether or not the company has switched barcodes on. */
  force?: boolean;
  /** Whether it takes scans now. It is read as state: the header's button follows. */
  enabled?(): boolean;
  /** Takes scans beneath a question too: its questions are about single codes, while the crew scans on. */
  canScanDuringQuestions?: boolean;
}

export const isBarcodingOn = (): boolean => isSettingOn('WarehouseBarcodingEnabled');
export const isCameraEnabled = (): boolean => isSettingOn('WarehouseBarcodingCamera');

function placeFor(receiver: ScanReceiver, owner: ActiveReceiver['owner']): ActiveReceiver {
  const inTurn = createQueue();
  const place: ActiveReceiver = {
    receiver,
    owner,
    window: owner === 'page' ? 0 : modals.topSerial(),
    state: createState({ isListening: true, isFaded: isCameraEnabled() }),
    isThere: (): boolean => stack.peek().includes(place),
    /** What still waits when the receiver has gone reaches nobody. */
    deliver(code: string): void {
      const taken = inTurn(() => attempt('Barcode', () => place.isThere() && receiver.scan(code)));
      if (receiver.shouldFinishBeforeLeaving) currentVisit().delayLeaving(taken);
    },
  };
  return place;
}

/** A receiver's place on the stack. */
export interface ActiveReceiver {
  receiver: ScanReceiver;
  owner: 'page' | 'dialog';
  /** The serial number of its window; 0 for the page itself. */
  window: number;
  state: { isListening: boolean; isFaded: boolean };
  isThere(): boolean;
  deliver(code: string): void;
}

const stack = signal<readonly ActiveReceiver[]>([]);

const takesScans = ({ receiver }: ActiveReceiver): boolean =>
  (receiver.force || isBarcodingOn()) && (receiver.enabled?.() ?? true);

/** Whose turn it is, unless something lies over it. */
export const topReceiver = computed(() => stack.value.findLast(takesScans));

/** An alert asks nothing: whoever scans a row of labels reads it when he is through. For a window, it is about its code. */
function isHeldUp({ owner, receiver }: ActiveReceiver): boolean {
  const shown = message.currentDialog();
  return !!shown && !receiver.canScanDuringQuestions && (owner === 'dialog' || shown.buttons.length > 1);
}

/** Who gets a code that is scanned now. */
export function currentReceiver(): ActiveReceiver | undefined {
  const place = topReceiver.peek();
  const isInFront = !shell.drawerOpen && place?.window === modals.topSerial();
  return isInFront && !isHeldUp(place) ? place : undefined;
}

/** For a receiver that still waits for what the code before has asked for. */
export const showBusyMessage = (): void =>
  message.popup('Scan not used: please wait for the answer to the one before.', 'long');

/** The one road for all codes. Who took scans when this one began must still do so: it was meant for nobody else. */
export function deliverScan(code: string, place: ActiveReceiver | undefined): void {
  recordScan();
  if (place && place === currentReceiver()) place.deliver(code);
  else message.popup('Scan not used: nothing here takes barcodes now.', 'long');
}

/** Answers the operation that gives the scanner back. A page lies beneath all dialogs, whenever it asks. */
export function addReceiver(receiver: ScanReceiver, owner: ActiveReceiver['owner']): () => void {
  const place = placeFor(receiver, owner);
  const all = [...stack.peek(), place];
  stack.value = [...all.filter((one) => one.owner === 'page'), ...all.filter((one) => one.owner === 'dialog')];
  return () => {
    stack.value = stack.peek().filter((other) => other !== place);
  };
}

events.on('sessionReset', () => {
  stack.value = [];
});
