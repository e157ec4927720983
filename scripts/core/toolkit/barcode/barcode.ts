import { effect } from '@preact/signals-core';
import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import { attempt } from '#core/view/dialogs/attempt';
import { modals } from '#core/view/dialogs/modals';
import { shell } from '#core/view/shell/shellState';
import { beep } from '#device/hardware/beep';
import { getSetting, isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { CameraScanOptions } from './cameraScan';
import { resetKeyReader } from './keyReader';
import {
  type ActiveReceiver,
  addReceiver,
  deliverScan,
  isBarcodingOn,
  isCameraEnabled,
  type ScanReceiver,
  topReceiver,
} from './receivers';

export type { ScanReceiver } from './receivers';

const useLargeButton = (): boolean => isBarcodingOn() && isSettingOn('LargeBarcodeButton');

/** Returns the state of the scan button in the header, which depends on the receiver that gets the scans. */
function getButtonState(): typeof shell.scanButtonState {
  if (!topReceiver.value || useLargeButton()) return 'hidden';
  return topReceiver.value.state.isFaded ? 'faded' : 'on';
}

/** Reads a code with the camera. The code for this is only loaded when it is needed, because it is large. */
async function readFromCamera(options: CameraScanOptions): Promise<string | undefined> {
  const { scanWithCamera } = await import('./cameraScan');
  return scanWithCamera(options);
}

/** Opens a dialog that waits for one code from a scanner, and returns the code. */
function readFromScanner(): Promise<string | undefined> {
  let closeDialog: ((code: string) => void) | undefined;
  const answer = modals.show<string>((close) => {
    closeDialog = close;
    return {
      title: 'Scan Barcode',
      content: html`<p class="scanHint">${icon('barcode')}${translate('Scan the barcode with your scanner now.')}</p>`,
      buttons: [{ text: 'Cancel', run: () => close() }],
    };
  });
  return answer.finally(addReceiver({ scan: (code) => closeDialog?.(code), force: true }, 'dialog'));
}

let isCameraOpen = false;

/** Opens the camera for a receiver. It closes when the receiver no longer gets the scans. */
async function scanForReceiver(activeReceiver: ActiveReceiver): Promise<void> {
  if (isCameraOpen) return;
  isCameraOpen = true;
  const code = await readFromCamera({ shouldStayOpen: () => topReceiver.value === activeReceiver }).finally(() => {
    isCameraOpen = false;
  });
  if (code) deliverScan(code, activeReceiver);
}

/**
 * Runs when the user taps the scan button. If the office uses the camera, opens it for one code. Otherwise, turns
 * listening to a scanner on or off. With `force`, always turns it on.
 */
function setStatus(force?: boolean): void {
  const activeReceiver = topReceiver.peek();
  if (!activeReceiver) return;
  const { receiver, state } = activeReceiver;
  const fadeButton = () => {
    state.isFaded = true;
  };
  if (receiver.init?.(fadeButton) === false) return;
  if (isCameraEnabled()) {
    resetKeyReader();
    state.isFaded = false;
    void attempt('Barcode', () => scanForReceiver(activeReceiver));
    return;
  }
  const isOn = force === true || !current.barcodeReaderEnabled;
  // Don't reset when it is turned on: pages do this after every code, and the next code may have begun already.
  if (!isOn) resetKeyReader();
  current.barcodeReaderEnabled = isOn;
  Object.assign(state, { isListening: isOn, isFaded: !isOn });
}

effect(() => {
  shell.scanButtonState = getButtonState();
});

/**
 * Reads barcodes with a scanner or with the camera. Each code goes to one receiver: the topmost dialog, or else the
 * page.
 */
export const barcode = {
  /** Passes the scans to a page until the user leaves it. */
  enable: (visit: { onEnd(end: () => void): unknown }, receiver: ScanReceiver): void =>
    void visit.onEnd(addReceiver(receiver, 'page')),

  /** Passes the scans to a dialog until it closes: `await barcode.scanDuring(modals.show(…), { scan })`. */
  scanDuring: <T>(dialog: Promise<T>, receiver: ScanReceiver): Promise<T> =>
    dialog.finally(addReceiver(receiver, 'dialog')),

  /** Does what the scan button does. */
  setStatus,

  /** Reads one code for a field. Returns undefined if the user cancels. */
  manualScan: (): Promise<string | undefined> =>
    getSetting('WarehouseBarcodingCamera').value.toLowerCase() === 'yes'
      ? readFromCamera({ isSingle: true })
      : readFromScanner(),

  /** Whether pages show a large scan button of their own, instead of the one in the header. */
  useLargeButton,

  beep,
};
