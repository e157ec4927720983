import { alphaOf, type BorderLine, bottomOf, type Fill, type Rect, rightOf } from '../shapes';
import { parseColour } from './colours';

/** Returns the radius of the corners in pixels. It is given in pixels or in percent. */
function radiusOf(style: CSSStyleDeclaration, { width, height }: Rect): number {
  const radius = style.borderTopLeftRadius;
  const shorterSide = Math.min(width, height);
  return Math.min(shorterSide / 2, Number.parseFloat(radius) * (radius.endsWith('%') ? shorterSide / 100 : 1));
}

/**
 * Returns the coloured background of an element for the PDF, or undefined if the background is transparent. A gradient
 * (in `image`, the CSS `background-image`) becomes a plain area in its first colour, so that light text on it stays
 * readable.
 */
export function backgroundOf(style: CSSStyleDeclaration, image: string, rect: Rect, opacity: number): Fill | undefined {
  const isGradient = image.includes('gradient(');
  const firstGradientColour = isGradient ? /(rgba?|color|oklch|oklab)\(.*?\)/.exec(image)?.[0] : undefined;
  const colour = parseColour(firstGradientColour ?? style.backgroundColor, opacity);
  return alphaOf(colour) ? { kind: 'fill', ...rect, colour, radius: radiusOf(style, rect) } : undefined;
}

const sides = ['Top', 'Right', 'Bottom', 'Left'] as const;

/**
 * Returns the rectangle that one side of a border fills. In a table with collapsed borders, neighbouring cells share a
 * border (`isCollapsed`): one half of it is outside of the cell.
 */
function borderRectOf(side: (typeof sides)[number], rect: Rect, thickness: number, isCollapsed: boolean): Rect {
  const outside = isCollapsed ? thickness / 2 : 0;
  if (side === 'Top') return { ...rect, y: rect.y - outside, height: thickness };
  if (side === 'Bottom') return { ...rect, y: bottomOf(rect) - thickness + outside, height: thickness };
  if (side === 'Left') return { ...rect, x: rect.x - outside, width: thickness };
  return { ...rect, x: rightOf(rect) - thickness + outside, width: thickness };
}

/**
 * Returns the borders of an element for the PDF: one line for each side, or a single outline if the corners are round.
 * `display` is the CSS property of the element. Table rows and columns only have borders if the table collapses its
 * borders (`border-collapse`).
 */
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

/** Returns the area inside the border and the padding of an element. */
export function contentBoxOf(style: CSSStyleDeclaration, { x, y, width, height }: Rect): Rect {
  const [top = 0, right = 0, bottom = 0, left = 0] = sides.map(
    (side) => Number.parseFloat(style[`border${side}Width`]) + Number.parseFloat(style[`padding${side}`]),
  );
  return { x: x + left, y: y + top, width: width - left - right, height: height - top - bottom };
}

export const toRect = ({ x, y, width, height }: Rect): Rect => ({ x, y, width, height });

/** Returns the area that two rectangles share. Its width or height is negative if they don't overlap. */
export function intersectionOf(a: Rect, b: Rect = a): Rect {
  const x = Math.max(a.x, b.x);
  const y = Math.max(a.y, b.y);
  return { x, y, width: Math.min(rightOf(a), rightOf(b)) - x, height: Math.min(bottomOf(a), bottomOf(b)) - y };
}
