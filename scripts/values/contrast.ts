/** Returns red, green and blue as numbers from 0 to 255. The colour is a text such as "#336699". */
export const parseHexColour = (colour: string): number[] =>
  [1, 3, 5].map((start) => Number.parseInt(colour.slice(start, start + 2), 16));

/** Returns a colour such as "#336699" for its red, green and blue from 0 to 255. */
export const formatHexColour = (rgb: readonly number[]): string =>
  `#${rgb.map((value) => value.toString(16).padStart(2, '0')).join('')}`;

export const [BLACK, WHITE] = ['#000000', '#ffffff'];

/** With this contrast, text can still be read in sunlight. */
const MIN_CONTRAST = 4.5;

/** Returns how bright a colour looks, from 0 to 1. The formula is that of the web's accessibility guidelines (WCAG). */
function luminance(colour: string): number {
  const [red = 0, green = 0, blue = 0] = parseHexColour(colour).map((value) =>
    value <= 10 ? value / 3294.6 : ((value / 255 + 0.055) / 1.055) ** 2.4,
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** Returns the contrast between two colours: from 1 if they are the same, to 21 for black and white. */
export function contrast(firstColour: string, secondColour: string): number {
  const [first, second] = [luminance(firstColour) + 0.05, luminance(secondColour) + 0.05];
  return Math.max(first / second, second / first);
}

/** Returns a colour between two others. `share` is the part of the second one, from 0 to 1. */
export function mixColours(colour: string, secondColour: string, share: number): string {
  const secondRgb = parseHexColour(secondColour);
  return formatHexColour(
    parseHexColour(colour).map((value, i) => Math.round(value + ((secondRgb[i] ?? value) - value) * share)),
  );
}

/**
 * Makes the colour of a text lighter or darker until the text can be read on all the other colours. Changes the colour
 * as little as possible.
 */
export function ensureContrast(colour: string, otherColours: readonly string[]): string {
  const lowestContrast = (candidate: string) => Math.min(...otherColours.map((other) => contrast(candidate, other)));
  // Move the colour in small steps towards black or white, whichever gives the better contrast.
  const target = lowestContrast(BLACK) > lowestContrast(WHITE) ? BLACK : WHITE;
  for (let share = 0; share < 1; share += 0.02) {
    const candidate = mixColours(colour, target, share);
    if (lowestContrast(candidate) >= MIN_CONTRAST) return candidate;
  }
  return target;
}
