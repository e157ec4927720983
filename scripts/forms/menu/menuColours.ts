import type { ColourScheme } from '#core/view/shell/readableColours';
import { currentColour, isColour, toHexColour } from '#core/view/shell/shellStyle';
import { getSetting } from '#session/codes';
import { ensureContrast } from '#values/contrast';

function colourOf(setting: string, defaultColour: string): string {
  const { value } = getSetting(setting);
  return toHexColour(isColour(value) ? value : defaultColour);
}

/** `textColour` is the colour of the additional text, such as "done" for the state. */
const taskBackground = (setting: string, defaultColour: string, textColour: keyof ColourScheme): string =>
  ensureContrast(colourOf(setting, defaultColour), [currentColour('text'), currentColour(textColour)]);

/** Background colours are adjusted if a text or an icon would be hard to read. */
export function menuColours(): Record<string, string> {
  const tileText = colourOf('MenuTileText', 'black');
  const tileBackground = ensureContrast(colourOf('MenuTileBackground', '#f4f4f4'), [tileText]);
  return {
    '--tile-ground': tileBackground,
    '--tile-text': tileText,
    '--tile-icon': ensureContrast(colourOf('MenuTileIcon', 'black'), [tileBackground]),
    '--section': taskBackground('MenuTileBackground', '#f4f4f4', 'label'),
    '--done-ground': taskBackground('MenuTileAlternate', 'gainsboro', 'done'),
    '--started-ground': taskBackground('MenuTileStarted', 'honeydew', 'started'),
    '--locked-ground': taskBackground('MenuTileDisabled', 'lemonchiffon', 'locked'),
  };
}
