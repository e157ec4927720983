/** "#336699" becomes its red, green and blue, from 0 to 255. */
export const parseHexColour = (colour: string): number[] =>
  [1, 3, 5].map((start) => Number.parseInt(colour.slice(start, start + 2), 16));

export const formatHexColour = (rgb: readonly number[]): string =>
  `#${rgb.map((value) => value.toString(16).padStart(2, '0')).join('')}`;

export const [BLACK, WHITE] = ['#000000', '#ffffff'];

/** With this contrast, text can still be read in sunlight. */
const MIN_CONTRAST = 4.5;

/** How bright a colour looks, from 0 to 1. The formula is that of the web's accessibility guidelines (WCAG). */
function luminance(colour: string): number {
  const [red = 0, green = 0, blue = 0] = parseHexColour(colour).map((value) =>
    value <= 10 ? value / 3294.6 : ((value / 255 + 0.055) / 1.055) ** 2.4,
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** From 1 for equal colours to 21 for black and white. */
export function contrast(firstColour: string, secondColour: string): number {
  const [first, second] = [luminance(firstColour) + 0.05, luminance(secondColour) + 0.05];
  return Math.max(first / second, second / first);
}

/** `share` is the part of the second colour, from 0 to 1. */
export function mixColours(colour: string, secondColour: string, share: number): string {
  const secondRgb = parseHexColour(secondColour);
  return formatHexColour(
    parseHexColour(colour).map((value, i) => Math.round(value + ((secondRgb[i] ?? value) - value) * share)),
  );
}

/** Moves the colour towards black or white, as little as possible, until it contrasts with all the other colours. */
export function ensureContrast(colour: string, otherColours: readonly string[]): string {
  const lowestContrast = (candidate: string) => Math.min(...otherColours.map((other) => contrast(candidate, other)));
  const target = lowestContrast(BLACK) > lowestContrast(WHITE) ? BLACK : WHITE;
  for (let share = 0; share < 1; share += 0.02) {
    const candidate = mixColours(colour, target, share);
    if (lowestContrast(candidate) >= MIN_CONTRAST) return candidate;
  }
  return target;
}
