import { expect, test } from 'vitest';
import { cutPages, shapesIn } from './cutPages';
import { paperSizeOf } from './paper';
import type { PageFlow, Shape, Span } from './shapes';

const span = (top: number, bottom: number): Span => ({ top, bottom });
const stack = (count: number, height: number, from = 0): Span[] =>
  Array.from({ length: count }, (_, index) => span(from + index * height, from + (index + 1) * height));
const flowOf = (height: number, parts: Partial<PageFlow>): PageFlow => ({
  height,
  unbreakableSpans: [],
  blocks: [],
  tableHeads: [],
  forcedBreaks: [],
  ...parts,
});

test.each<[string, PageFlow, number[]]>([
  ['nothing is still a page', flowOf(0, {}), [0]],
  ['what fits exactly gets no empty page after it', flowOf(100, { unbreakableSpans: stack(5, 20) }), [100]],
  ['a line moves to the next page', flowOf(150, { unbreakableSpans: stack(5, 30) }), [90, 150]],
  ['a block moves whole', flowOf(150, { unbreakableSpans: stack(15, 10), blocks: [span(60, 130)] }), [60, 150]],
  [
    'a block taller than a page goes on between its lines',
    flowOf(240, { unbreakableSpans: stack(8, 30), blocks: [span(30, 240)] }),
    [90, 180, 240],
  ],
  [
    'rows that share a border take no other with them',
    flowOf(150, { blocks: stack(5, 30).map(({ top, bottom }) => span(top, bottom + 0.5)) }),
    [90, 150],
  ],
  ['a heading follows its row', flowOf(150, { blocks: [span(50, 85), span(70, 120)] }), [50, 150]],
  [
    'a picture beside text takes the lines at its top along',
    flowOf(160, { unbreakableSpans: [...stack(8, 20), span(50, 130)] }),
    [40, 140, 160],
  ],
  ['a picture taller than a page goes on', flowOf(250, { unbreakableSpans: [span(0, 250)] }), [100, 200, 250]],
  [
    'columns without a common gap still fill their pages',
    flowOf(190, { unbreakableSpans: [...stack(9, 20), ...stack(9, 20, 10)] }),
    [100, 190],
  ],
  ['a page ends where the style asks, but none is left empty', flowOf(80, { forcedBreaks: [0, 30, 30, 80] }), [30, 80]],
])('%s', (_, flow, ends) => {
  expect(cutPages(flow, 100).map(({ bottom }) => bottom)).toEqual(ends);
});

test('a head takes room on every page on which its table goes on, and on no other', () => {
  const head = span(0, 20);
  const pages = cutPages(flowOf(300, { unbreakableSpans: stack(15, 20), tableHeads: [{ ...head, until: 180 }] }), 100);
  expect(pages).toEqual([
    { ...span(0, 100), tableHeads: [] },
    { ...span(100, 180), tableHeads: [head] },
    { ...span(180, 280), tableHeads: [] },
    { ...span(280, 300), tableHeads: [] },
  ]);
});

test('text on a cut is on one page, a ground on both', () => {
  const marks = (['text', 'fill'] as const).map((kind) => ({ kind, y: 90, height: 20 }) as Shape);
  const kinds = stack(2, 100).map((page) => shapesIn(marks, page).map(({ kind }) => kind));
  expect(kinds).toEqual([['fill'], ['text', 'fill']]);
});

test.each([
  ['A4', false, [595, 842]],
  [' letter', true, [792, 612]],
  ['a5', false, [420, 595]],
  ['Napkin', false, [595, 842]],
])('paper %s', (size, landscape, sides) => {
  expect(paperSizeOf({ size, landscape }).map(Math.round)).toEqual(sides);
});
