import { type BorderLine, bottomOf, type Fill, type Rect, rightOf } from '../shapes';
import { parseColour } from './colours';

function radiusOf(style: CSSStyleDeclaration, { width, height }: Rect): number {
  const radius = style.borderTopLeftRadius;
  const shorter = Math.min(width, height);
  return Math.min(shorter / 2, Number.parseFloat(radius) * (radius.endsWith('%') ? shorter / 100 : 1));
}

/** A gradient is printed in its first colour: light text on it stays readable. */
export function backgroundOf(style: CSSStyleDeclaration, image: string, rect: Rect, opacity: number): Fill | undefined {
  const first = image.includes('gradient(') ? /(rgba?|color|oklch|oklab)\(.*?\)/.exec(image)?.[0] : undefined;
  const colour = parseColour(first ?? style.backgroundColor, opacity);
  return colour[3] ? { kind: 'fill', ...rect, colour, radius: radiusOf(style, rect) } : undefined;
}

const sides = ['Top', 'Right', 'Bottom', 'Left'] as const;

/** Cells of a collapsed table share their borders, which lie half in each. */
function stripOf(side: (typeof sides)[number], rect: Rect, thickness: number, isShared: boolean): Rect {
  const out = isShared ? thickness / 2 : 0;
  if (side === 'Top') return { ...rect, y: rect.y - out, height: thickness };
  if (side === 'Bottom') return { ...rect, y: bottomOf(rect) - thickness + out, height: thickness };
  if (side === 'Left') return { ...rect, x: rect.x - out, width: thickness };
  return { ...rect, x: rightOf(rect) - thickness + out, width: thickness };
}

export function bordersOf(style: CSSStyleDeclaration, display: string, rect: Rect, opacity: number): BorderLine[] {
  const widths = style.borderWidth;
  if (widths === '0px') return [];
  const isTablePart = display.startsWith('table-') && display !== 'table-caption';
  const isShared = isTablePart && style.borderCollapse === 'collapse';
  if (isTablePart && !isShared && display !== 'table-cell') return [];

  const [top = 0, right = top, bottom = top, left = right] = widths.split(' ').map(Number.parseFloat);
  const rules = sides.flatMap((side, index): BorderLine[] => {
    const thickness = [top, right, bottom, left][index];
    if (!thickness) return [];
    const colour = parseColour(style[`border${side}Color`], opacity);
    return [{ kind: 'rule', ...stripOf(side, rect, thickness, isShared), colour, line: style[`border${side}Style`] }];
  });
  const radius = rules.length === 4 && !isShared && !widths.includes(' ') ? radiusOf(style, rect) : 0;
  return radius
    ? [{ ...rules[0]!, ...rect, outline: { thickness: top, radius } }]
    : rules.filter((rule) => rule.colour[3]);
}

/** The box within border and padding. */
export function contentBoxOf(style: CSSStyleDeclaration, { x, y, width, height }: Rect): Rect {
  const [top = 0, right = 0, bottom = 0, left = 0] = sides.map(
    (side) => Number.parseFloat(style[`border${side}Width`]) + Number.parseFloat(style[`padding${side}`]),
  );
  return { x: x + left, y: y + top, width: width - left - right, height: height - top - bottom };
}

export const toRect = ({ x, y, width, height }: Rect): Rect => ({ x, y, width, height });

export function intersectionOf(a: Rect, b: Rect = a): Rect {
  const [x, y] = [Math.max(a.x, b.x), Math.max(a.y, b.y)];
  return { x, y, width: Math.min(rightOf(a), rightOf(b)) - x, height: Math.min(bottomOf(a), bottomOf(b)) - y };
}
