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

/** The header's button, and its copy in a dialog, as the top receiver has it. */
function buttonLook(): typeof shell.barcode {
  if (!topReceiver.value || useLargeButton()) return 'hidden';
  return topReceiver.value.state.isFaded ? 'faded' : 'on';
}

/** The reader for pictures is large, and is fetched when it is first wanted. */
async function askCamera(filming: CameraScanOptions): Promise<string | undefined> {
  const { scanWithCamera } = await import('./cameraScan');
  return scanWithCamera(filming);
}

/** Waits for one code from the keyboard scanner, and shows that it does. */
function askReader(): Promise<string | undefined> {
  let end: ((code: string) => void) | undefined;
  const answer = modals.show<string>((close) => {
    end = close;
    return {
      title: 'Scan Barcode',
      content: html`<p class="scanHint">${icon('barcode')}${translate('Scan the barcode with your scanner now.')}</p>`,
      buttons: [{ text: 'Cancel', run: () => close() }],
    };
  });
  return answer.finally(addReceiver({ scan: (code) => end?.(code), force: true }, 'dialog'));
}

let isFilming = false;

async function scanFor(place: ActiveReceiver): Promise<void> {
  if (isFilming) return;
  isFilming = true;
  const code = await askCamera({ isWanted: () => topReceiver.value === place }).finally(() => {
    isFilming = false;
  });
  if (code) deliverScan(code, place);
}

function setStatus(force?: boolean): void {
  const place = topReceiver.peek();
  if (!place) return;
  const { receiver, state } = place;
  const fade = () => {
    state.isFaded = true;
  };
  if (receiver.init?.(fade) === false) return;
  if (isCameraEnabled()) {
    resetKeyReader();
    state.isFaded = false;
    void attempt('Barcode', () => scanFor(place));
    return;
  }
  const isOn = force === true || !current.barcodeReaderEnabled;
  // Screens switch on again after every code, when the next may be half read.
  if (!isOn) resetKeyReader();
  current.barcodeReaderEnabled = isOn;
  Object.assign(state, { isListening: isOn, isFaded: !isOn });
}

effect(() => {
  shell.barcode = buttonLook();
});

/** Barcodes from a keyboard scanner and from the camera. Each goes to one receiver: the last that asked and is still there. */
export const barcode = {
  /** A page takes the scans for as long as its visit lasts. */
  enable: (visit: { onEnd(end: () => void): unknown }, receiver: ScanReceiver): void =>
    void visit.onEnd(addReceiver(receiver, 'page')),

  /** A dialog takes the scans until it is answered: `await barcode.during(modals.show(…), { scan })`. */
  scanDuring: <T>(dialog: Promise<T>, receiver: ScanReceiver): Promise<T> =>
    dialog.finally(addReceiver(receiver, 'dialog')),

  /** What a scan button does: opens the camera for one code, or switches the keyboard scanner; with `true`, on. */
  setStatus,

  /** Reads one code for a field; nothing when the user gives up. */
  manualScan: (): Promise<string | undefined> =>
    getSetting('WarehouseBarcodingCamera').value.toLowerCase() === 'yes' ? askCamera({ isSingle: true }) : askReader(),

  /** Whether screens show a large scan button of their own, in place of the header's. */
  useLargeButton,

  beep,
};
