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

/** Whether pages show a large scan button of their own, instead of the one in the header. */
const useLargeButton = (): boolean => isBarcodingOn() && isSettingOn('LargeBarcodeButton');

/** Returns how the scan button in the header looks. This depends on the page or dialog that gets the scans now. */
function getButtonState(): typeof shell.scanButtonState {
  if (!topReceiver.value || useLargeButton()) return 'hidden';
  return topReceiver.value.state.isButtonFaded ? 'faded' : 'on';
}

/** Reads a barcode with the camera. The module for this is only loaded when it is needed, because it is large. */
async function readFromCamera(options: CameraScanOptions): Promise<string | undefined> {
  const { scanWithCamera } = await import('./cameraScan');
  return scanWithCamera(options);
}

/** Opens a dialog that waits for one barcode from a hardware scanner. Returns undefined if the user cancels. */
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
  // With `force`, the dialog gets the barcode even if the office hasn't enabled barcodes in its settings.
  const removeReceiver = addReceiver({ scan: (code) => closeDialog?.(code), force: true }, 'dialog');
  return answer.finally(removeReceiver);
}

let isCameraOpen = false;

/** Reads a barcode with the camera for a page or dialog. The camera closes if another one gets the scans in between. */
async function scanForReceiver(activeReceiver: ActiveReceiver): Promise<void> {
  if (isCameraOpen) return;
  isCameraOpen = true;
  const code = await readFromCamera({ shouldStayOpen: () => topReceiver.value === activeReceiver }).finally(() => {
    isCameraOpen = false;
  });
  if (code) deliverScan(code, activeReceiver);
}

/**
 * Starts or stops scanning after a tap on the scan button. If the office's settings say that the crew scans with the
 * camera, opens the camera for one barcode. Otherwise, starts listening to a hardware scanner, or stops if the app is
 * listening already. With `force`, always starts.
 */
function setStatus(force?: boolean): void {
  const activeReceiver = topReceiver.peek();
  if (!activeReceiver) return;
  const { receiver, state } = activeReceiver;
  const fadeButton = () => {
    state.isButtonFaded = true;
  };
  // With `init`, the page can refuse to scan, for example if the job has no items.
  const isRefusedByPage = receiver.init?.(fadeButton) === false;
  if (isRefusedByPage) return;
  if (isCameraEnabled()) {
    resetKeyReader();
    state.isButtonFaded = false;
    void attempt('Barcode', () => scanForReceiver(activeReceiver));
    return;
  }
  const isListening = force === true || !current.barcodeReaderEnabled;
  // Don't reset the reader when listening starts. Pages start it after every barcode, when the next one may have begun.
  if (!isListening) resetKeyReader();
  current.barcodeReaderEnabled = isListening;
  Object.assign(state, { isListening, isButtonFaded: !isListening });
}

effect(() => {
  shell.scanButtonState = getButtonState();
});

/**
 * Reads barcodes with a hardware scanner or with the camera. Each barcode is passed to one receiver: the topmost
 * dialog, or the page if no dialog is open.
 */
export const barcode = {
  /** Passes the scans to a page until the user leaves it. */
  enable: (visit: { onEnd(end: () => void): unknown }, receiver: ScanReceiver): void =>
    void visit.onEnd(addReceiver(receiver, 'page')),

  /** Passes the scans to a dialog until it closes: `await barcode.scanDuring(modals.show(…), { scan })`. */
  scanDuring: <T>(dialog: Promise<T>, receiver: ScanReceiver): Promise<T> =>
    dialog.finally(addReceiver(receiver, 'dialog')),

  setStatus, // starts or stops scanning, like the scan button in the header

  /** Reads one barcode for a field, with the camera or a scanner. Returns undefined if the user cancels. */
  manualScan: (): Promise<string | undefined> =>
    getSetting('WarehouseBarcodingCamera').value.toLowerCase() === 'yes'
      ? readFromCamera({ isSingle: true })
      : readFromScanner(),

  useLargeButton, // returns whether pages show a large scan button of their own

  beep,
};
