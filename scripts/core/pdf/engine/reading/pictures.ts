import { readAsDataUrl, waitForPicture } from '../layout/embedPictures';
import type { Picture, Rect } from '../shapes';
import { intersectionOf } from './boxes';

interface PictureRequest {
  /** An element, or the address of a picture. */
  source: HTMLImageElement | HTMLCanvasElement | string;
  box: Rect;
  /** As `object-fit` and `object-position` have them. */
  fit: string;
  position: string;
  opacity: number;
}

/** The mark for a picture; none for one that is broken or lies outside. */
export type PictureEncoder = (request: PictureRequest) => Promise<Picture | undefined>;

/** Dots for each CSS pixel: sharp on paper, and a fraction of what a camera delivers. */
const density = 2;

function placed({ box, fit, position }: PictureRequest, ownWidth: number, ownHeight: number): Rect {
  const ratios = [box.width / ownWidth, box.height / ownHeight];
  const scales = {
    contain: Math.min(...ratios),
    cover: Math.max(...ratios),
    'scale-down': Math.min(1, ...ratios),
    none: 1,
    auto: 1,
  };
  const scale = scales[fit as keyof typeof scales];
  if (!scale) return box;
  const [width, height] = [ownWidth * scale, ownHeight * scale];
  const [across = '50%', down = '50%'] = position.split(' ');
  const offset = (text: string, free: number) => (Number.parseFloat(text) || 0) * (text.endsWith('%') ? free / 100 : 1);
  return { x: box.x + offset(across, box.width - width), y: box.y + offset(down, box.height - height), width, height };
}

async function load(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  const url = await readAsDataUrl(address);
  if (url) image.src = url;
  await waitForPicture(image);
  return image;
}

/** Drawn anew, every kind of picture becomes one of the two that a PDF can hold, and stands upright. */
function encode(source: CanvasImageSource, width: number, height: number, isPhoto: boolean): string {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const pen = canvas.getContext('2d', { willReadFrequently: true })!;
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(source, 0, 0, width, height);
  const url = canvas.toDataURL(isPhoto ? 'image/jpeg' : 'image/png', 0.8);
  // A phone has only so much memory for canvases, and is slow to take it back by itself.
  canvas.width = 0;
  return url;
}

/** What stands in many rows or on every page is encoded once. */
export function createPictureEncoder(): PictureEncoder {
  const loaded = new Map<string, HTMLImageElement>();
  const encoded = new Map<unknown, Map<string, string>>();

  return async (request) => {
    const { source: given, box, opacity } = request;
    if (typeof given === 'string' && !loaded.has(given)) loaded.set(given, await load(given));
    const source = typeof given === 'string' ? loaded.get(given)! : given;
    const [address, ownWidth, ownHeight] =
      'src' in source ? [source.src, source.naturalWidth, source.naturalHeight] : ['', source.width, source.height];
    if (!ownWidth || !ownHeight || box.width <= 0 || box.height <= 0) return undefined;

    const rect = placed(request, ownWidth, ownHeight);
    const isDrawing = address.startsWith('data:image/svg');
    const width = Math.ceil(isDrawing ? rect.width * density * 2 : Math.min(ownWidth, rect.width * density));
    const height = Math.ceil(isDrawing ? rect.height * density * 2 : Math.min(ownHeight, rect.height * density));
    const versions = encoded.get(address || source) ?? new Map<string, string>();
    const version = `${width} ${height}`;
    try {
      const url = versions.get(version) ?? encode(source, width, height, /^data:image\/jpe?g/.test(address));
      encoded.set(address || source, versions.set(version, url));
      return { kind: 'picture', ...rect, clip: intersectionOf(rect, box), url, opacity };
    } catch (error) {
      // Only a picture that is broken or barred is left out: a signature must not go missing for want of memory.
      if (error instanceof DOMException) return undefined;
      throw error;
    }
  };
}

const addressIn = (value: string): string | undefined =>
  /^url\("(.*?)(?<!\\)"\)/.exec(value)?.[1]?.replace(/\\(.)/g, '$1');

type Wanted = Omit<PictureRequest, 'box' | 'opacity'>;

export function backgroundPictureOf(style: CSSStyleDeclaration, image: string): Wanted | undefined {
  const source = image === 'none' ? undefined : addressIn(image);
  if (!source) return undefined;
  const fit = /^(auto|cover|100% 100%)$/.test(style.backgroundSize) ? style.backgroundSize : 'contain';
  return { source, fit, position: style.backgroundPosition };
}

/** The picture that an element is, if it is one. */
export function ownPictureOf(element: Element, style: CSSStyleDeclaration): Wanted | undefined {
  const { localName } = element;
  if (localName === 'img' || localName === 'canvas') {
    // A picture that was made lower to fit on a page is not squashed.
    const fit = style.objectFit === 'fill' && style.height === style.maxHeight ? 'contain' : style.objectFit;
    return { source: element as HTMLImageElement, fit, position: style.objectPosition };
  }
  if (localName !== 'svg') return undefined;
  const drawing = element.cloneNode(true) as SVGElement;
  for (const name of ['color', 'fill', 'stroke', 'width', 'height'] as const) drawing.style[name] = style[name];
  const source = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(drawing))}`;
  return { source, fit: 'fill', position: '' };
}
