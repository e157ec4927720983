import { type Layout, type Rect, rightOf } from '../shapes';
import { shouldYield, yieldIfNeeded } from '../yieldIfNeeded';
import { backgroundOf, bordersOf, contentBoxOf, intersectionOf, toRect } from './boxes';
import { LayoutCollector } from './layoutCollector';
import { listMarkerOf } from './listMarkers';
import { backgroundPictureOf, ownPictureOf, type PictureEncoder } from './pictures';
import { measureText, runsOf, type TextStyle, textStyleOf, truncateRun } from './texts';

/** What reaches an element from those around it, although its computed style doesn't say so. */
interface Around {
  opacity: number;
  decoration: string;
  clip?: Rect;
  /** Where a line that is too long ends in an ellipsis. */
  ellipsisAt?: number;
}

interface Walk {
  notes: LayoutCollector;
  pictures: PictureEncoder;
  kept: Set<Element>;
  range: Range;
  /** Of the list item whose first line has yet to come. */
  marker?: string;
}

function readText(node: Text, style: TextStyle, { clip, ellipsisAt }: Around, walk: Walk): void {
  const page = node.ownerDocument;
  for (const run of runsOf(node, style, walk.range)) {
    if (walk.marker) {
      const lettering = { ...run.format, bold: false, italic: false, underline: false, strike: false };
      const width = measureText(walk.marker, lettering, page);
      walk.notes.add(
        { ...run, format: lettering, text: walk.marker, width, x: run.x - width - lettering.size * 0.4 },
        clip,
      );
      walk.marker = undefined;
    }
    walk.notes.add(ellipsisAt ? truncateRun(run, ellipsisAt, page) : run, clip);
  }
}

/** What could be scrolled to on a screen is not cut off on paper. */
function inside(style: CSSStyleDeclaration, rect: Rect, around: Around): Around {
  if (!/^(hidden|clip)( hidden| clip)?$/.test(style.overflow)) return around;
  const ellipsisAt = style.textOverflow === 'ellipsis' ? rightOf(contentBoxOf(style, rect)) : undefined;
  return { ...around, clip: intersectionOf(rect, around.clip), ellipsisAt };
}

async function readElement(element: Element, outer: Around, walk: Walk): Promise<void> {
  const style = getComputedStyle(element);
  const { display, textDecorationLine } = style;
  const opacity = outer.opacity * Number(style.opacity);
  if (display === 'none' || !opacity) return;
  if (shouldYield()) await yieldIfNeeded();

  const { notes, pictures } = walk;
  const isVisible = style.visibility === 'visible';
  const isInline = display === 'inline';
  const rect = toRect(element.getBoundingClientRect());
  const own = ownPictureOf(element, style);
  if (!isInline && display !== 'table-cell' && rect.height)
    notes.addBlock(element, style, display, rect, walk.kept.has(element));

  if (isVisible) {
    const image = style.backgroundImage;
    for (const box of isInline ? Array.from(element.getClientRects(), toRect) : [rect]) {
      const ground = backgroundOf(style, image, box, opacity);
      const backdrop = backgroundPictureOf(style, image);
      notes.add(ground, outer.clip);
      if (backdrop) notes.add(await pictures({ ...backdrop, box, opacity }), outer.clip);
      for (const rule of bordersOf(style, display, box, opacity))
        notes.add(rule, outer.clip, display.startsWith('table'));
    }
    if (own) notes.add(await pictures({ ...own, box: contentBoxOf(style, rect), opacity }), outer.clip);
  }
  if (own) return;

  const decoration = textDecorationLine === 'none' ? outer.decoration : outer.decoration + textDecorationLine;
  const passed = { ...outer, opacity, decoration };
  const around = isInline || display === 'contents' ? passed : inside(style, rect, passed);
  if (display === 'list-item') walk.marker = listMarkerOf(element, style.listStyleType);
  let textStyle: TextStyle | undefined;
  for (let node = element.firstChild; node; node = node.nextSibling) {
    if (node.nodeType === Node.ELEMENT_NODE) await readElement(node as Element, around, walk);
    else if (isVisible && node.nodeType === Node.TEXT_NODE && /\S/.test((node as Text).data)) {
      textStyle ??= textStyleOf(style, opacity, decoration);
      readText(node as Text, textStyle, around, walk);
    }
  }
  if (display === 'list-item') walk.marker = undefined;
}

/** Reads what the browser has laid out at the top of a sheet into plain boxes, texts and pictures. */
export async function readLayout(root: HTMLElement, keepTogether: string, pictures: PictureEncoder): Promise<Layout> {
  const notes = new LayoutCollector();
  const kept = new Set(root.querySelectorAll(keepTogether));
  await readElement(
    root,
    { opacity: 1, decoration: '' },
    { notes, pictures, kept, range: root.ownerDocument.createRange() },
  );
  return notes.finish(root.getBoundingClientRect().bottom);
}
