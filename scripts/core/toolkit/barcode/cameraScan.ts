import { effect, signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { type CameraFacing, type CameraProblem, scanner } from '#device/hardware/scanner';
import { pause } from '#device/timing';
import { translate } from '#session/language/translation';
import { createRepeatFilter } from './repeatFilter';

/** In milliseconds. The app needs this pause between two pictures to react to taps. */
const FRAME_PAUSE = 80;
/**
 * In milliseconds. The phone may take the camera away, for example for a call. Without this pause, the app and the
 * phone could take it from each other all the time.
 */
const REOPEN_PAUSE = 1000;

const adviceFor: Record<CameraProblem, string> = {
  refused: 'Tavu may not use the camera. Allow it in the settings of the device or browser, then try again.',
  missing: 'No camera was found. Use a barcode scanner, or type the code.',
  busy: 'The camera is in use. Close the other app that has it, then try again.',
};

/** "environment" is the camera at the back of the device, "user" the one at its front. */
const facing = signal<CameraFacing>('environment');
const repeatFilter = createRepeatFilter();

const switchCamera = (): void => {
  facing.value = facing.value === 'user' ? 'environment' : 'user';
};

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

/** Returns undefined if the user cancels, or if the camera can't be used. */
export async function scanWithCamera({
  shouldStayOpen = () => true,
  isSingle,
}: CameraScanOptions): Promise<string | undefined> {
  if (!shouldStayOpen()) return undefined;
  const video = Object.assign(document.createElement('video'), { autoplay: true, muted: true, playsInline: true });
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
