import { showGroundPicture } from './groundPicture';
import { readable, type Scheme, schemeNames } from './readable';
import { type StyleVariables, styleVariables } from './style';

/** The look's variables that the office's settings may change. */
const variables: Partial<Record<keyof StyleVariables, string>> = {
  tabstripBackgroundColor: '--tabs',
  tabstripIconColor: '--tabs-icon',
  navbarBackgroundColor: '--navbar',
  navbarTextColor: '--navbar-text',
  fieldColor: '--field',
  labelColor: '--label',
  textColor: '--text',
  sectionColor: '--section',
  sectionBorderColor: '--section-border',
  currentBackgroundColor: '--banner',
  currentTextColor: '--banner-text',
  buttonBackgroundColor: '--button',
  buttonSelectedColor: '--button-selected',
  buttonHighlightColor: '--highlight',
  backgroundColor: '--ground',
};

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
  const chosen = styleVariables();
  const root = document.documentElement;
  for (const [name, variable] of Object.entries(variables)) {
    const value = chosen[name as keyof StyleVariables];
    root.style.setProperty(variable, value !== 'inherit' && isColour(value) ? value : '');
  }
  const drawn = getComputedStyle(root);
  const scheme = Object.fromEntries(schemeNames.map((name) => [name, hexOf(drawn.getPropertyValue(`--${name}`))]));
  for (const [name, colour] of Object.entries(readable(scheme as Scheme))) root.style.setProperty(`--${name}`, colour);
  void showGroundPicture(chosen.backgroundImage === 'inherit' ? '' : chosen.backgroundImage);
}
