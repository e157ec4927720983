import { bottomOf, type PageFlow, type Shape, type Span } from './shapes';

interface Cut extends Span {
  /** The heads of the tables that go on from the page before. */
  tableHeads: Span[];
}

/** Neighbours overlap by rounding, and by the border that they share. */
const slack = 1;

export const heightOf = ({ top, bottom }: Span): number => bottom - top;

/** The lowest place down to `limit` that runs through none of the spans, which are sorted from the bottom up. */
function gapAbove(limit: number, spans: readonly Span[]): number {
  let place = limit;
  for (const { top, bottom } of spans) {
    if (top < place && bottom > place + (place === limit ? 0 : slack)) place = top;
  }
  return place;
}

function endOfPage(
  { unbreakableSpans, blocks, forcedBreaks, height }: PageFlow,
  top: number,
  room: number,
  nextRoom: number,
): number {
  const limit = top + room;
  const asked = forcedBreaks.filter((place) => place > top + slack && place <= limit && place < height - slack);
  if (asked.length) return Math.min(...asked);
  if (height <= limit) return height;

  const canMove = (span: Span) => span.top > top + slack && span.top < limit && heightOf(span) <= nextRoom;
  const lines = unbreakableSpans.filter(canMove);
  // Columns side by side may leave no gap at all: then the blocks give way, rather than most of the page stay empty.
  const gaps = [[...lines, ...blocks.filter(canMove)], lines].map((spans) =>
    gapAbove(
      limit,
      spans.sort((a, b) => b.top - a.top),
    ),
  );
  const runsThrough = (spans: readonly Span[], place: number) =>
    spans.some((span) => span.top < place - slack && span.bottom > place + slack && heightOf(span) <= nextRoom);
  return gaps.find((place) => !runsThrough(unbreakableSpans, place)) ?? limit;
}

/** Of tables side by side only one can have its head repeated; a head that fills the page has not. */
function headsAt({ tableHeads }: PageFlow, place: number, room: number): Span[] {
  const open = tableHeads.filter(({ bottom, until }) => bottom <= place + slack && until > place + 2 * slack);
  const stacked = open.filter((head, index) => !index || head.top >= open[index - 1]!.bottom - slack);
  return heightOfAll(stacked) <= room / 3 ? stacked.map(({ top, bottom }) => ({ top, bottom })) : [];
}

const heightOfAll = (spans: readonly Span[]): number => spans.reduce((sum, span) => sum + heightOf(span), 0);

/** Cuts a flow into pages that are `room` high. There is always one. */
export function cutPages(flow: PageFlow, room: number): Cut[] {
  const roomAt = (place: number) => room - heightOfAll(headsAt(flow, place, room));
  const pages: Cut[] = [];
  let top = 0;
  do {
    const bottom = endOfPage(flow, top, roomAt(top), roomAt(top + roomAt(top)));
    pages.push({ top, bottom, tableHeads: headsAt(flow, top, room) });
    top = bottom;
  } while (top < flow.height - slack);
  return pages;
}

/** A line of text is on one page, whole, wherever the cut runs; all else is on every page that it reaches. */
export const shapesIn = (marks: readonly Shape[], { top, bottom }: Span): Shape[] =>
  marks.filter((mark) => {
    if (mark.kind === 'text') return mark.y + mark.height / 2 >= top && mark.y + mark.height / 2 < bottom;
    const reach = mark.kind === 'rule' ? 0 : slack / 2;
    return bottomOf(mark) > top + reach && mark.y < bottom - reach;
  });
