import { getSetting } from '#session/codes';

interface IconColour {
  /** A CSS class of the palette, such as "listViewIconColour7", or an empty text for the usual colour. */
  paletteClass: string;
  customColour: string;
}

/**
 * The office has entered the number of a colour in the palette, or a colour such as "#b3261e". Returns undefined if the
 * settings allow no coloured icons.
 */
export function getIconColour(colour: string): IconColour | undefined {
  const style = getSetting('ListViewIconStyle').value;
  if (style !== 'Icons' || getSetting('ListViewIconColour').value === 'Single') return undefined;
  if (!colour.startsWith('#')) return { paletteClass: colour && `listViewIconColour${colour}`, customColour: '' };
  const isHexColour = /^#[\da-f]{3,8}$/i.test(colour);
  return { paletteClass: '', customColour: isHexColour ? colour : '' };
}

/**
 * All colours are dark enough to be read on a white card. Neighbours differ a lot, because each hue is the golden angle
 * (137.5°) away from the one before.
 */
export const paletteStyles = (): string =>
  Array.from({ length: 37 }, (_, number) => {
    const hue = Math.round(number * 137.5) % 360;
    const name = `.listViewIconColour${number}`;
    return `${name}.icon,${name} .icon{color:oklch(0.48 0.14 ${hue})}`;
  }).join('');
