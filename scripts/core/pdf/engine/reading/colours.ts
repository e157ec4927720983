import type { Colour } from '../shapes';

const coloursByText = new Map<string, Colour>();

/** A canvas understands every notation of a colour that the browser does. */
function readColour(text: string): Colour {
  const context = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
  context.fillStyle = text;
  context.fillRect(0, 0, 1, 1);
  const [red = 0, green = 0, blue = 0, alpha = 0] = context.getImageData(0, 0, 1, 1).data;
  return [red, green, blue, alpha / 255];
}

export function parseColour(text: string, opacity: number): Colour {
  const colour = coloursByText.get(text) ?? readColour(text);
  coloursByText.set(text, colour);
  if (opacity === 1) return colour;
  const [red, green, blue, alpha] = colour;
  return [red, green, blue, alpha * opacity];
}
