/** Colours are "#rrggbb" here. */
export const parseHexColour = (colour: string): number[] =>
  [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16));

export const formatHexColour = (rgb: readonly number[]): string =>
  `#${rgb.map((c) => c.toString(16).padStart(2, '0')).join('')}`;

export const [BLACK, WHITE] = ['#000000', '#ffffff'];

/** The least contrast at which words are read in sunlight. */
const ENOUGH = 4.5;

function luminance(colour: string): number {
  const [red = 0, green = 0, blue = 0] = parseHexColour(colour).map((c) =>
    c <= 10 ? c / 3294.6 : ((c / 255 + 0.055) / 1.055) ** 2.4,
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** From 1, for a colour with itself, to 21 for black with white. */
export function contrast(one: string, other: string): number {
  const [a, b] = [luminance(one) + 0.05, luminance(other) + 0.05];
  return Math.max(a / b, b / a);
}

export function mixColours(colour: string, target: string, share: number): string {
  const to = parseHexColour(target);
  return formatHexColour(parseHexColour(colour).map((c, i) => Math.round(c + ((to[i] ?? c) - c) * share)));
}

/** The colour, made lighter or darker by just so much that it stands out against all the others. */
export function ensureContrast(colour: string, others: readonly string[]): string {
  const worst = (tried: string) => Math.min(...others.map((other) => contrast(tried, other)));
  const target = worst(BLACK) > worst(WHITE) ? BLACK : WHITE;
  for (let share = 0; share < 1; share += 0.02) {
    const tried = mixColours(colour, target, share);
    if (worst(tried) >= ENOUGH) return tried;
  }
  return target;
}
