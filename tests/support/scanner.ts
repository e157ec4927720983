import type { Page } from '@playwright/test';
import bwip from 'bwip-js/node';

interface Film {
  /** The picture before the lens, and by how many degrees it is turned. */
  label?: HTMLImageElement;
  degrees: number;
  streams: MediaStream[];
}

type Filmed = typeof window & { film: Film };

/**
 * Types codes as a keyboard scanner does, each ended by Enter, or twice where it ends with "\n" already: no key waits until
 * the app is through with the last.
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
    // The browser may be slow to take them in; the scanner's pace is its own.
    const start = Date.now() / 1000;
    const sent = events.map((event, place) => ({ ...event, timestamp: start + place / 1000 }));
    await Promise.all(sent.map((event) => keyboard.send('Input.dispatchKeyEvent', event)));
  }
  await keyboard.detach();
}

/** Types as a person does, who also ends with Enter. */
export const typeByHand = (page: Page, text: string): Promise<void> => page.keyboard.type(`${text}\n`, { delay: 90 });

function startFilm(): void {
  const film: Film = { degrees: 0, streams: [] };
  (window as Filmed).film = film;
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 });
  const pen = canvas.getContext('2d')!;
  setInterval(() => {
    pen.resetTransform();
    pen.fillStyle = 'white';
    pen.fillRect(0, 0, 640, 480);
    pen.translate(320, 240);
    pen.rotate((film.degrees * Math.PI) / 180);
    if (film.label) pen.drawImage(film.label, -film.label.width / 2, -film.label.height / 2);
  }, 100);
  navigator.mediaDevices.getUserMedia = async () => {
    film.streams.push(canvas.captureStream());
    return film.streams.at(-1)!;
  };
}

/** Gives the open page a camera that films whatever label it is shown. The app uses it with the setting `WarehouseBarcodingCamera`. */
export async function mockCamera(page: Page) {
  await page.evaluate(startFilm);
  return {
    /** Holds a label before the lens, until the next one. */
    async showLabel(text: string, { kind = 'code128', degrees = 0 } = {}): Promise<void> {
      const picture = (await bwip.toBuffer({ bcid: kind, text, scale: 3 })).toString('base64');
      await page.evaluate(
        async (shown) => {
          const label = Object.assign(new Image(), { src: `data:image/png;base64,${shown.picture}` });
          await label.decode();
          Object.assign((window as Filmed).film, { label, degrees: shown.degrees });
        },
        { picture, degrees },
      );
    },

    denyAccess: () =>
      page.evaluate(() => {
        navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('Denied', 'NotAllowedError'));
      }),

    isOn: () => page.evaluate(() => (window as Filmed).film.streams.some(({ active }) => active)),
  };
}
