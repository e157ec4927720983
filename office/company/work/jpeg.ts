import { type ColouredBox, drawPixels } from './png';

// The format divides a picture into squares of 8 x 8 pixels. Here, each square has a single colour.

const SQUARE_SIZE = 8;
/** A part of the drawing with this width and height becomes one square. */
const SAMPLE_SIZE = 4;

const createSegment = (marker: number, ...bytes: number[]) => [0xff, marker, 0, bytes.length + 2, ...bytes];
const toTwoBytes = (value: number) => [value >> 8, value & 255];

/** The format wants the number of bits first, and then the difference itself. 0 is a single bit. */
function encodeDifference(difference: number): string {
  if (!difference) return '0';
  const length = Math.abs(difference).toString(2).length;
  const value = difference < 0 ? difference + 2 ** length - 1 : difference;
  return (15 + length).toString(2) + value.toString(2).padStart(length, '0');
}

function toComponents(colour: number): number[] {
  const red = colour >> 16;
  const green = (colour >> 8) & 255;
  const blue = colour & 255;
  const brightness = 0.299 * red + 0.587 * green + 0.114 * blue;
  return [brightness - 128, 0.564 * (blue - brightness), 0.713 * (red - brightness)].map(Math.round);
}

/** Each colour is written as the difference to the square before. */
function encodeSquares(pixels: Buffer, width: number, height: number): string {
  let bits = '';
  let previousColour = -1;
  let previousComponents = toComponents(0x808080);
  for (let y = SAMPLE_SIZE / 2; y < height; y += SAMPLE_SIZE) {
    for (let x = SAMPLE_SIZE / 2; x < width; x += SAMPLE_SIZE) {
      const colour = pixels.readUIntBE(3 * (y * width + x), 3);
      if (colour === previousColour) {
        // No difference in any of the three components. The second bit of each says that the square has no details.
        bits += '000000';
        continue;
      }
      const components = toComponents(colour);
      bits += components.map((value, index) => `${encodeDifference(value - previousComponents[index]!)}0`).join('');
      previousColour = colour;
      previousComponents = components;
    }
  }
  return bits;
}

/** The photos of a camera have this format. The picture is twice as wide and high as the drawing. */
export function createJpeg(width: number, height: number, boxes: ColouredBox[]): Buffer {
  const bits = encodeSquares(drawPixels(width, height, boxes), width, height);
  const data = bits.match(/.{1,8}/g)!.flatMap((byte) => {
    const value = Number.parseInt(byte.padEnd(8, '1'), 2);
    // A byte of 255 begins a marker, unless a 0 follows.
    return value === 255 ? [255, 0] : value;
  });
  const photoSize = [height, width].flatMap((length) => toTwoBytes((length / SAMPLE_SIZE) * SQUARE_SIZE));
  const componentIds = [1, 2, 3];
  return Buffer.from([
    ...[0xff, 0xd8],
    ...createSegment(0xe0, ...Buffer.from('JFIF\0'), 1, 1, 0, 0, 1, 0, 1, 0, 0),
    // The precision of the colours, the size of the photo, and its components.
    ...createSegment(0xdb, 0, 8, ...Array(63).fill(1)),
    ...createSegment(0xc0, 8, ...photoSize, 3, ...componentIds.flatMap((id) => [id, 0x11, 0])),
    // The codes for the number of bits in a difference, and the code for "this square has no details".
    ...createSegment(0xc4, 0x00, 1, 0, 0, 0, 9, ...Array(11).fill(0), ...Array(10).keys()),
    ...createSegment(0xc4, 0x10, 1, ...Array(15).fill(0), 0),
    ...createSegment(0xda, 3, ...componentIds.flatMap((id) => [id, 0]), 0, 63, 0),
    ...data,
    ...[0xff, 0xd9],
  ]);
}
