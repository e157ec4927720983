import { crc32, deflateSync } from 'node:zlib';

export type ColouredBox = [colour: string, x: number, y: number, width: number, height: number];

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type), data]);
  const whole = Buffer.alloc(body.length + 8);
  whole.writeUInt32BE(data.length);
  body.copy(whole, 4);
  whole.writeUInt32BE(crc32(body), body.length + 4);
  return whole;
}

/** Coloured boxes ("rrggbb"), each over those before it. Every line of pixels begins with this many bytes more. */
export function drawPixels(width: number, height: number, boxes: ColouredBox[], margin = 0): Buffer {
  const line = width * 3 + margin;
  const pixels = Buffer.alloc(line * height);
  for (const [colour, x, y, wide, high] of boxes) {
    const [start, end] = [margin + 3 * x, margin + 3 * Math.min(width, x + wide)];
    for (let row = Math.max(0, y); row < Math.min(height, y + high); row++) {
      pixels.fill(colour, row * line + start, row * line + end, 'hex');
    }
  }
  return pixels;
}

export function createPng(width: number, height: number, boxes: ColouredBox[]): Buffer {
  // The byte before each line names its filter: none.
  const pixels = drawPixels(width, height, boxes, 1);
  const head = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 2, 0, 0, 0]);
  head.writeUInt32BE(width);
  head.writeUInt32BE(height, 4);
  const chunks = [chunk('IHDR', head), chunk('IDAT', deflateSync(pixels)), chunk('IEND', Buffer.alloc(0))];
  return Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), ...chunks]);
}
