import { effect, signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { type CameraFacing, type CameraProblem, scanner } from '#device/hardware/scanner';
import { pause } from '#device/timing';
import { translate } from '#session/language/translation';
import { createRepeatFilter } from './repeatFilter';

/** In milliseconds. The pause between two pictures, so that the app still reacts to taps. */
const PICTURE_PAUSE = 80;
/**
 * In milliseconds. The phone may take the camera away, such as for a call. After this pause, the camera is opened
 * again. The phone may take it away at once again, and without a pause, this would never stop.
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
 * Shows the camera's picture until there is a new barcode in it, and returns the code. Returns undefined as soon as
 * `isOpen` returns false. Opens the camera again when the user switches to the other one, or when the phone has taken
 * it away.
 */
async function readFromCamera(video: HTMLVideoElement, isOpen: () => boolean): Promise<string | undefined> {
  while (isOpen()) {
    const currentFacing = facing.peek();
    const stream = await scanner.open(currentFacing);
    try {
      video.srcObject = stream;
      while (isOpen() && currentFacing === facing.peek() && stream.active) {
        const codes = await scanner.read(video);
        const newCode = codes && isOpen() && repeatFilter.selectNewCode(codes, performance.now());
        if (newCode) return newCode;
        await pause(PICTURE_PAUSE);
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
 * Opens the camera and returns one code. Returns undefined if the user cancels or if the camera can't be used, after
 * telling them why.
 */
export async function scanWithCamera({
  shouldStayOpen = () => true,
  isSingle,
}: CameraScanOptions): Promise<string | undefined> {
  if (!shouldStayOpen()) return undefined;
  const video = Object.assign(document.createElement('video'), { autoplay: true, muted: true, playsInline: true });
  const lastCode = repeatFilter.startSeries(performance.now(), isSingle);
  let closeDialog: ((code?: string) => void) | undefined;
  const answer = modals.show<string>((close) => {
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
  // The camera reads until the dialog closes. The dialog closes when the camera has read a code.
  let isOpen = true;
  const stopWatching = effect(() => {
    if (!shouldStayOpen()) queueMicrotask(() => closeDialog?.());
  });
  readFromCamera(video, () => isOpen)
    .catch((error) => void (isOpen && showCameraError(error)))
    .then((code) => closeDialog?.(code));
  const code = await answer;
  isOpen = false;
  stopWatching();
  return code;
}
