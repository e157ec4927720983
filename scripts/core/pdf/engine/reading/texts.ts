import { bottomOf, type Rect, rightOf, type TextFormat, type TextRun } from '../shapes';
import { cssFontOf } from '../typeface';
import { toRect } from './boxes';
import { parseColour } from './colours';

export interface TextStyle {
  format: TextFormat;
  transform: string;
  keepsSpaces: boolean;
}

/** Most cells of a table are written alike: sharing one record keeps the way to the writer short. */
const known = new Map<string, TextStyle>();

export function textStyleOf(style: CSSStyleDeclaration, opacity: number, decoration: string): TextStyle {
  const { fontSize, fontWeight, fontStyle, color, letterSpacing, textTransform, whiteSpace } = style;
  const key = `${fontSize}${fontWeight}${fontStyle}${color}${letterSpacing}${textTransform}${whiteSpace}${opacity}${decoration}`;
  const found = known.get(key) ?? {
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
  known.set(key, found);
  return found;
}

function shown(text: string, { transform, keepsSpaces }: TextStyle): string {
  const spaced = (keepsSpaces ? text : text.replace(/[ \t\r\n]+/g, ' ')).replace(/[\p{Cc}\u00ad\u200b\ufeff]/gu, '');
  if (transform === 'uppercase') return spaced.toUpperCase();
  if (transform === 'lowercase') return spaced.toLowerCase();
  return transform === 'capitalize'
    ? spaced.replace(/(?<![\p{L}\d'’])\p{L}/gu, (first) => first.toUpperCase())
    : spaced;
}

/** The lines of a text, as the browser has broken them. */
export function runsOf(node: Text, style: TextStyle, range: Range): TextRun[] {
  const { data } = node;
  function rects(start: number, end: number): DOMRect[] {
    range.setStart(node, start);
    range.setEnd(node, end);
    return Array.from(range.getClientRects()).filter(({ width }) => width > 0);
  }
  const isOneLine = (all: Rect[]) => all.every(({ y }) => Math.abs(y - all[0]!.y) < 1);

  function endOfLine(start: number, end: number): number {
    let [fits, tooFar] = [start + 1, Math.min(end, start + 1000) + 1];
    while (tooFar - fits > 1) {
      const middle = (fits + tooFar) >> 1;
      if (isOneLine(rects(start, middle))) fits = middle;
      else tooFar = middle;
    }
    return /[\ud800-\udbff]/.test(data[fits - 1]!) ? fits + 1 : fits;
  }

  const runs: TextRun[] = [];
  // What follows a tab stands at a place of its own.
  for (const { index, 0: piece } of data.matchAll(style.keepsSpaces ? /\S([^\t\n]*\S)?/g : /\S(.*\S)?/gs)) {
    const end = index + piece.length;
    let found = rects(index, end);
    const isWhole = isOneLine(found);
    for (let start = index; start < end; ) {
      const next = isWhole ? end : endOfLine(start, end);
      const text = data.slice(start, next).trimEnd();
      if (!isWhole) found = rects(start, start + text.length);
      if (found.length) runs.push({ kind: 'text', ...around(found), text: shown(text, style), format: style.format });
      for (start = next; start < end && /\s/.test(data[start]!); ) start++;
    }
  }
  return runs;
}

function around(rects: Rect[]): Rect {
  if (rects.length === 1) return toRect(rects[0]!);
  const [x, y] = [Math.min(...rects.map((rect) => rect.x)), rects[0]!.y];
  return { x, y, width: Math.max(...rects.map(rightOf)) - x, height: bottomOf(rects[0]!) - y };
}

/** Weak, or the last report's whole page would stay in memory. */
const rulers = new WeakMap<Document, CanvasRenderingContext2D>();

export function measureText(text: string, lettering: TextFormat, page: Document): number {
  const pen = rulers.get(page) ?? page.createElement('canvas').getContext('2d')!;
  rulers.set(page, pen);
  pen.font = cssFontOf(lettering);
  return pen.measureText(text).width;
}

/** The run as far as it reaches before `right`, ending in an ellipsis. */
export function truncateRun(run: TextRun, right: number, page: Document): TextRun {
  if (rightOf(run) <= right + 0.5) return run;
  const letters = [...run.text].slice(0, 300);
  const width = () => measureText(`${letters.join('')}…`, run.format, page);
  while (letters.length && run.x + width() > right) letters.pop();
  return { ...run, text: `${letters.join('')}…`, width: width() };
}
