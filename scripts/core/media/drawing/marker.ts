/*
 * Turns a photo into a canvas on which the user draws lines or stamps damage symbols. The selected
 * symbol is shared by all editors, whereas pen colour and width belong to one editor. The pen
 * handlers read these signals at each event, so a change applies from the next touch or movement.
 */
import { signal } from '@preact/signals-core';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { code } from '#records/codes/code';
import { DrawingSurface, type Point } from './drawingSurface';

interface DamageSymbol {
  ccode: string;
  cdesc: string;
  cpackfilter: string;
}

const defaultSymbols: DamageSymbol[] = ['D-Dent', 'S-Scratch', 'R-Rust', 'B-Broken', 'M-Missing'].map((cdesc) => ({
  ccode: cdesc.charAt(0),
  cdesc,
  cpackfilter: '#FF0000',
}));

/**
 * Without a symbol, the user draws lines. The symbol stays selected for the next photo, because users often mark the
 * same damage on several photos.
 */
export const selectedDamageSymbol = signal<DamageSymbol | undefined>(undefined);

/**
 * The choice comes back as a name, so of two symbols with the same name the first is used. Closing
 * the sheet without a choice keeps the current mode.
 */
export async function selectDrawMode(): Promise<void> {
  const officeSymbols = (await code.getByType('ImageEditorLabels').catch(code.err)) || [];
  const symbols = officeSymbols.length ? officeSymbols : defaultSymbols;
  const selectedName = await showActionSheet(['Draw', ...symbols.map(({ cdesc: name }) => name)]);
  if (!selectedName) return;
  selectedDamageSymbol.value =
    selectedName === 'Draw' ? undefined : symbols.find(({ cdesc: name }) => name === selectedName);
}

function drawSymbol(context: CanvasRenderingContext2D, { x, y }: Point, symbol: DamageSymbol, penColour: string): void {
  const { ccode: letter, cpackfilter: symbolColour } = symbol;
  context.save();
  // If the symbol's colour is invalid, the canvas ignores it and keeps the colour of the pen.
  context.fillStyle = penColour;
  context.fillStyle = symbolColour;
  // The disc is faint so that the damage under it can still be seen. The letter is opaque again.
  context.globalAlpha = 0.2;
  context.beginPath();
  context.arc(x, y, 25, 0, 2 * Math.PI);
  context.fill();
  Object.assign(context, { globalAlpha: 1, font: '30px "Comic Sans MS", sans-serif', textAlign: 'center' });
  // The y coordinate is that of the baseline, so the letter is moved down to look centred in the
  // disc.
  context.fillText(letter, x, y + 11);
  context.restore();
}

/**
 * The photo must be decoded already, because the canvas takes its natural size. Pen widths and
 * symbols are therefore measured in pixels of the photo, not of the screen.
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
  // This has to follow the creation of the surface, which fills the canvas with white.
  surface.context.drawImage(photo, 0, 0);
  return {
    canvas: surface.canvas,
    colour,
    width,
    changeWidth(isWider: boolean): void {
      // A canvas ignores a line width of 0 and would keep the previous one, so 1 is the minimum.
      width.value = Math.max(1, width.value + (isWider ? 1 : -1));
    },
  };
}

export type PhotoEditor = ReturnType<typeof createPhotoEditor>;
