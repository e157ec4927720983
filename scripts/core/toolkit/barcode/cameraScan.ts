import { effect, signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { type CameraFacing, type CameraProblem, scanner } from '#device/hardware/scanner';
import { pause } from '#device/timing';
import { translate } from '#session/language/translation';
import { createRepeatFilter } from './repeatFilter';

/** In milliseconds. The pause between two camera frames, so that the app still reacts to taps. */
const FRAME_PAUSE = 80;
/**
 * In milliseconds. If the phone takes the camera away, for example for a call, the app opens the camera again after
 * this pause. Without a pause, the app and the phone could take it from each other all the time.
 */
const REOPEN_PAUSE = 1000;

const adviceFor: Record<CameraProblem, string> = {
  refused: 'Tavu may not use the camera. Allow it in the settings of the device or browser, then try again.',
  missing: 'No camera was found. Use a barcode scanner, or type the code.',
  busy: 'The camera is in use. Close the other app that has it, then try again.',
};

/** Which camera is used: "environment" is the one at the back of the device, "user" the one at its front. */
const facing = signal<CameraFacing>('environment');
const repeatFilter = createRepeatFilter();

const switchCamera = (): void => {
  facing.value = facing.value === 'user' ? 'environment' : 'user';
};

/**
 * Shows the live picture of the camera until it contains a new barcode, and returns this barcode. Returns undefined as
 * soon as `isOpen` returns false. Opens the camera again if the user switches between the front and the back camera, or
 * if the phone has taken the camera away.
 */
async function readFromCamera(video: HTMLVideoElement, isOpen: () => boolean): Promise<string | undefined> {
  while (isOpen()) {
    const currentFacing = facing.peek();
    const stream = await scanner.open(currentFacing);
    try {
      video.srcObject = stream;
      const isSameCamera = () => currentFacing === facing.peek() && stream.active;
      while (isOpen() && isSameCamera()) {
        const codes = await scanner.read(video);
        const newCode = codes && isOpen() && repeatFilter.selectNewCode(codes, performance.now());
        if (newCode) return newCode;
        await pause(FRAME_PAUSE);
      }
      if (!stream.active) await pause(REOPEN_PAUSE);
    } finally {
      scanner.close(stream);
    }
  }
  return undefined;
}

function showCameraError(error: unknown): void {
  const problem = scanner.problemOf(error);
  const params = problem ? translate(adviceFor[problem]) : String(error);
  void message.alert('Scanning failed: %1', { title: 'Barcode Failed', params });
}

const viewfinder = (video: HTMLVideoElement, lastCode: string) => html`
  <div class="scanFinder">${video}</div>
  <p class="scanHint">${translate('Hold the barcode inside the frame.')}</p>
  ${lastCode ? html`<p class="scanHint" role="status"><b>${translate('Last scan: %1', lastCode)}</b></p>` : nothing}`;

export interface CameraScanOptions {
  /** The camera closes when this returns false. It may read signals. */
  shouldStayOpen?(): boolean;
  /** For a single code, such as for a field. The barcode that was scanned just before may then be scanned again. */
  isSingle?: boolean;
}

/**
 * Opens a dialog with the picture of the camera, and returns the first barcode that the user holds in front of it.
 * Returns undefined if the user cancels, or if the camera can't be used. In that case, a message tells them why.
 */
export async function scanWithCamera({
  shouldStayOpen = () => true,
  isSingle,
}: CameraScanOptions): Promise<string | undefined> {
  if (!shouldStayOpen()) return undefined;
  const video = Object.assign(document.createElement('video'), { autoplay: true, muted: true, playsInline: true });
  // Unless `isSingle` is set, the last barcode is ignored, because the camera may still point at it.
  const lastCode = repeatFilter.startSeries(performance.now(), isSingle);
  let closeDialog: ((code?: string) => void) | undefined;
  const scannedCode = modals.show<string>((close) => {
    closeDialog = close;
    return {
      title: 'Scan Barcode',
      content: viewfinder(video, lastCode),
      buttons: [
        { text: 'Switch Camera', run: switchCamera },
        { text: 'Cancel', run: () => close() },
      ],
    };
  });
  // The dialog closes when the camera has read a barcode. If the user closes the dialog, the camera stops reading.
  let isOpen = true;
  const stopWatching = effect(() => {
    if (!shouldStayOpen()) queueMicrotask(() => closeDialog?.());
  });
  readFromCamera(video, () => isOpen)
    .catch((error) => void (isOpen && showCameraError(error)))
    .then((code) => closeDialog?.(code));
  const code = await scannedCode;
  isOpen = false;
  stopWatching();
  return code;
}
