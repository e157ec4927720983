import { bottomOf, type PageFlow, type Shape, type Span } from './shapes';

/** What one page shows of the document: everything between `top` and `bottom`, in CSS pixels. */
interface PageCut extends Span {
  /** The heads of the tables that continue from the page before. They are repeated at the top. */
  tableHeads: Span[];
}

/** Neighbours may overlap by one pixel, because positions are rounded and table cells share their borders. */
const TOLERANCE = 1;

export const heightOf = ({ top, bottom }: Span): number => bottom - top;

/** Returns the lowest position above `limit` at which a cut goes through none of the spans. */
function findGap(limit: number, spans: readonly Span[]): number {
  let position = limit;
  for (const { top, bottom } of spans.toSorted((a, b) => b.top - a.top)) {
    const overlap = position === limit ? 0 : TOLERANCE;
    if (top < position && bottom > position + overlap) position = top;
  }
  return position;
}

/**
 * Returns the position at which the page that begins at `top` ends. Lines, pictures and table rows move to the next
 * page as a whole, unless they don't fit there either. The next page may be lower, because it repeats the head of a
 * table.
 */
function findPageEnd(flow: PageFlow, top: number, pageHeight: number, nextPageHeight: number): number {
  const { unbreakableSpans, avoidBreakSpans, forcedBreaks, height } = flow;
  const limit = top + pageHeight;
  const forcedBreaksOnPage = forcedBreaks.filter(
    (position) => position > top + TOLERANCE && position <= limit && position < height - TOLERANCE,
  );
  if (forcedBreaksOnPage.length) return Math.min(...forcedBreaksOnPage);
  if (height <= limit) return height;

  const fitsOnNextPage = (span: Span) => heightOf(span) <= nextPageHeight;
  const canMove = (span: Span) => span.top > top + TOLERANCE && span.top < limit && fitsOnNextPage(span);
  const lines = unbreakableSpans.filter(canMove);
  const cutsThroughLine = (position: number) =>
    unbreakableSpans.some(
      (span) => span.top < position - TOLERANCE && span.bottom > position + TOLERANCE && fitsOnNextPage(span),
    );
  // Columns side by side may have no common gap. Then blocks such as table rows are cut, so that the page isn't left
  // empty.
  const candidates = [findGap(limit, [...lines, ...avoidBreakSpans.filter(canMove)]), findGap(limit, lines)];
  return candidates.find((position) => !cutsThroughLine(position)) ?? limit;
}

const totalHeightOf = (spans: readonly Span[]): number => spans.reduce((sum, span) => sum + heightOf(span), 0);

/**
 * Returns the table heads that are repeated on the page that begins at `position`. Of tables side by side, only the
 * first head is repeated. If the heads need more than a third of the page, none is.
 */
function findRepeatedHeads({ tableHeads }: PageFlow, position: number, pageHeight: number): Span[] {
  const headsOfOpenTables = tableHeads.filter(
    ({ bottom, tableEnd }) => bottom <= position + TOLERANCE && tableEnd > position + 2 * TOLERANCE,
  );
  const stackedHeads = headsOfOpenTables.filter(
    (head, index) => !index || head.top >= headsOfOpenTables[index - 1]!.bottom - TOLERANCE,
  );
  return totalHeightOf(stackedHeads) <= pageHeight / 3 ? stackedHeads.map(({ top, bottom }) => ({ top, bottom })) : [];
}

/** Cuts a document into pages of this height. An empty document has one page, too. */
export function cutPages(flow: PageFlow, pageHeight: number): PageCut[] {
  const heightWithoutHeads = (position: number) =>
    pageHeight - totalHeightOf(findRepeatedHeads(flow, position, pageHeight));
  const pages: PageCut[] = [];
  let top = 0;
  do {
    const height = heightWithoutHeads(top);
    const bottom = findPageEnd(flow, top, height, heightWithoutHeads(top + height));
    pages.push({ top, bottom, tableHeads: findRepeatedHeads(flow, top, pageHeight) });
    top = bottom;
  } while (top < flow.height - TOLERANCE);
  return pages;
}

/**
 * Returns the shapes that a page shows. A line of text is never cut: it belongs to the page that has its middle. Any
 * other shape, such as a background, shows on each page that it reaches.
 */
export const shapesIn = (shapes: readonly Shape[], { top, bottom }: Span): Shape[] =>
  shapes.filter((shape) => {
    if (shape.kind === 'text') {
      const middle = shape.y + shape.height / 2;
      return middle >= top && middle < bottom;
    }
    const overlap = shape.kind === 'rule' ? 0 : TOLERANCE / 2;
    return bottomOf(shape) > top + overlap && shape.y < bottom - overlap;
  });
