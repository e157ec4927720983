import { bottomOf, type Layout, type Rect, rightOf, type Shape, type Span } from '../shapes';
import { intersectionOf } from './boxes';

const spanOf = (rect: Rect): Span => ({ top: rect.y, bottom: bottomOf(rect) });

const isForcedBreak = (value: string): boolean => /^(page|always|left|right)$/.test(value);

export class LayoutCollector {
  private readonly layout: Layout = {
    width: 0,
    height: 0,
    shapes: [],
    unbreakableSpans: [],
    avoidBreakSpans: [],
    tableHeads: [],
    forcedBreaks: [],
  };
  /** These are drawn last, because the background of a cell would cover a half of its neighbour's border. */
  private readonly tableBorders: Shape[] = [];
  /** The headings that have no line below them yet. A heading stays on one page with the next line. */
  private openHeadings: Span[] = [];

  add(shape: Shape | undefined, clip: Rect | undefined, isOfTable = false): void {
    if (!shape) return;
    const visibleRect = clip || shape.clip ? intersectionOf(shape.clip ?? shape, clip) : shape;
    // A text that is only for screen readers is clipped to a single pixel.
    const minSize = shape.kind === 'text' && clip ? 1 : 0;
    if (visibleRect.width <= minSize || visibleRect.height <= minSize || rightOf(visibleRect) <= 0) return;
    const isClipped = visibleRect.width < shape.width - 0.5 || visibleRect.height < shape.height - 0.5;
    shape.clip = isClipped ? visibleRect : undefined;
    (isOfTable ? this.tableBorders : this.layout.shapes).push(shape);
    // Lines of text may overlap a little, because there is some empty space above and below the letters.
    if (shape.kind === 'text') this.addUnbreakable(visibleRect, visibleRect.height / 8);
    if (shape.kind === 'picture') this.addUnbreakable(visibleRect, 0);
  }

  private addUnbreakable(rect: Rect, emptyEdge: number): void {
    const { layout } = this;
    const span = { top: rect.y + emptyEdge, bottom: bottomOf(rect) - emptyEdge };
    const lastSpan = layout.unbreakableSpans.at(-1);
    if (lastSpan?.top !== span.top || lastSpan.bottom !== span.bottom) layout.unbreakableSpans.push(span);
    layout.width = Math.max(layout.width, rightOf(rect));
    layout.height = Math.max(layout.height, bottomOf(rect));
    if (!this.openHeadings.length) return;
    const headingsAbove = this.openHeadings.filter(({ bottom }) => bottom <= span.top);
    layout.avoidBreakSpans.push(...headingsAbove.map(({ top }) => ({ top, bottom: span.bottom })));
    this.openHeadings = this.openHeadings.filter((heading) => !headingsAbove.includes(heading));
  }

  addBlock(element: Element, style: CSSStyleDeclaration, display: string, rect: Rect, mustStayTogether: boolean): void {
    const { unbreakableSpans, avoidBreakSpans, tableHeads, forcedBreaks } = this.layout;
    const { breakBefore, breakAfter, breakInside } = style;
    const isTableHead = display === 'table-header-group';
    const isRowOrListItem = display === 'table-row' || element.localName === 'li';
    if (mustStayTogether || isRowOrListItem || breakInside.startsWith('avoid')) avoidBreakSpans.push(spanOf(rect));
    if (isTableHead || breakAfter.startsWith('avoid') || /^h[1-6]$/.test(element.localName))
      this.openHeadings.push(spanOf(rect));
    if (isTableHead)
      tableHeads.push({ ...spanOf(rect), tableEnd: element.parentElement!.getBoundingClientRect().bottom });
    if (isForcedBreak(breakBefore) && unbreakableSpans.length) forcedBreaks.push(rect.y);
    // The element stays on one page with the line before it.
    if (breakBefore.startsWith('avoid'))
      avoidBreakSpans.push({ ...spanOf(rect), ...unbreakableSpans.at(-1), bottom: bottomOf(rect) });
    if (isForcedBreak(breakAfter)) forcedBreaks.push(bottomOf(rect));
  }

  finish(height: number): Layout {
    const { layout } = this;
    return { ...layout, height: Math.max(layout.height, height), shapes: layout.shapes.concat(this.tableBorders) };
  }
}
