import { getSetting } from '#session/codes';
import { showGroundPicture } from './groundPicture';
import { readable, type Scheme, schemeNames } from './readable';

/** The settings by which the office may change the look's colours. */
const settings: Record<Exclude<keyof Scheme, 'ground'>, string> = {
  tabs: 'TabstripBackground',
  'tabs-icon': 'TabstripIcon',
  navbar: 'NavigationBarBackground',
  'navbar-text': 'NavigationBarText',
  field: 'Field',
  label: 'Label',
  text: 'Text',
  section: 'SectionBackground',
  'section-border': 'SectionBorder',
  banner: 'CurrentBackground',
  'banner-text': 'CurrentText',
  button: 'ButtonBackground',
  'button-selected': 'ButtonSelected',
  highlight: 'ButtonHighlight',
};

/** What is behind the pages: a colour, or a picture on white. */
function background(): { ground: string; picture: string } {
  const isPlain = getSetting('BackgroundType').value === 'Color';
  if (isPlain) return { ground: getSetting('BackgroundColor').value, picture: '' };
  const image = getSetting('BackgroundImage').value;
  if (!image) return { ground: '', picture: '' };
  return { ground: '#ffffff', picture: image.includes('/') ? image : `include/${image}.png` };
}

/** A setting may hold anything: white words on no colour can't be read, and more than a colour could follow in a style. */
export const isColour = (text: string): boolean => CSS.supports('color', text);

let painter: CanvasRenderingContext2D | null;

/** Any colour of a style sheet as "#rrggbb", as it looks on white. */
export function hexOf(colour: string): string {
  painter ??= document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  if (!painter) return colour;
  for (painter.fillStyle of ['white', colour]) painter.fillRect(0, 0, 1, 1);
  const channels = [...painter.getImageData(0, 0, 1, 1).data].slice(0, 3);
  return `#${channels.map((c) => c.toString(16).padStart(2, '0')).join('')}`;
}

/** Draws the app in the colours of the settings; what they leave open keeps its own. */
export function applyStyle(): void {
  const { ground, picture } = background();
  const root = document.documentElement;
  for (const name of schemeNames) {
    const value = name === 'ground' ? ground : getSetting(settings[name]).value;
    root.style.setProperty(`--${name}`, value !== 'inherit' && isColour(value) ? value : '');
  }
  const drawn = getComputedStyle(root);
  const scheme = Object.fromEntries(schemeNames.map((name) => [name, hexOf(drawn.getPropertyValue(`--${name}`))]));
  for (const [name, colour] of Object.entries(readable(scheme as Scheme))) root.style.setProperty(`--${name}`, colour);
  void showGroundPicture(picture);
}
