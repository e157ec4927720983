import { getSetting } from '#session/codes';
import { formatHexColour } from '#values/contrast';
import { showBackgroundPicture } from './backgroundPicture';
import { type ColourScheme, colourNames, makeColoursReadable } from './readableColours';

const colourSettings: Readonly<Record<string, keyof ColourScheme>> = {
  TabstripBackground: 'tabs',
  TabstripIcon: 'tabs-icon',
  NavigationBarBackground: 'navbar',
  NavigationBarText: 'navbar-text',
  Field: 'field',
  Label: 'label',
  Text: 'text',
  SectionBackground: 'section',
  SectionBorder: 'section-border',
  CurrentBackground: 'banner',
  CurrentText: 'banner-text',
  ButtonBackground: 'button',
  ButtonSelected: 'button-selected',
  ButtonHighlight: 'highlight',
};

function getBackground(): { colour: string; picture: string } {
  const isPlainColour = getSetting('BackgroundType').value === 'Color';
  if (isPlainColour) return { colour: getSetting('BackgroundColor').value, picture: '' };
  const { value, record } = getSetting('BackgroundImage');
  const hasSetting = !!record.ccode;
  const image = value || (hasSetting && 'Beach');
  if (!image) return { colour: '', picture: '' };
  const isAddress = image.includes('/');
  return { colour: '#ffffff', picture: isAddress ? image : `include/${image}.png` };
}

/**
 * A setting may contain any text instead of a colour. Unchecked, it could leave a white text without a dark background,
 * or add further styles after the colour.
 */
export const isColour = (text: string): boolean => CSS.supports('color', text);

let canvas: CanvasRenderingContext2D | null;

/** A transparent colour is converted as it looks on white. */
export function toHexColour(colour: string): string {
  canvas ??= document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  if (!canvas) return colour;
  for (const layer of ['white', colour]) {
    canvas.fillStyle = layer;
    canvas.fillRect(0, 0, 1, 1);
  }
  const redGreenBlueAlpha = [...canvas.getImageData(0, 0, 1, 1).data];
  return formatHexColour(redGreenBlueAlpha.slice(0, 3));
}

export const currentColour = (name: keyof ColourScheme): string =>
  toHexColour(getComputedStyle(document.documentElement).getPropertyValue(`--${name}`));

export function applyStyle(): void {
  const { colour: backgroundColour, picture } = getBackground();
  const { style } = document.documentElement;
  const setColour = (name: keyof ColourScheme, colour: string) => {
    const isValid = colour !== 'inherit' && isColour(colour);
    // An empty text removes the property, so that the style sheet's default applies. "inherit" means the same.
    style.setProperty(`--${name}`, isValid ? colour : '');
  };
  for (const name of colourNames) style.removeProperty(`--${name}`);
  for (const [setting, name] of Object.entries(colourSettings)) setColour(name, getSetting(setting).value);
  setColour('ground', backgroundColour);
  // These are the chosen and the default colours together. Some of them may not be readable on each other.
  const scheme = Object.fromEntries(colourNames.map((name) => [name, currentColour(name)])) as ColourScheme;
  for (const [name, colour] of Object.entries(makeColoursReadable(scheme))) style.setProperty(`--${name}`, colour);
  void showBackgroundPicture(picture);
}
