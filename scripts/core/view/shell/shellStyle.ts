import { getSetting } from '#session/codes';
import { formatHexColour } from '#values/contrast';
import { showBackgroundPicture } from './backgroundPicture';
import { type ColourScheme, colourNames, makeReadable } from './readableColours';

/** The look's colours, by the settings with which the office may change them. */
const settings: Readonly<Record<string, keyof ColourScheme>> = {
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

/** What is behind the pages: a colour, or a picture on white. */
function background(): { ground: string; picture: string } {
  const isPlain = getSetting('BackgroundType').value === 'Color';
  if (isPlain) return { ground: getSetting('BackgroundColor').value, picture: '' };
  const { value, record } = getSetting('BackgroundImage');
  const image = value || (record.ccode && 'Beach');
  if (!image) return { ground: '', picture: '' };
  return { ground: '#ffffff', picture: image.includes('/') ? image : `include/${image}.png` };
}

/** A setting may hold anything: white words on no colour can't be read, and more than a colour could follow in a style. */
export const isColour = (text: string): boolean => CSS.supports('color', text);

let painter: CanvasRenderingContext2D | null;

/** Any colour of a style sheet as "#rrggbb", as it looks on white. */
export function toHex(colour: string): string {
  painter ??= document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  if (!painter) return colour;
  for (painter.fillStyle of ['white', colour]) painter.fillRect(0, 0, 1, 1);
  return formatHexColour([...painter.getImageData(0, 0, 1, 1).data].slice(0, 3));
}

/** A colour of the look, as it is drawn now. */
export const currentColour = (name: keyof ColourScheme): string =>
  toHex(getComputedStyle(document.documentElement).getPropertyValue(`--${name}`));

/** Draws the app in the colours of the settings; what they leave open keeps its own. */
export function applyStyle(): void {
  const { ground, picture } = background();
  const { style } = document.documentElement;
  const paint = (name: keyof ColourScheme, colour: string) =>
    style.setProperty(`--${name}`, colour !== 'inherit' && isColour(colour) ? colour : '');
  for (const name of colourNames) style.removeProperty(`--${name}`);
  for (const [setting, name] of Object.entries(settings)) paint(name, getSetting(setting).value);
  paint('ground', ground);
  const scheme = Object.fromEntries(colourNames.map((name) => [name, currentColour(name)]));
  for (const [name, colour] of Object.entries(makeReadable(scheme as ColourScheme)))
    style.setProperty(`--${name}`, colour);
  void showBackgroundPicture(picture);
}
