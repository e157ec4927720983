import { bottomOf, type PageFlow, type Shape, type Span } from './shapes';

interface PageCut extends Span {
  /** The heads of tables that continue from the page before. They are repeated at the top. */
  tableHeads: Span[];
}

/** Neighbours may overlap by one pixel, because positions are rounded and table cells share their borders. */
const TOLERANCE = 1;

export const heightOf = ({ top, bottom }: Span): number => bottom - top;

/** Returns the lowest position above `limit` at which a cut goes through none of the spans. */
function findGap(limit: number, spans: readonly Span[]): number {
  let position = limit;
  for (const { top, bottom } of spans.toSorted((a, b) => b.top - a.top)) {
    const minOverlap = position === limit ? 0 : TOLERANCE;
    if (top < position && bottom > position + minOverlap) position = top;
  }
  return position;
}

/** The next page may have less space than this one, because it repeats the head of a table. */
function findPageEnd(layout: PageFlow, top: number, pageHeight: number, nextPageHeight: number): number {
  const { unbreakableSpans, avoidBreakSpans, forcedBreaks, height } = layout;
  const limit = top + pageHeight;
  const forcedBreaksOnPage = forcedBreaks.filter(
    (position) => position > top + TOLERANCE && position <= limit && position < height - TOLERANCE,
  );
  if (forcedBreaksOnPage.length) return Math.min(...forcedBreaksOnPage);
  if (height <= limit) return height;

  const fitsOnNextPage = (span: Span) => heightOf(span) <= nextPageHeight;
  const canMove = (span: Span) => span.top > top + TOLERANCE && span.top < limit && fitsOnNextPage(span);
  const movableLines = unbreakableSpans.filter(canMove);
  const movableBlocks = avoidBreakSpans.filter(canMove);
  const cutsThroughLine = (position: number) =>
    unbreakableSpans.some(
      (span) => span.top < position - TOLERANCE && span.bottom > position + TOLERANCE && fitsOnNextPage(span),
    );
  // Prefer a gap between blocks such as table rows. If there is none, because blocks stand side by side, split a block
  // between two lines of text. Otherwise most of the page would stay empty.
  const gapBetweenBlocks = findGap(limit, [...movableLines, ...movableBlocks]);
  const gapBetweenLines = findGap(limit, movableLines);
  return [gapBetweenBlocks, gapBetweenLines].find((position) => !cutsThroughLine(position)) ?? limit;
}

const totalHeightOf = (spans: readonly Span[]): number => spans.reduce((sum, span) => sum + heightOf(span), 0);

/** If tables stand side by side, only the first head is repeated. */
function findRepeatedHeads({ tableHeads }: PageFlow, position: number, pageHeight: number): Span[] {
  const headsOfOpenTables = tableHeads.filter(
    ({ bottom, tableEnd }) => bottom <= position + TOLERANCE && tableEnd > position + 2 * TOLERANCE,
  );
  const stackedHeads = headsOfOpenTables.filter(
    (head, index) => index === 0 || head.top >= headsOfOpenTables[index - 1]!.bottom - TOLERANCE,
  );
  return totalHeightOf(stackedHeads) <= pageHeight / 3 ? stackedHeads.map(({ top, bottom }) => ({ top, bottom })) : [];
}

/** Even an empty document gets one page. */
export function cutPages(layout: PageFlow, pageHeight: number): PageCut[] {
  const heightWithoutHeads = (position: number) =>
    pageHeight - totalHeightOf(findRepeatedHeads(layout, position, pageHeight));
  const pages: PageCut[] = [];
  let top = 0;
  do {
    const height = heightWithoutHeads(top);
    const bottom = findPageEnd(layout, top, height, heightWithoutHeads(top + height));
    pages.push({ top, bottom, tableHeads: findRepeatedHeads(layout, top, pageHeight) });
    top = bottom;
  } while (top < layout.height - TOLERANCE);
  return pages;
}

/**
 * A line of text only shows on the page that contains its middle. Other shapes, such as backgrounds, show on each page
 * that they touch.
 */
export const shapesIn = (shapes: readonly Shape[], { top, bottom }: Span): Shape[] =>
  shapes.filter((shape) => {
    if (shape.kind === 'text') {
      const middle = shape.y + shape.height / 2;
      return middle >= top && middle < bottom;
    }
    const isBorder = shape.kind === 'rule';
    // A thin border that lies between two pages shows on both of them.
    const minOverlap = isBorder ? 0 : TOLERANCE / 2;
    return bottomOf(shape) > top + minOverlap && shape.y < bottom - minOverlap;
  });
