import type { Colour } from '../shapes';

const known = new Map<string, Colour>();

/** A canvas understands every way of writing a colour that the browser does. */
function painted(text: string): Colour {
  const pen = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
  pen.fillStyle = text;
  pen.fillRect(0, 0, 1, 1);
  const [red = 0, green = 0, blue = 0, alpha = 0] = pen.getImageData(0, 0, 1, 1).data;
  return [red, green, blue, alpha / 255];
}

export function parseColour(text: string, opacity: number): Colour {
  const colour = known.get(text) ?? painted(text);
  known.set(text, colour);
  return opacity === 1 ? colour : [colour[0], colour[1], colour[2], colour[3] * opacity];
}
