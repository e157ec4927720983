import { crc32, deflateSync } from 'node:zlib';

/** The colour is a hexadecimal number such as "0f3d66". */
export type ColouredBox = [colour: string, x: number, y: number, width: number, height: number];

function createChunk(type: string, data: Buffer): Buffer {
  const typeAndData = Buffer.concat([Buffer.from(type), data]);
  const chunk = Buffer.alloc(typeAndData.length + 8);
  chunk.writeUInt32BE(data.length);
  typeAndData.copy(chunk, 4);
  chunk.writeUInt32BE(crc32(typeAndData), typeAndData.length + 4);
  return chunk;
}

/** Returns three bytes for each pixel, line by line. Each line begins with `margin` additional bytes. */
export function drawPixels(width: number, height: number, boxes: ColouredBox[], margin = 0): Buffer {
  const lineLength = width * 3 + margin;
  const pixels = Buffer.alloc(lineLength * height);
  for (const [colour, x, y, boxWidth, boxHeight] of boxes) {
    const start = margin + 3 * x;
    const end = margin + 3 * Math.min(width, x + boxWidth);
    for (let line = Math.max(0, y); line < Math.min(height, y + boxHeight); line++) {
      pixels.fill(colour, line * lineLength + start, line * lineLength + end, 'hex');
    }
  }
  return pixels;
}

export function createPng(width: number, height: number, boxes: ColouredBox[]): Buffer {
  // In the format, each line begins with a byte for its compression filter. 0 means none.
  const pixels = drawPixels(width, height, boxes, 1);
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 2, 0, 0, 0]);
  header.writeUInt32BE(width);
  header.writeUInt32BE(height, 4);
  const chunks = [
    createChunk('IHDR', header),
    createChunk('IDAT', deflateSync(pixels)),
    createChunk('IEND', Buffer.alloc(0)),
  ];
  return Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), ...chunks]);
}
