import { hexOf, isColour } from '#core/view/shell/shellStyle';
import { getSetting } from '#session/codes';
import { apart, paled } from '#values/contrast';

function colourOf(setting: string, usual: string): string {
  const { value } = getSetting(setting);
  return hexOf(isColour(value) ? value : usual);
}

/** Tasks are written in the look's own dark colours, so the ground of each state has to be pale. */
const taskGround = (setting: string, usual: string): string => paled(colourOf(setting, usual), 17);

/** The look's variables that a menu has settings of its own for. */
export function menuColours(): Record<string, string> {
  const text = colourOf('MenuTileText', 'black');
  const ground = apart(colourOf('MenuTileBackground', '#f4f4f4'), [text]);
  return {
    '--tile-ground': ground,
    '--tile-text': text,
    '--tile-icon': apart(colourOf('MenuTileIcon', 'black'), [ground], 3),
    '--section': taskGround('MenuTileBackground', '#f4f4f4'),
    '--done-ground': taskGround('MenuTileAlternate', 'gainsboro'),
    '--started-ground': taskGround('MenuTileStarted', 'honeydew'),
    '--locked-ground': taskGround('MenuTileDisabled', 'lemonchiffon'),
  };
}
