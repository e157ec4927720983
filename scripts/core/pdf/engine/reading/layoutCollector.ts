import { bottomOf, type Layout, type Rect, rightOf, type Shape, type Span } from '../shapes';
import { intersectionOf } from './boxes';

const spanOf = (rect: Rect): Span => ({ top: rect.y, bottom: bottomOf(rect) });
const asksForPage = (value: string): boolean => /^(page|always|left|right)$/.test(value);

/** Collects what the walk over a print copy finds. */
export class LayoutCollector {
  private readonly layout: Layout = {
    width: 0,
    height: 0,
    shapes: [],
    unbreakableSpans: [],
    blocks: [],
    tableHeads: [],
    forcedBreaks: [],
  };
  /** Painted last: the ground of a cell would cover half the border that it shares with the one before. */
  private readonly tableRules: Shape[] = [];
  /** Headings that wait for the first line below them, with which they stay. */
  private headings: Span[] = [];

  add(mark: Shape | undefined, clip: Rect | undefined, isOfTable = false): void {
    if (!mark) return;
    const seen = clip || mark.clip ? intersectionOf(mark.clip ?? mark, clip) : mark;
    // Texts for screen readers are clipped to a single pixel.
    const least = mark.kind === 'text' && clip ? 1 : 0;
    if (seen.width <= least || seen.height <= least || rightOf(seen) <= 0) return;
    mark.clip = seen.width < mark.width - 0.5 || seen.height < mark.height - 0.5 ? seen : undefined;
    (isOfTable ? this.tableRules : this.layout.shapes).push(mark);
    if (mark.kind === 'text') this.addAtom(seen, seen.height / 8);
    if (mark.kind === 'picture') this.addAtom(seen, 0);
  }

  /** Lines that are set tightly overlap where they have no ink. */
  private addAtom(rect: Rect, blank: number): void {
    const { layout } = this;
    const atom = { top: rect.y + blank, bottom: bottomOf(rect) - blank };
    const last = layout.unbreakableSpans.at(-1);
    if (last?.top !== atom.top || last.bottom !== atom.bottom) layout.unbreakableSpans.push(atom);
    layout.width = Math.max(layout.width, rightOf(rect));
    layout.height = Math.max(layout.height, bottomOf(rect));
    if (!this.headings.length) return;
    const above = this.headings.filter(({ bottom }) => bottom <= atom.top);
    layout.blocks.push(...above.map(({ top }) => ({ top, bottom: atom.bottom })));
    this.headings = this.headings.filter((heading) => !above.includes(heading));
  }

  /** What a block means for the ends of pages. */
  addBlock(element: Element, style: CSSStyleDeclaration, display: string, rect: Rect, isKept: boolean): void {
    const { unbreakableSpans, blocks, tableHeads, forcedBreaks } = this.layout;
    const { breakBefore, breakAfter, breakInside } = style;
    const isHead = display === 'table-header-group';
    if (isKept || display === 'table-row' || element.localName === 'li' || breakInside.startsWith('avoid')) {
      blocks.push(spanOf(rect));
    }
    if (isHead || breakAfter.startsWith('avoid') || /^h[1-6]$/.test(element.localName))
      this.headings.push(spanOf(rect));
    if (isHead) tableHeads.push({ ...spanOf(rect), until: element.parentElement!.getBoundingClientRect().bottom });
    if (asksForPage(breakBefore) && unbreakableSpans.length) forcedBreaks.push(rect.y);
    if (breakBefore.startsWith('avoid'))
      blocks.push({ ...spanOf(rect), ...unbreakableSpans.at(-1), bottom: bottomOf(rect) });
    if (asksForPage(breakAfter)) forcedBreaks.push(bottomOf(rect));
  }

  finish(height: number): Layout {
    const { layout } = this;
    return { ...layout, height: Math.max(layout.height, height), shapes: layout.shapes.concat(this.tableRules) };
  }
}
