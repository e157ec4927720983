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
  backgroundImage: '--ground-image',
};

/** A picture's address, written so that it can't end the declaration it stands in; nothing where it is none. */
function picture(address: string): string {
  try {
    return `url("${new URL(address, document.baseURI).href}")`;
  } catch {
    return '';
  }
}

/** A setting may hold anything: white words on no colour can't be read, and more than a colour could follow in a style. */
export const isColour = (text: string): boolean => CSS.supports('color', text);

/** Draws the app in the colours of the settings; what they leave open keeps its own. */
export function applyStyle(): void {
  const chosen = styleVariables();
  const root = document.documentElement.style;
  for (const [name, variable] of Object.entries(variables)) {
    const value = chosen[name as keyof StyleVariables];
    const isPicture = name === 'backgroundImage';
    if (value === 'inherit' || !(isPicture || isColour(value))) root.removeProperty(variable);
    else root.setProperty(variable, isPicture ? picture(value) : value);
  }
}
