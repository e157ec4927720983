import type { ColourScheme } from '#core/view/shell/readableColours';
import { currentColour, isColour, toHexColour } from '#core/view/shell/shellStyle';
import { getSetting } from '#session/codes';
import { ensureContrast } from '#values/contrast';

function colourOf(setting: string, defaultColour: string): string {
  const { value } = getSetting(setting);
  return toHexColour(isColour(value) ? value : defaultColour);
}

/**
 * Returns the background colour for tasks in one state, such as "done". The office chooses it in a setting. If the
 * texts of a task couldn't be read on it, it is changed until they can.
 */
const taskBackground = (setting: string, defaultColour: string, state: keyof ColourScheme): string =>
  ensureContrast(colourOf(setting, defaultColour), [currentColour('text'), currentColour(state)]);

/** Returns the colours of the menu as CSS variables. The office can choose them in its settings. */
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
