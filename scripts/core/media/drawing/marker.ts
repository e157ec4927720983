import { signal } from '@preact/signals-core';
import { choose } from '#core/view/dialogs/actionSheet';
import { code } from '#records/codes/code';
import { DrawingSurface, type Point } from './drawingSurface';

interface Label {
  ccode: string;
  cdesc: string;
  /** The symbol's colour. */
  cpackfilter: string;
}

const usualLabels: Label[] = ['D-Dent', 'S-Scratch', 'R-Rust', 'B-Broken', 'M-Missing'].map((cdesc) => ({
  ccode: cdesc.charAt(0),
  cdesc,
  cpackfilter: '#FF0000',
}));

/** What a touch stamps; without one it draws. It outlasts the photo: who marks scratches marks many. */
export const selectedSymbol = signal<Label | undefined>(undefined);

export async function selectDrawMode(): Promise<void> {
  const own = (await code.getByType('ImageEditorLabels').catch(code.err)) || [];
  const labels = own.length ? own : usualLabels;
  const answer = await choose(['Draw', ...labels.map(({ cdesc }) => cdesc)]);
  if (answer) selectedSymbol.value = answer === 'Draw' ? undefined : labels.find(({ cdesc }) => cdesc === answer);
}

function stamp(context: CanvasRenderingContext2D, { x, y }: Point, { ccode, cpackfilter }: Label, pen: string): void {
  context.save();
  // A canvas ignores a colour that is none, and keeps the one before.
  context.fillStyle = pen;
  context.fillStyle = cpackfilter;
  context.globalAlpha = 0.2;
  context.beginPath();
  context.arc(x, y, 25, 0, 2 * Math.PI);
  context.fill();
  Object.assign(context, { globalAlpha: 1, font: '30px "Comic Sans MS", sans-serif', textAlign: 'center' });
  context.fillText(ccode, x, y + 11);
  context.restore();
}

/** A photo at its full size, and the pen that marks it. */
export function createPhotoMarker(photo: HTMLImageElement) {
  const [colour, width] = [signal('#000000'), signal(5)];
  const line = (from: Point, to: Point) => sketch.drawLine(from, to, colour.value, width.value);
  const sketch: DrawingSurface = new DrawingSurface(photo.naturalWidth, photo.naturalHeight, 'Photo to draw on', {
    onDown: (at) =>
      selectedSymbol.value ? stamp(sketch.context, at, selectedSymbol.value, colour.value) : line(at, at),
    onMove: (from, to) => selectedSymbol.value || line(from, to),
  });
  sketch.context.drawImage(photo, 0, 0);
  return {
    canvas: sketch.canvas,
    colour,
    width,
    stroke(up: boolean): void {
      width.value = Math.max(1, width.value + (up ? 1 : -1));
    },
  };
}

export type PhotoMarker = ReturnType<typeof createPhotoMarker>;
