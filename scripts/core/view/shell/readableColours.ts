import { BLACK, contrast, ensureContrast, mixColours, WHITE } from '#values/contrast';

/**
 * The names of the colours as the style sheets use them, such as `--navbar`. A "ground" is a background, and "ground"
 * alone is that of the page. "section" is the background of cards, and "highlight" the text on buttons.
 */
export const colourNames = [
  'navbar',
  'navbar-text',
  'tabs',
  'tabs-icon',
  'ground',
  'section',
  'text',
  'field',
  'label',
  'button',
  'button-selected',
  'highlight',
  'banner',
  'banner-text',
  'section-border',
  'banner-work',
  'placeholder',
  'unpriced-ground',
  'done',
  'done-ground',
  'started',
  'started-ground',
  'locked',
  'locked-ground',
  'problem',
  'problem-ground',
] as const;

/** Such as `{ navbar: '#0f3d66' }`. */
export type ColourScheme = Record<(typeof colourNames)[number], string>;

/** The colour can be that of a text or of a background. */
const isReadableOn = (colour: string, otherColours: readonly string[], minContrast = 4.5): boolean =>
  otherColours.every((other) => contrast(colour, other) >= minContrast);

const blackOrWhiteOn = (background: string): string =>
  contrast(BLACK, background) > contrast(WHITE, background) ? BLACK : WHITE;

/**
 * The ink is the colour for the name and the icon of the state. By default, the ink is dark, and the background of the
 * rows (`-ground`) is light. If the office has chosen light text, the dark colour becomes the background, and the light
 * one the ink.
 */
function adaptStateColours(
  state: 'done' | 'started' | 'locked' | 'problem',
  chosen: ColourScheme,
  { text, card }: { text: string; card: string },
): Record<string, string> {
  const stateColour = chosen[state];
  const lightBackground = chosen[`${state}-ground`];
  const isTextDark = isReadableOn(lightBackground, [text], 3);
  const [ink, background] = isTextDark ? [stateColour, lightBackground] : [lightBackground, stateColour];
  const readableBackground = ensureContrast(background, [text]);
  const surfaces = [card, readableBackground];
  const isInkReadable = isReadableOn(ensureContrast(ink, surfaces), surfaces);
  // If no shade of the ink is readable on both surfaces, the rows get the same background as all other rows.
  const rowBackground = isInkReadable ? readableBackground : card;
  return { [state]: ensureContrast(ink, [card, rowBackground]), [`${state}-ground`]: rowBackground };
}

/**
 * Without this, a user who gives buttons and cards the same colour by mistake couldn't find the settings to undo it.
 */
export function makeColoursReadable(chosen: ColourScheme): Record<string, string> {
  const chosenTexts = [chosen.text, chosen.label];
  // If texts on the cards are almost readable, change the colour of the cards a little. Otherwise, change the texts.
  const isAlmostReadable = isReadableOn(chosen.section, chosenTexts, 3);
  const card = isAlmostReadable ? ensureContrast(chosen.section, chosenTexts) : chosen.section;
  const text = ensureContrast(chosen.text, [card]);
  const label = ensureContrast(chosen.label, [card]);
  const button = ensureContrast(chosen.button, [card]);
  const textsOnCards = [text, label, button];
  const pageBackground = ensureContrast(chosen.ground, [text, label]);
  // The text on buttons becomes black or white. If it were only just readable, the buttons would look disabled.
  const buttonText = isReadableOn(chosen.highlight, [button]) ? chosen.highlight : blackOrWhiteOn(button);
  const tabs = ensureContrast(chosen.tabs, [chosen['tabs-icon']]);
  const field = ensureContrast(chosen.field, [card]);
  const fieldGround = isReadableOn(field, [WHITE]) ? WHITE : card;
  const bannerText = ensureContrast(chosen['banner-text'], [chosen.banner]);
  // Selected rows have a light shade of the buttons' colour.
  const buttonTint = mixColours(card, button, 0.16);
  const selected = isReadableOn(buttonTint, textsOnCards)
    ? buttonTint
    : ensureContrast(mixColours(card, blackOrWhiteOn(text), 0.2), textsOnCards);
  return {
    ...chosen,
    section: card,
    ...adaptStateColours('done', chosen, { text, card }),
    ...adaptStateColours('started', chosen, { text, card }),
    ...adaptStateColours('locked', chosen, { text, card }),
    ...adaptStateColours('problem', chosen, { text, card }),
    'unpriced-ground': ensureContrast(chosen['unpriced-ground'], [text]),
    text,
    label,
    button,
    highlight: buttonText,
    tabs,
    field,
    ground: isReadableOn(pageBackground, [text, label]) ? pageBackground : card,
    navbar: ensureContrast(chosen.navbar, [chosen['navbar-text']]),
    selected,
    title: ensureContrast(chosen.navbar, [card, pageBackground]),
    'banner-text': bannerText,
    'banner-work': ensureContrast(chosen['banner-work'], [bannerText]),
    'button-selected': ensureContrast(chosen['button-selected'], [buttonText]),
    'tabs-current': isReadableOn(button, [tabs]) ? button : chosen['tabs-icon'],
    'field-ground': fieldGround,
    placeholder: ensureContrast(chosen.placeholder, [fieldGround]),
  };
}
