import { bottomOf, type Rect, rightOf, type TextFormat, type TextRun } from '../shapes';
import { cssFontOf } from '../typeface';
import { toRect } from './boxes';
import { parseColour } from './colours';

export interface TextStyle {
  format: TextFormat;
  transform: string;
  keepsSpaces: boolean;
}

/** Texts that look the same share one object, which keeps the data small that is sent to the PDF writer. */
const stylesByKey = new Map<string, TextStyle>();

export function textStyleOf(style: CSSStyleDeclaration, opacity: number, decoration: string): TextStyle {
  const { fontSize, fontWeight, fontStyle, color, letterSpacing, textTransform, whiteSpace } = style;
  const key = `${fontSize}${fontWeight}${fontStyle}${color}${letterSpacing}${textTransform}${whiteSpace}${opacity}${decoration}`;
  const textStyle = stylesByKey.get(key) ?? {
    transform: textTransform,
    keepsSpaces: /^(pre|pre-wrap|break-spaces)$/.test(whiteSpace),
    format: {
      size: Number.parseFloat(fontSize),
      bold: Number(fontWeight) > 500,
      italic: fontStyle !== 'normal',
      colour: parseColour(color, opacity),
      spacing: Number.parseFloat(letterSpacing) || 0,
      underline: decoration.includes('underline'),
      strike: decoration.includes('line-through'),
    },
  };
  stylesByKey.set(key, textStyle);
  return textStyle;
}

function displayedText(text: string, { transform, keepsSpaces }: TextStyle): string {
  const withSpaces = keepsSpaces ? text : text.replace(/[ \t\r\n]+/g, ' ');
  const visibleText = withSpaces.replace(/[\p{Cc}\u00ad\u200b\ufeff]/gu, '');
  if (transform === 'uppercase') return visibleText.toUpperCase();
  if (transform === 'lowercase') return visibleText.toLowerCase();
  return transform === 'capitalize'
    ? visibleText.replace(/(?<![\p{L}\d'’])\p{L}/gu, (firstLetter) => firstLetter.toUpperCase())
    : visibleText;
}

const isOneLine = (rects: Rect[]): boolean => rects.every(({ y }) => Math.abs(y - rects[0]!.y) < 1);

/**
 * The browser has no function that returns the lines of a text. So the end of each line is found by measuring shorter
 * and longer parts of the text.
 */
export function measureTextLines(node: Text, style: TextStyle, range: Range): TextRun[] {
  const { data } = node;
  function measure(start: number, end: number): DOMRect[] {
    range.setStart(node, start);
    range.setEnd(node, end);
    return Array.from(range.getClientRects()).filter(({ width }) => width > 0);
  }

  function findLineEnd(start: number, end: number): number {
    let lastFittingEnd = start + 1;
    let firstOverflowingEnd = Math.min(end, start + 1000) + 1;
    while (firstOverflowingEnd - lastFittingEnd > 1) {
      const middle = (lastFittingEnd + firstOverflowingEnd) >> 1;
      if (isOneLine(measure(start, middle))) lastFittingEnd = middle;
      else firstOverflowingEnd = middle;
    }
    // Don't split an emoji, which consists of two UTF-16 code units.
    const splitsSurrogatePair = /[\ud800-\udbff]/.test(data[lastFittingEnd - 1]!);
    return splitsSurrogatePair ? lastFittingEnd + 1 : lastFittingEnd;
  }

  const runs: TextRun[] = [];
  // A text that keeps its spaces is also split at tabs, because the position after a tab has to be measured.
  const parts = data.matchAll(style.keepsSpaces ? /\S([^\t\n]*\S)?/g : /\S(.*\S)?/gs);
  for (const { index, 0: part } of parts) {
    const end = index + part.length;
    let rects = measure(index, end);
    const isSingleLine = isOneLine(rects);
    let start = index;
    while (start < end) {
      const lineEnd = isSingleLine ? end : findLineEnd(start, end);
      const text = data.slice(start, lineEnd).trimEnd();
      if (!isSingleLine) rects = measure(start, start + text.length);
      if (rects.length)
        runs.push({ kind: 'text', ...joinRects(rects), text: displayedText(text, style), format: style.format });
      start = lineEnd;
      while (start < end && /\s/.test(data[start]!)) start++;
    }
  }
  return runs;
}

/** All parts have to be on one line. */
function joinRects(rects: Rect[]): Rect {
  const firstRect = rects[0]!;
  if (rects.length === 1) return toRect(firstRect);
  const x = Math.min(...rects.map((rect) => rect.x));
  const { y } = firstRect;
  return { x, y, width: Math.max(...rects.map(rightOf)) - x, height: bottomOf(firstRect) - y };
}

/** A `Map` would keep the page of the last report in memory. */
const measuringContexts = new WeakMap<Document, CanvasRenderingContext2D>();

export function measureText(text: string, format: TextFormat, page: Document): number {
  const context = measuringContexts.get(page) ?? page.createElement('canvas').getContext('2d')!;
  measuringContexts.set(page, context);
  context.font = cssFontOf(format);
  return context.measureText(text).width;
}

export function truncateTextRun(run: TextRun, right: number, page: Document): TextRun {
  if (rightOf(run) <= right + 0.5) return run;
  const letters = [...run.text].slice(0, 300);
  const getWidth = () => measureText(`${letters.join('')}…`, run.format, page);
  while (letters.length && run.x + getWidth() > right) letters.pop();
  return { ...run, text: `${letters.join('')}…`, width: getWidth() };
}
