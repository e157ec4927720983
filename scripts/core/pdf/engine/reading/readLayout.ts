import { type Layout, type Rect, rightOf } from '../shapes';
import { shouldYield, yieldIfNeeded } from '../yieldIfNeeded';
import { backgroundOf, bordersOf, contentBoxOf, intersectionOf, toRect } from './boxes';
import { LayoutCollector } from './layoutCollector';
import { listMarkerOf } from './listMarkers';
import { backgroundPictureOf, type PictureEncoder, pictureOfElement } from './pictures';
import { measureText, measureTextLines, type TextStyle, textStyleOf, truncateTextRun } from './texts';

/** What an element gets from the elements around it, although its own computed style doesn't contain it. */
interface InheritedStyle {
  opacity: number;
  decoration: string;
  clip?: Rect;
  /** The position at which a line that is too long ends in "…". */
  ellipsisAt?: number;
}

interface ReadingState {
  collector: LayoutCollector;
  encodePicture: PictureEncoder;
  keptTogether: Set<Element>;
  range: Range;
  /** The bullet or number that is drawn in front of the first line of the current list item. */
  listMarker?: string;
}

function addTextToLayout(
  node: Text,
  style: TextStyle,
  { clip, ellipsisAt }: InheritedStyle,
  state: ReadingState,
): void {
  const { collector } = state;
  const page = node.ownerDocument;
  for (const run of measureTextLines(node, style, state.range)) {
    if (state.listMarker) {
      const format = { ...run.format, bold: false, italic: false, underline: false, strike: false };
      const width = measureText(state.listMarker, format, page);
      const x = run.x - width - format.size * 0.4;
      collector.add({ ...run, format, text: state.listMarker, width, x }, clip);
      state.listMarker = undefined;
    }
    collector.add(ellipsisAt ? truncateTextRun(run, ellipsisAt, page) : run, clip);
  }
}

/** Scrollable content isn't clipped, because the PDF should show all of it. */
function clipContent(style: CSSStyleDeclaration, rect: Rect, inherited: InheritedStyle): InheritedStyle {
  const hidesOverflow = /^(hidden|clip)( hidden| clip)?$/.test(style.overflow);
  if (!hidesOverflow) return inherited;
  const ellipsisAt = style.textOverflow === 'ellipsis' ? rightOf(contentBoxOf(style, rect)) : undefined;
  return { ...inherited, clip: intersectionOf(rect, inherited.clip), ellipsisAt };
}

/** An inline element has several `boxes`, one for each line of text that it covers. */
async function addBoxesToLayout(
  style: CSSStyleDeclaration,
  boxes: Rect[],
  { opacity, clip }: InheritedStyle,
  { collector, encodePicture }: ReadingState,
): Promise<void> {
  const { display, backgroundImage } = style;
  for (const box of boxes) {
    const background = backgroundOf(style, backgroundImage, box, opacity);
    const backgroundPicture = backgroundPictureOf(style, backgroundImage);
    collector.add(background, clip);
    if (backgroundPicture) collector.add(await encodePicture({ ...backgroundPicture, box, opacity }), clip);
    for (const line of bordersOf(style, display, box, opacity)) {
      collector.add(line, clip, display.startsWith('table'));
    }
  }
}

/** Adds the background and the borders before the content, because the browser draws them in this order, too. */
async function readElement(element: Element, inherited: InheritedStyle, state: ReadingState): Promise<void> {
  const style = getComputedStyle(element);
  const { display, textDecorationLine } = style;
  const opacity = inherited.opacity * Number(style.opacity);
  if (display === 'none' || !opacity) return;
  // Check this first, because most elements don't need a pause, and each `await` takes time.
  if (shouldYield()) await yieldIfNeeded();

  const { collector, encodePicture } = state;
  const isVisible = style.visibility === 'visible';
  const isInline = display === 'inline';
  const rect = toRect(element.getBoundingClientRect());
  const picture = pictureOfElement(element, style);
  if (!isInline && display !== 'table-cell' && rect.height)
    collector.addBlock(element, style, display, rect, state.keptTogether.has(element));

  if (isVisible) {
    const boxes = isInline ? Array.from(element.getClientRects(), toRect) : [rect];
    await addBoxesToLayout(style, boxes, { ...inherited, opacity }, state);
    if (picture) {
      const box = contentBoxOf(style, rect);
      collector.add(await encodePicture({ ...picture, box, opacity }), inherited.clip);
    }
  }
  if (picture) return;

  const decoration = textDecorationLine === 'none' ? inherited.decoration : inherited.decoration + textDecorationLine;
  const unclippedStyle = { ...inherited, opacity, decoration };
  const hasOwnBox = !isInline && display !== 'contents';
  const contentStyle = hasOwnBox ? clipContent(style, rect, unclippedStyle) : unclippedStyle;
  if (display === 'list-item') state.listMarker = listMarkerOf(element, style.listStyleType);
  let textStyle: TextStyle | undefined;
  for (let node = element.firstChild; node; node = node.nextSibling) {
    const isText = node.nodeType === Node.TEXT_NODE && /\S/.test((node as Text).data);
    if (node.nodeType === Node.ELEMENT_NODE) await readElement(node as Element, contentStyle, state);
    else if (isVisible && isText) {
      textStyle ??= textStyleOf(style, opacity, decoration);
      addTextToLayout(node as Text, textStyle, contentStyle, state);
    }
  }
  if (display === 'list-item') state.listMarker = undefined;
}

export async function readLayout(
  documentCopy: HTMLElement,
  keepTogether: string,
  encodePicture: PictureEncoder,
): Promise<Layout> {
  const collector = new LayoutCollector();
  const keptTogether = new Set(documentCopy.querySelectorAll(keepTogether));
  const range = documentCopy.ownerDocument.createRange();
  await readElement(documentCopy, { opacity: 1, decoration: '' }, { collector, encodePicture, keptTogether, range });
  return collector.finish(documentCopy.getBoundingClientRect().bottom);
}
