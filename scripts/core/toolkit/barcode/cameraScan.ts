import { effect, signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { type CameraFacing, type CameraProblem, scanner } from '#device/hardware/scanner';
import { pause } from '#device/timing';
import { translate } from '#session/language/translation';
import { createRepeatFilter } from './repeatFilter';

/** Milliseconds between two looks: the screen must stay free for the finger. */
const PAUSE = 80;
/** Before the camera opens again that the phone has taken away, as for a call: it may go at once, time after time. */
const AWAY = 1000;

const advice: Record<CameraProblem, string> = {
  refused: 'Tavu may not use the camera. Allow it in the settings of the device or browser, then try again.',
  missing: 'No camera was found. Use a barcode scanner, or type the code.',
  busy: 'The camera is in use. Close the other app that has it, then try again.',
};

const facing = signal<CameraFacing>('environment');
const series = createRepeatFilter();

const switchCamera = (): void => {
  facing.value = facing.value === 'user' ? 'environment' : 'user';
};

/** Shows the camera's picture until a code is in it, or it is no longer wanted. */
async function film(video: HTMLVideoElement, isOn: () => boolean): Promise<string | undefined> {
  while (isOn()) {
    const side = facing.peek();
    const stream = await scanner.open(side);
    try {
      video.srcObject = stream;
      while (isOn() && side === facing.peek() && stream.active) {
        const codes = await scanner.read(video);
        const code = codes && isOn() && series.selectNewCode(codes, performance.now());
        if (code) return code;
        await pause(PAUSE);
      }
      if (!stream.active) await pause(AWAY);
    } finally {
      scanner.close(stream);
    }
  }
  return undefined;
}

function tell(error: unknown): void {
  const problem = scanner.problemOf(error);
  const params = problem ? translate(advice[problem]) : String(error);
  void message.alert('Scanning failed: %1', { title: 'Barcode Failed', params });
}

const finder = (video: HTMLVideoElement, before: string) => html`
  <div class="scanFinder">${video}</div>
  <p class="scanHint">${translate('Hold the barcode inside the frame.')}</p>
  ${before ? html`<p class="scanHint" role="status"><b>${translate('Last scan: %1', before)}</b></p>` : nothing}`;

export interface CameraScanOptions {
  isWanted?(): boolean;
  /** No part of a series: the label that was read a moment ago counts too. */
  isSingle?: boolean;
}

/** One code from the camera; nothing when the user gave up, or was told why there is no picture. */
export async function scanWithCamera({
  isWanted = () => true,
  isSingle,
}: CameraScanOptions): Promise<string | undefined> {
  if (!isWanted()) return undefined;
  const video = Object.assign(document.createElement('video'), { autoplay: true, muted: true, playsInline: true });
  const before = series.startSeries(performance.now(), isSingle);
  let end: ((code?: string) => void) | undefined;
  const answer = modals.show<string>((close) => {
    end = close;
    return {
      title: 'Scan Barcode',
      content: finder(video, before),
      buttons: [
        { text: 'Switch Camera', run: switchCamera },
        { text: 'Cancel', run: () => close() },
      ],
    };
  });
  let isOpen = true;
  const stopWatching = effect(() => void (isWanted() || queueMicrotask(() => end?.())));
  film(video, () => isOpen)
    .catch((error) => void (isOpen && tell(error)))
    .then((code) => end?.(code));
  const code = await answer;
  isOpen = false;
  stopWatching();
  return code;
}
