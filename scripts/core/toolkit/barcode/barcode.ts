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

function getButtonState(): typeof shell.scanButtonState {
  if (!topReceiver.value || useLargeButton()) return 'hidden';
  return topReceiver.value.state.isButtonFaded ? 'faded' : 'on';
}

/** The module is only loaded when it is needed, because it is large. */
async function readFromCamera(options: CameraScanOptions): Promise<string | undefined> {
  const { scanWithCamera } = await import('./cameraScan');
  return scanWithCamera(options);
}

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
  const removeReceiver = addReceiver({ scan: (code) => closeDialog?.(code), force: true }, 'dialog');
  return answer.finally(removeReceiver);
}

let isCameraOpen = false;

async function scanForReceiver(activeReceiver: ActiveReceiver): Promise<void> {
  if (isCameraOpen) return;
  isCameraOpen = true;
  const code = await readFromCamera({ shouldStayOpen: () => topReceiver.value === activeReceiver }).finally(() => {
    isCameraOpen = false;
  });
  if (code) deliverScan(code, activeReceiver);
}

/**
 * Opens the camera, or switches a hardware scanner on or off. So the scan buttons call this without `force`. To ask for
 * the next barcode after a scan, pass `force`: then the scanner is only switched on, and never off.
 */
function setStatus(force?: boolean): void {
  const activeReceiver = topReceiver.peek();
  if (!activeReceiver) return;
  const { receiver, state } = activeReceiver;
  const fadeButton = () => {
    state.isButtonFaded = true;
  };
  const isRefusedByPage = receiver.init?.(fadeButton) === false;
  if (isRefusedByPage) return;
  if (isCameraEnabled()) {
    resetKeyReader();
    state.isButtonFaded = false;
    void attempt('Barcode', () => scanForReceiver(activeReceiver));
    return;
  }
  const isListening = force === true || !current.barcodeReaderEnabled;
  // Don't reset the reader when listening starts. A page may call this after a barcode, when the next one has begun.
  if (!isListening) resetKeyReader();
  current.barcodeReaderEnabled = isListening;
  Object.assign(state, { isListening, isButtonFaded: !isListening });
}

effect(() => {
  shell.scanButtonState = getButtonState();
});

export const barcode = {
  /** Passes the scans to a page until the user leaves it. */
  enable: (visit: { onEnd(end: () => void): unknown }, receiver: ScanReceiver): void =>
    void visit.onEnd(addReceiver(receiver, 'page')),

  /** Passes the scans to a dialog until it closes: `await barcode.scanDuring(modals.show(…), { scan })`. */
  scanDuring: <T>(dialog: Promise<T>, receiver: ScanReceiver): Promise<T> =>
    dialog.finally(addReceiver(receiver, 'dialog')),

  setStatus,

  /** Reads one barcode for a field. Returns undefined if the user cancels. */
  manualScan: (): Promise<string | undefined> =>
    getSetting('WarehouseBarcodingCamera').value.toLowerCase() === 'yes'
      ? readFromCamera({ isSingle: true })
      : readFromScanner(),

  useLargeButton,

  beep,
};
