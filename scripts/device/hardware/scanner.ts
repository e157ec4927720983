import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill';
import readerFile from 'zxing-wasm/reader/zxing_reader.wasm?url';

export type CameraFacing = 'environment' | 'user';

export type CameraProblem = 'refused' | 'missing' | 'busy';

const problemsByErrorName: Record<string, CameraProblem> = {
  NotAllowedError: 'refused',
  SecurityError: 'refused',
  NotFoundError: 'missing',
  OverconstrainedError: 'missing',
  NotReadableError: 'busy',
  AbortError: 'busy',
};

// Otherwise, the barcode reader would load this file from the internet.
prepareZXingModule({ overrides: { locateFile: () => readerFile } });

const detector = new BarcodeDetector();

/**
 * In degrees. The detector only finds barcodes that are horizontal or vertical. So every second picture is rotated
 * before it is read, to find labels that are held at an angle.
 */
const ROTATIONS = [0, 30, 0, 60];
let readCount = 0;
let canvas: HTMLCanvasElement | undefined;

function drawRotated(video: HTMLVideoElement, degrees: number): HTMLCanvasElement {
  const { videoWidth: width, videoHeight: height } = video;
  canvas ??= document.createElement('canvas');
  canvas.width = canvas.height = Math.max(width, height);
  const context = canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.translate(canvas.width / 2, canvas.height / 2);
  context.rotate((degrees * Math.PI) / 180);
  context.drawImage(video, -width / 2, -height / 2);
  return canvas;
}

export const scanner = {
  async open(facingMode: CameraFacing): Promise<MediaStream> {
    // On an address without https, browsers have no `mediaDevices`.
    if (!navigator.mediaDevices) throw new DOMException('No camera', 'NotFoundError');
    return navigator.mediaDevices.getUserMedia({
      video: { facingMode, width: { ideal: 1280 }, height: { ideal: 720 } },
    });
  },

  close(stream: MediaStream): void {
    for (const track of stream.getTracks()) track.stop();
  },

  problemOf: (error: unknown): CameraProblem | undefined =>
    problemsByErrorName[(error as Error | undefined)?.name ?? ''],

  /** The barcode in the middle of the picture comes first. Returns undefined if the camera has no picture yet. */
  async read(video: HTMLVideoElement): Promise<string[] | undefined> {
    if (video.readyState < video.HAVE_CURRENT_DATA) return undefined;
    const picture = drawRotated(video, ROTATIONS[readCount++ % ROTATIONS.length] ?? 0);
    const centre = picture.width / 2;
    const distanceToCentre = ({ x, y, width, height }: DOMRectReadOnly) =>
      Math.hypot(x + width / 2 - centre, y + height / 2 - centre);
    // A barcode of the type UPC-A has 12 digits, but the detector may return another zero before them.
    return (await detector.detect(picture))
      .sort((a, b) => distanceToCentre(a.boundingBox) - distanceToCentre(b.boundingBox))
      .map(({ rawValue, format }) => (format === 'upc_a' ? rawValue.slice(-12) : rawValue))
      .filter(Boolean);
  },
};
