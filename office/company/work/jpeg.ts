import { type ColouredBox, drawPixels } from './png';

/** So many dots of the drawing, both ways, become one square of the photo, which has one colour. */
const DOTS = 4;
const SQUARE = 8;

const segment = (marker: number, ...bytes: number[]) => [0xff, marker, 0, bytes.length + 2, ...bytes];
const word = (value: number) => [value >> 8, value & 255];

/** The bits of each number: nothing for 0, else its length in five bits and its value. */
function bitsOf(step: number): string {
  if (!step) return '0';
  const length = Math.abs(step).toString(2).length;
  const value = step < 0 ? step + 2 ** length - 1 : step;
  return (15 + length).toString(2) + value.toString(2).padStart(length, '0');
}

/** As brightness, blueness and redness. */
function partsOf(colour: number): number[] {
  const [red, green, blue] = [colour >> 16, (colour >> 8) & 255, colour & 255];
  const light = 0.299 * red + 0.587 * green + 0.114 * blue;
  return [light - 128, 0.564 * (blue - light), 0.713 * (red - light)].map(Math.round);
}

/** A drawing as a camera would bring it, twice as large: photos are JPEG files. */
export function createJpeg(width: number, height: number, boxes: ColouredBox[]): Buffer {
  const pixels = drawPixels(width, height, boxes);
  let [before, bits] = [partsOf(0x808080), ''];
  let last = -1;
  for (let y = DOTS / 2; y < height; y += DOTS) {
    for (let x = DOTS / 2; x < width; x += DOTS) {
      const colour = pixels.readUIntBE(3 * (y * width + x), 3);
      if (colour === last) {
        bits += '000000';
        continue;
      }
      const parts = partsOf(colour);
      bits += parts.map((part, place) => `${bitsOf(part - before[place]!)}0`).join('');
      [before, last] = [parts, colour];
    }
  }
  const bytes = bits.match(/.{1,8}/g)!.flatMap((byte) => {
    const value = Number.parseInt(byte.padEnd(8, '1'), 2);
    return value === 255 ? [255, 0] : value;
  });
  const size = [height, width].flatMap((length) => word((length / DOTS) * SQUARE));
  const parts = [1, 2, 3];
  return Buffer.from([
    ...[0xff, 0xd8],
    ...segment(0xe0, ...Buffer.from('JFIF\0'), 1, 1, 0, 0, 1, 0, 1, 0, 0),
    ...segment(0xdb, 0, SQUARE, ...Array(63).fill(1)),
    ...segment(0xc0, 8, ...size, 3, ...parts.flatMap((part) => [part, 0x11, 0])),
    // How long the codes are, then what they stand for: first for the colours, then for "no more in this square".
    ...segment(0xc4, 0x00, 1, 0, 0, 0, 9, ...Array(11).fill(0), ...Array(10).keys()),
    ...segment(0xc4, 0x10, 1, ...Array(15).fill(0), 0),
    ...segment(0xda, 3, ...parts.flatMap((part) => [part, 0]), 0, 63, 0),
    ...bytes,
    ...[0xff, 0xd9],
  ]);
}
