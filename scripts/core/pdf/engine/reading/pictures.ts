import { readAsDataUrl, waitForPicture } from '../layout/embedPictures';
import type { Picture, Rect } from '../shapes';
import { intersectionOf } from './boxes';

interface PictureRequest {
  /** A text is the address of a picture. */
  source: HTMLImageElement | HTMLCanvasElement | string;
  box: Rect;
  /** The values of the CSS properties `object-fit` and `object-position`. */
  fit: string;
  position: string;
  opacity: number;
}

/** Returns undefined if the picture is damaged or invisible. */
export type PictureEncoder = (request: PictureRequest) => Promise<Picture | undefined>;

/** The pixels of a picture for each CSS pixel. This is sharp on paper, and much smaller than a photo of a camera. */
const PIXEL_DENSITY = 2;

/** The picture can be larger than its box. */
function placePicture({ box, fit, position }: PictureRequest, pictureWidth: number, pictureHeight: number): Rect {
  const ratios = [box.width / pictureWidth, box.height / pictureHeight];
  const scales = {
    contain: Math.min(...ratios),
    cover: Math.max(...ratios),
    'scale-down': Math.min(1, ...ratios),
    none: 1,
    auto: 1,
  };
  const scale = scales[fit as keyof typeof scales];
  // With any other value, such as "fill", the picture is stretched to the size of the box.
  if (!scale) return box;
  const width = pictureWidth * scale;
  const height = pictureHeight * scale;
  const [left = '50%', top = '50%'] = position.split(' ');
  // A percentage is a part of the space that the picture leaves free. Anything else is a number of pixels.
  const toPixels = (text: string, freeSpace: number) =>
    (Number.parseFloat(text) || 0) * (text.endsWith('%') ? freeSpace / 100 : 1);
  return {
    x: box.x + toPixels(left, box.width - width),
    y: box.y + toPixels(top, box.height - height),
    width,
    height,
  };
}

async function loadPicture(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  const url = await readAsDataUrl(address);
  if (url) image.src = url;
  await waitForPicture(image);
  return image;
}

/** A PDF can only contain JPEG and PNG. `drawImage` also turns photos upright that were taken sideways. */
function convertPicture(source: CanvasImageSource, width: number, height: number, isPhoto: boolean): string {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(source, 0, 0, width, height);
  const url = canvas.toDataURL(isPhoto ? 'image/jpeg' : 'image/png', 0.8);
  // Free the memory of the canvas now, because phones have little of it and free it late.
  canvas.width = 0;
  return url;
}

/** Use one encoder for a whole PDF, so that a logo on every page is only converted once. */
export function createPictureEncoder(): PictureEncoder {
  const imagesByAddress = new Map<string, HTMLImageElement>();
  const urlsByPicture = new Map<unknown, Map<string, string>>();

  return async (request) => {
    const { source, box, opacity } = request;
    if (typeof source === 'string' && !imagesByAddress.has(source))
      imagesByAddress.set(source, await loadPicture(source));
    const image = typeof source === 'string' ? imagesByAddress.get(source)! : source;
    const [address, imageWidth, imageHeight] =
      'src' in image ? [image.src, image.naturalWidth, image.naturalHeight] : ['', image.width, image.height];
    if (!imageWidth || !imageHeight || box.width <= 0 || box.height <= 0) return undefined;

    const rect = placePicture(request, imageWidth, imageHeight);
    const isVector = address.startsWith('data:image/svg');
    /** A vector graphic gets twice as many pixels as a photo, because it can be enlarged without becoming blurred. */
    const pixelsFor = (side: number, imageSide: number) =>
      Math.ceil(isVector ? side * PIXEL_DENSITY * 2 : Math.min(imageSide, side * PIXEL_DENSITY));
    const width = pixelsFor(rect.width, imageWidth);
    const height = pixelsFor(rect.height, imageHeight);
    const urlsBySize = urlsByPicture.get(address || image) ?? new Map<string, string>();
    const size = `${width} ${height}`;
    try {
      const url = urlsBySize.get(size) ?? convertPicture(image, width, height, /^data:image\/jpe?g/.test(address));
      urlsByPicture.set(address || image, urlsBySize.set(size, url));
      return { kind: 'picture', ...rect, clip: intersectionOf(rect, box), url, opacity };
    } catch (error) {
      // Leave out a damaged or protected picture. Any other error, such as a full memory, stops the PDF, because
      // otherwise a signature could be missing in it.
      if (error instanceof DOMException) return undefined;
      throw error;
    }
  };
}

const parseCssUrl = (value: string): string | undefined =>
  /^url\("(.*?)(?<!\\)"\)/.exec(value)?.[1]?.replace(/\\(.)/g, '$1');

type PictureSource = Omit<PictureRequest, 'box' | 'opacity'>;

export function backgroundPictureOf(style: CSSStyleDeclaration, image: string): PictureSource | undefined {
  const source = image === 'none' ? undefined : parseCssUrl(image);
  if (!source) return undefined;
  const fit = /^(auto|cover|100% 100%)$/.test(style.backgroundSize) ? style.backgroundSize : 'contain';
  return { source, fit, position: style.backgroundPosition };
}

export function pictureOfElement(element: Element, style: CSSStyleDeclaration): PictureSource | undefined {
  const { localName } = element;
  if (localName === 'img' || localName === 'canvas') {
    // If the height was reduced so that the picture fits on a page, "contain" keeps the proportions of the picture.
    const hasReducedHeight = style.objectFit === 'fill' && style.height === style.maxHeight;
    const fit = hasReducedHeight ? 'contain' : style.objectFit;
    return { source: element as HTMLImageElement, fit, position: style.objectPosition };
  }
  if (localName !== 'svg') return undefined;
  // Copy the computed styles into the SVG, because the style sheets of the page don't apply to the separate picture.
  const drawing = element.cloneNode(true) as SVGElement;
  for (const name of ['color', 'fill', 'stroke', 'width', 'height'] as const) drawing.style[name] = style[name];
  const source = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(drawing))}`;
  return { source, fit: 'fill', position: '' };
}
