import type { Page } from '@playwright/test';
import bwip from 'bwip-js/node';

interface CameraScene {
  label?: HTMLImageElement;
  degrees: number;
  /** The videos that the app has requested. */
  streams: MediaStream[];
}

type WindowWithCamera = typeof window & { cameraScene: CameraScene };

/**
 * Types each code and Enter, without waiting for the app. A code that ends with "\n" gets Enter twice, as some scanners
 * send it.
 */
export async function scanCodes(page: Page, ...codes: string[]): Promise<void> {
  const keyboard = await page.context().newCDPSession(page);
  const enter = { key: 'Enter', code: 'Enter', text: '\r', windowsVirtualKeyCode: 13 };
  for (const code of codes) {
    const keys = [...`${code}\n`].map((key) => (key === '\n' ? enter : { key, text: key }));
    const events = keys.flatMap((key) => [
      { type: 'keyDown' as const, ...key },
      { type: 'keyUp' as const, ...key },
    ]);
    // The app recognises a scanner by the short time between the keys. So give each event its time: a millisecond after
    // the previous one, even if a busy browser receives it later.
    const startTime = Date.now() / 1000;
    const timedEvents = events.map((event, index) => ({ ...event, timestamp: startTime + index / 1000 }));
    await Promise.all(timedEvents.map((event) => keyboard.send('Input.dispatchKeyEvent', event)));
  }
  await keyboard.detach();
}

/** Types at the speed of a person, so that the app doesn't take the text for a scan. */
export const typeByHand = (page: Page, text: string): Promise<void> => page.keyboard.type(`${text}\n`, { delay: 90 });

/** Replaces the camera by a canvas that shows the label of `cameraScene`. Runs in the page. */
function startCamera(): void {
  const cameraScene: CameraScene = { degrees: 0, streams: [] };
  (window as WindowWithCamera).cameraScene = cameraScene;
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 });
  const context = canvas.getContext('2d')!;
  setInterval(() => {
    context.resetTransform();
    context.fillStyle = 'white';
    context.fillRect(0, 0, 640, 480);
    context.translate(320, 240);
    context.rotate((cameraScene.degrees * Math.PI) / 180);
    const { label } = cameraScene;
    if (label) context.drawImage(label, -label.width / 2, -label.height / 2);
  }, 100);
  navigator.mediaDevices.getUserMedia = async () => {
    cameraScene.streams.push(canvas.captureStream());
    return cameraScene.streams.at(-1)!;
  };
}

/** The app only uses a camera with the setting `WarehouseBarcodingCamera`. */
export async function mockCamera(page: Page) {
  await page.evaluate(startCamera);
  return {
    async showLabel(text: string, { kind = 'code128', degrees = 0 } = {}): Promise<void> {
      const picture = (await bwip.toBuffer({ bcid: kind, text, scale: 3 })).toString('base64');
      await page.evaluate(
        async (scene) => {
          const label = Object.assign(new Image(), { src: `data:image/png;base64,${scene.picture}` });
          await label.decode();
          Object.assign((window as WindowWithCamera).cameraScene, { label, degrees: scene.degrees });
        },
        { picture, degrees },
      );
    },

    denyAccess: () =>
      page.evaluate(() => {
        navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('Denied', 'NotAllowedError'));
      }),

    isOn: () => page.evaluate(() => (window as WindowWithCamera).cameraScene.streams.some(({ active }) => active)),
  };
}
