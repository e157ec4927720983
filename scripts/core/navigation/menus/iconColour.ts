import { getSetting } from '#session/codes';

interface IconColour {
  /** A class of the palette, "listViewIconColour0" to "listViewIconColour36"; empty for the usual colour. */
  paletteClass: string;
  /** A colour of the office's own, such as "#b3261e". */
  customColour: string;
}

/** The colour that the office gave an entry's icon (`cdefapply`); nothing while all icons look alike. */
export function iconColour(colour: string): IconColour | undefined {
  const style = getSetting('ListViewIconStyle').value;
  if (style !== 'Icons' || getSetting('ListViewIconColour').value === 'Single') return undefined;
  if (!colour.startsWith('#')) return { paletteClass: colour && `listViewIconColour${colour}`, customColour: '' };
  return { paletteClass: '', customColour: /^#[\da-f]{3,8}$/i.test(colour) ? colour : '' };
}

/** The palette: equally dark, so that each can be read on a card, and neighbours far apart. */
export const paletteStyles = (): string =>
  Array.from({ length: 37 }, (_, number) => {
    const hue = Math.round(number * 137.5) % 360;
    const name = `.listViewIconColour${number}`;
    return `${name}.icon,${name} .icon{color:oklch(0.48 0.14 ${hue})}`;
  }).join('');
