import type { ColourScheme } from '#core/view/shell/readableColours';
import { currentColour, isColour, toHex } from '#core/view/shell/shellStyle';
import { getSetting } from '#session/codes';
import { ensureContrast } from '#values/contrast';

function colourOf(setting: string, usual: string): string {
  const { value } = getSetting(setting);
  return toHex(isColour(value) ? value : usual);
}

/** Tasks are written in the look's own colours. */
const taskGround = (setting: string, usual: string, state: keyof ColourScheme): string =>
  ensureContrast(colourOf(setting, usual), [currentColour('text'), currentColour(state)]);

/** The look's variables that a menu has settings of its own for. */
export function menuColours(): Record<string, string> {
  const text = colourOf('MenuTileText', 'black');
  const ground = ensureContrast(colourOf('MenuTileBackground', '#f4f4f4'), [text]);
  return {
    '--tile-ground': ground,
    '--tile-text': text,
    '--tile-icon': ensureContrast(colourOf('MenuTileIcon', 'black'), [ground]),
    '--section': taskGround('MenuTileBackground', '#f4f4f4', 'label'),
    '--done-ground': taskGround('MenuTileAlternate', 'gainsboro', 'done'),
    '--started-ground': taskGround('MenuTileStarted', 'honeydew', 'started'),
    '--locked-ground': taskGround('MenuTileDisabled', 'lemonchiffon', 'locked'),
  };
}
