import { getSetting } from '#session/codes';
import { base64ToBytes } from '#values/text/base64';

const JPEG_QUALITY = 0.85;

/** The longest sides of a photo, in pixels, for the first, second and third quality that the user can choose. */
const LONGEST_SIDES = [600, 1024, 1600];
const DEFAULT_LONGEST_SIDE = 1024;

interface Size {
  width: number;
  height: number;
}

/** Returns the longest side of new photos in pixels. The default for `quality` is the user's setting. */
export function getResolution(quality?: string): number {
  const { value, record } = getSetting('CameraImageQuality');
  const selectedQuality = quality || value;
  // The office defines the choices of the setting, such as "Low,Medium,High".
  const { cprogram: choiceList } = record;
  const choices = choiceList.split(',');
  return (selectedQuality && LONGEST_SIDES[choices.indexOf(selectedQuality)]) || DEFAULT_LONGEST_SIDE;
}

export function fitSize({ width, height }: Size, longestSide: number): Size {
  const currentLongestSide = Math.max(width, height);
  const shrink = (side: number) =>
    Math.max(1, Math.floor((side * Math.min(currentLongestSide, longestSide)) / currentLongestSide));
  return { width: shrink(width), height: shrink(height) };
}

export const toJpeg = (canvas: HTMLCanvasElement): string => canvas.toDataURL('image/jpeg', JPEG_QUALITY);

/** Also turns the picture upright. Returns a data URL. Throws if the file isn't a picture. */
export async function shrinkToJpeg(picture: Blob, longestSide: number): Promise<string> {
  const bitmap = await createImageBitmap(picture, { imageOrientation: 'from-image' });
  const canvas = Object.assign(document.createElement('canvas'), fitSize(bitmap, longestSide));
  const context = canvas.getContext('2d')!;
  // Without a white background, the transparent parts of a picture would become black.
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = 'medium';
  context.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  return toJpeg(canvas);
}

/** `data` is a data URL or base64. A PNG stays as it is, because it is a drawing or a signature. */
export async function resizeImage(longestSide: number, data: string): Promise<string> {
  if (data.startsWith('data:image/png')) return data;
  const base64 = data.slice(data.indexOf(',') + 1);
  return shrinkToJpeg(new Blob([base64ToBytes(base64)]), longestSide);
}

/** A damaged picture stays as it is, so that the report is created all the same. */
export const shrinkForPdf = (data: string): Promise<string> => resizeImage(600, data).catch(() => data);
