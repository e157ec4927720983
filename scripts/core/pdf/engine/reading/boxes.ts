import { alphaOf, type BorderLine, bottomOf, type Fill, type Rect, rightOf } from '../shapes';
import { parseColour } from './colours';

function radiusOf(style: CSSStyleDeclaration, { width, height }: Rect): number {
  const radius = style.borderTopLeftRadius;
  const shorterSide = Math.min(width, height);
  return Math.min(shorterSide / 2, Number.parseFloat(radius) * (radius.endsWith('%') ? shorterSide / 100 : 1));
}

/**
 * A gradient becomes a plain area in its first colour, so that light text on it stays readable. `image` is the CSS
 * `background-image`.
 */
export function backgroundOf(style: CSSStyleDeclaration, image: string, rect: Rect, opacity: number): Fill | undefined {
  const isGradient = image.includes('gradient(');
  const firstGradientColour = isGradient ? /(rgba?|color|oklch|oklab)\(.*?\)/.exec(image)?.[0] : undefined;
  const colour = parseColour(firstGradientColour ?? style.backgroundColor, opacity);
  return alphaOf(colour) ? { kind: 'fill', ...rect, colour, radius: radiusOf(style, rect) } : undefined;
}

const sides = ['Top', 'Right', 'Bottom', 'Left'] as const;

/** In a table with collapsed borders, neighbouring cells share them: one half of a border is outside of the cell. */
function borderRectOf(side: (typeof sides)[number], rect: Rect, thickness: number, isCollapsed: boolean): Rect {
  const outside = isCollapsed ? thickness / 2 : 0;
  if (side === 'Top') return { ...rect, y: rect.y - outside, height: thickness };
  if (side === 'Bottom') return { ...rect, y: bottomOf(rect) - thickness + outside, height: thickness };
  if (side === 'Left') return { ...rect, x: rect.x - outside, width: thickness };
  return { ...rect, x: rightOf(rect) - thickness + outside, width: thickness };
}

/** Table rows and columns only have borders if the table collapses its borders (`border-collapse`). */
export function bordersOf(style: CSSStyleDeclaration, display: string, rect: Rect, opacity: number): BorderLine[] {
  const widths = style.borderWidth;
  if (widths === '0px') return [];
  const isTablePart = display.startsWith('table-') && display !== 'table-caption';
  const isCollapsed = isTablePart && style.borderCollapse === 'collapse';
  if (isTablePart && !isCollapsed && display !== 'table-cell') return [];

  const [top = 0, right = top, bottom = top, left = right] = widths.split(' ').map(Number.parseFloat);
  const lines = sides.flatMap((side, index): BorderLine[] => {
    const thickness = [top, right, bottom, left][index];
    if (!thickness) return [];
    const colour = parseColour(style[`border${side}Color`], opacity);
    const lineRect = borderRectOf(side, rect, thickness, isCollapsed);
    return [{ kind: 'rule', ...lineRect, colour, lineStyle: style[`border${side}Style`] }];
  });
  const hasEqualSides = lines.length === 4 && !widths.includes(' ');
  const radius = hasEqualSides && !isCollapsed ? radiusOf(style, rect) : 0;
  if (radius) return [{ ...lines[0]!, ...rect, roundedOutline: { thickness: top, radius } }];
  return lines.filter(({ colour }) => alphaOf(colour));
}

export function contentBoxOf(style: CSSStyleDeclaration, { x, y, width, height }: Rect): Rect {
  const [top = 0, right = 0, bottom = 0, left = 0] = sides.map(
    (side) => Number.parseFloat(style[`border${side}Width`]) + Number.parseFloat(style[`padding${side}`]),
  );
  return { x: x + left, y: y + top, width: width - left - right, height: height - top - bottom };
}

export const toRect = ({ x, y, width, height }: Rect): Rect => ({ x, y, width, height });

/** The width or height is negative if the rectangles don't overlap. */
export function intersectionOf(a: Rect, b: Rect = a): Rect {
  const x = Math.max(a.x, b.x);
  const y = Math.max(a.y, b.y);
  return { x, y, width: Math.min(rightOf(a), rightOf(b)) - x, height: Math.min(bottomOf(a), bottomOf(b)) - y };
}
