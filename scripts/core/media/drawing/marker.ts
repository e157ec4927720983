import { signal } from '@preact/signals-core';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { code } from '#records/codes/code';
import { DrawingSurface, type Point } from './drawingSurface';

/** A kind of damage that the user can mark on a photo. */
interface DamageSymbol {
  /** The letter that is drawn, such as "S". */
  ccode: string;
  /** The name in the list, such as "S-Scratch". */
  cdesc: string;
  /** The colour of the symbol. */
  cpackfilter: string;
}

const defaultSymbols: DamageSymbol[] = ['D-Dent', 'S-Scratch', 'R-Rust', 'B-Broken', 'M-Missing'].map((cdesc) => ({
  ccode: cdesc.charAt(0),
  cdesc,
  cpackfilter: '#FF0000',
}));

/**
 * The symbol that a touch draws on the photo. Without one, the user draws lines. It stays selected for the next photo,
 * because users often mark the same damage on several photos.
 */
export const selectedDamageSymbol = signal<DamageSymbol | undefined>(undefined);

/**
 * Lets the user choose what a touch on a photo draws: lines, or a symbol for damage, such as "S" for a scratch. The
 * office can define its own symbols, which replace the default ones.
 */
export async function selectDrawMode(): Promise<void> {
  const officeSymbols = (await code.getByType('ImageEditorLabels').catch(code.err)) || [];
  const symbols = officeSymbols.length ? officeSymbols : defaultSymbols;
  const selectedName = await showActionSheet(['Draw', ...symbols.map(({ cdesc: name }) => name)]);
  if (!selectedName) return;
  // No symbol has the name "Draw". Without a selected symbol, the user draws lines.
  selectedDamageSymbol.value =
    selectedName === 'Draw' ? undefined : symbols.find(({ cdesc: name }) => name === selectedName);
}

/** Marks damage on a photo, by a letter in a transparent circle. */
function drawSymbol(context: CanvasRenderingContext2D, { x, y }: Point, symbol: DamageSymbol, penColour: string): void {
  const { ccode: letter, cpackfilter: symbolColour } = symbol;
  context.save();
  // If the symbol's colour is invalid, the canvas ignores it and keeps the colour of the pen.
  context.fillStyle = penColour;
  context.fillStyle = symbolColour;
  context.globalAlpha = 0.2;
  context.beginPath();
  context.arc(x, y, 25, 0, 2 * Math.PI);
  context.fill();
  Object.assign(context, { globalAlpha: 1, font: '30px "Comic Sans MS", sans-serif', textAlign: 'center' });
  context.fillText(letter, x, y + 11);
  context.restore();
}

/**
 * Creates the canvas on which the user draws on a photo, in the full size of the photo. A touch draws the selected
 * symbol for damage. If none is selected, it draws lines. `colour` and `width` are the settings of the pen.
 */
export function createPhotoEditor(photo: HTMLImageElement) {
  const colour = signal('#000000');
  const width = signal(5);
  const drawLine = (from: Point, to: Point) => surface.drawLine(from, to, colour.value, width.value);
  const surface: DrawingSurface = new DrawingSurface(photo.naturalWidth, photo.naturalHeight, 'Photo to draw on', {
    onDown(point) {
      const symbol = selectedDamageSymbol.value;
      if (symbol) drawSymbol(surface.context, point, symbol, colour.value);
      else drawLine(point, point);
    },
    onMove(from, to) {
      if (!selectedDamageSymbol.value) drawLine(from, to);
    },
  });
  surface.context.drawImage(photo, 0, 0);
  return {
    canvas: surface.canvas,
    colour,
    width,
    /** Makes the pen wider, or narrower with `false`. */
    changeWidth(isWider: boolean): void {
      width.value = Math.max(1, width.value + (isWider ? 1 : -1));
    },
  };
}

export type PhotoEditor = ReturnType<typeof createPhotoEditor>;
