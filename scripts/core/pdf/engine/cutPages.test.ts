import { expect, test } from 'vitest';
import { cutPages, shapesIn } from './cutPages';
import { paperSizeOf } from './paper';
import type { PageFlow, Shape, Span } from './shapes';

const span = (top: number, bottom: number): Span => ({ top, bottom });
const stack = (count: number, height: number, from = 0): Span[] =>
  Array.from({ length: count }, (_, index) => span(from + index * height, from + (index + 1) * height));
const createFlow = (height: number, parts: Partial<PageFlow>): PageFlow => ({
  height,
  unbreakableSpans: [],
  avoidBreakSpans: [],
  tableHeads: [],
  forcedBreaks: [],
  ...parts,
});

test.each<[string, PageFlow, number[]]>([
  ['an empty document has one page', createFlow(0, {}), [0]],
  ['no empty page follows a full one', createFlow(100, { unbreakableSpans: stack(5, 20) }), [100]],
  ['a line that doesn’t fit moves to the next page', createFlow(150, { unbreakableSpans: stack(5, 30) }), [90, 150]],
  [
    'a block that doesn’t fit moves to the next page as a whole',
    createFlow(150, { unbreakableSpans: stack(15, 10), avoidBreakSpans: [span(60, 130)] }),
    [60, 150],
  ],
  [
    'a block that is higher than a page is cut between its lines',
    createFlow(240, { unbreakableSpans: stack(8, 30), avoidBreakSpans: [span(30, 240)] }),
    [90, 180, 240],
  ],
  [
    'rows that share a border don’t move together',
    createFlow(150, { avoidBreakSpans: stack(5, 30).map(({ top, bottom }) => span(top, bottom + 0.5)) }),
    [90, 150],
  ],
  [
    'a heading moves to the next page with the row below it',
    createFlow(150, { avoidBreakSpans: [span(50, 85), span(70, 120)] }),
    [50, 150],
  ],
  [
    'a picture moves with the lines of text beside its upper edge',
    createFlow(160, { unbreakableSpans: [...stack(8, 20), span(50, 130)] }),
    [40, 140, 160],
  ],
  [
    'a picture that is higher than a page is cut',
    createFlow(250, { unbreakableSpans: [span(0, 250)] }),
    [100, 200, 250],
  ],
  [
    'columns without a common gap between their lines are cut at the end of the page',
    createFlow(190, { unbreakableSpans: [...stack(9, 20), ...stack(9, 20, 10)] }),
    [100, 190],
  ],
  [
    'a page ends where the style sheet wants it, but no page is empty',
    createFlow(80, { forcedBreaks: [0, 30, 30, 80] }),
    [30, 80],
  ],
])('%s', (_, flow, pageEnds) => {
  expect(cutPages(flow, 100).map(({ bottom }) => bottom)).toEqual(pageEnds);
});

test('the head of a table is repeated on each page on which the table continues, and on no other page', () => {
  const head = span(0, 20);
  const pages = cutPages(
    createFlow(300, { unbreakableSpans: stack(15, 20), tableHeads: [{ ...head, tableEnd: 180 }] }),
    100,
  );
  expect(pages).toEqual([
    { ...span(0, 100), tableHeads: [] },
    { ...span(100, 180), tableHeads: [head] },
    { ...span(180, 280), tableHeads: [] },
    { ...span(280, 300), tableHeads: [] },
  ]);
});

test('if a page ends in a line of text, the line is on one page. A background is on both', () => {
  const shapes = (['text', 'fill'] as const).map((kind) => ({ kind, y: 90, height: 20 }) as Shape);
  const kinds = stack(2, 100).map((page) => shapesIn(shapes, page).map(({ kind }) => kind));
  expect(kinds).toEqual([['fill'], ['text', 'fill']]);
});

test.each([
  ['A4', false, [595, 842]],
  [' letter', true, [792, 612]],
  ['a5', false, [420, 595]],
  ['Napkin', false, [595, 842]],
])('the paper size "%s" (landscape: %s) is %j points', (size, landscape, sides) => {
  expect(paperSizeOf({ size, landscape }).map(Math.round)).toEqual(sides);
});
