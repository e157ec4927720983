import { getSetting } from '#session/codes';
import { base64ToBytes } from '#values/text/base64';

const QUALITY = 0.85;
const SIDES = [600, 1024, 1600];
const USUAL_SIDE = 1024;

interface Size {
  width: number;
  height: number;
}

/** The longest side, in pixels, that an option of `CameraImageQuality` stands for; without one, the chosen option. */
export function getResolution(option?: string): number {
  const { value, record } = getSetting('CameraImageQuality');
  const wanted = option || value;
  return (wanted && SIDES[record.cprogram.split(',').indexOf(wanted)]) || USUAL_SIDE;
}

/** Never larger than it was. */
export function fitSize({ width, height }: Size, longestSide: number): Size {
  const longest = Math.max(width, height);
  const shrunk = (side: number) => Math.max(1, Math.floor((side * Math.min(longest, longestSide)) / longest));
  return { width: shrunk(width), height: shrunk(height) };
}

export const toJpeg = (canvas: HTMLCanvasElement): string => canvas.toDataURL('image/jpeg', QUALITY);

/** The picture upright and no larger than asked, as a JPEG data URL. Rejects when it is no picture. */
export async function shrinkToJpeg(picture: Blob, longestSide: number): Promise<string> {
  const bitmap = await createImageBitmap(picture, { imageOrientation: 'from-image' });
  const canvas = Object.assign(document.createElement('canvas'), fitSize(bitmap, longestSide));
  const context = canvas.getContext('2d')!;
  // JPEG knows no transparency, and would make it black.
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = 'medium';
  context.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  return toJpeg(canvas);
}

/** Takes a data URL or bare base64. A PNG is a drawing or a signature, and stays as it is. */
export async function resizeImage(longestSide: number, data: string): Promise<string> {
  if (data.startsWith('data:image/png')) return data;
  return shrinkToJpeg(new Blob([base64ToBytes(data.slice(data.indexOf(',') + 1))]), longestSide);
}

/** Small enough for a report. One that can't be shrunk stays as it is: a broken photo must not cost the whole document. */
export const shrinkForPdf = (data: string): Promise<string> => resizeImage(600, data).catch(() => data);
