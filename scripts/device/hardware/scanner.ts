import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill';
import readerFile from 'zxing-wasm/reader/zxing_reader.wasm?url';

export type CameraFacing = 'environment' | 'user';

/** Why there is no picture. */
export type CameraProblem = 'refused' | 'missing' | 'busy';

const problems: Record<string, CameraProblem> = {
  NotAllowedError: 'refused',
  SecurityError: 'refused',
  NotFoundError: 'missing',
  OverconstrainedError: 'missing',
  NotReadableError: 'busy',
  AbortError: 'busy',
};

// Left alone, the reader fetches itself from the internet.
prepareZXingModule({ overrides: { locateFile: () => readerFile } });

const detector = new BarcodeDetector();

/** Bars are read along rows and columns only: a label held askew is found in a turned picture. */
const ANGLES = [0, 30, 0, 60];
let looks = 0;
let canvas: HTMLCanvasElement | undefined;

function turned(video: HTMLVideoElement, degrees: number): HTMLCanvasElement {
  const { videoWidth: width, videoHeight: height } = video;
  canvas ??= document.createElement('canvas');
  canvas.width = canvas.height = Math.max(width, height);
  const pen = canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.translate(canvas.width / 2, canvas.height / 2);
  pen.rotate((degrees * Math.PI) / 180);
  pen.drawImage(video, -width / 2, -height / 2);
  return canvas;
}

/** The device's camera as a reader of barcodes. It needs no network. */
export const scanner = {
  async open(facingMode: CameraFacing): Promise<MediaStream> {
    // Browsers show no camera at all to a page that came without encryption.
    if (!navigator.mediaDevices) throw new DOMException('No camera', 'NotFoundError');
    return navigator.mediaDevices.getUserMedia({
      video: { facingMode, width: { ideal: 1280 }, height: { ideal: 720 } },
    });
  },

  close(stream: MediaStream): void {
    for (const track of stream.getTracks()) track.stop();
  },

  problemOf: (error: unknown): CameraProblem | undefined => problems[(error as Error | undefined)?.name ?? ''],

  /** The codes in the present picture, the one nearest to its middle first; nothing while there is no picture. */
  async read(video: HTMLVideoElement): Promise<string[] | undefined> {
    if (video.readyState < video.HAVE_CURRENT_DATA) return undefined;
    const picture = turned(video, ANGLES[looks++ % ANGLES.length] ?? 0);
    const middle = picture.width / 2;
    const distance = ({ x, y, width, height }: DOMRectReadOnly) =>
      Math.hypot(x + width / 2 - middle, y + height / 2 - middle);
    return (await detector.detect(picture))
      .sort((a, b) => distance(a.boundingBox) - distance(b.boundingBox))
      .map(({ rawValue, format }) => (format === 'upc_a' ? rawValue.slice(-12) : rawValue))
      .filter(Boolean);
  },
};
