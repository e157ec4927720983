import { BLACK, contrast, ensureContrast, mixColours, WHITE } from '#values/contrast';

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

/** The look's colours, by the names of their style variables. */
export type ColourScheme = Record<(typeof colourNames)[number], string>;

const isSeen = (colour: string, others: readonly string[], least = 4.5): boolean =>
  others.every((other) => contrast(colour, other) >= least);

const plainOn = (ground: string): string => (contrast(BLACK, ground) > contrast(WHITE, ground) ? BLACK : WHITE);

/**
 * Colours are shown as they were chosen, but for one that can't be read on its ground: a theme gives buttons and cards one
 * colour, and so may a slip of the thumb, which could then not be undone.
 */
export function makeReadable(chosen: ColourScheme): Record<string, string> {
  const words = [chosen.text, chosen.label];
  // Words that are nearly plain enough need only a shade more behind them.
  const section = isSeen(chosen.section, words, 3) ? ensureContrast(chosen.section, words) : chosen.section;
  const [text, label, button] = [chosen.text, chosen.label, chosen.button].map((ink) =>
    ensureContrast(ink, [section]),
  ) as [string, string, string];
  const ground = ensureContrast(chosen.ground, [text, label]);
  // Greyed by just so much that they can be read, a button's words would look switched off.
  const highlight = isSeen(chosen.highlight, [button]) ? chosen.highlight : plainOn(button);
  const inks = [text, label, button];
  const tint = mixColours(section, button, 0.16);
  const tabs = ensureContrast(chosen.tabs, [chosen['tabs-icon']]);
  const field = ensureContrast(chosen.field, [section]);
  const fieldGround = isSeen(field, [WHITE]) ? WHITE : section;
  const bannerText = ensureContrast(chosen['banner-text'], [chosen.banner]);
  /** Under light words, the colour of a state's own word is its ground. */
  const state = (name: 'done' | 'started' | 'locked' | 'problem') => {
    const [word, behind] = [chosen[name], chosen[`${name}-ground`]];
    const [ink, ground] = isSeen(behind, [text], 3) ? [word, behind] : [behind, word];
    const paper = ensureContrast(ground, [text]);
    const isClear = isSeen(ensureContrast(ink, [section, paper]), [section, paper]);
    return {
      [name]: ensureContrast(ink, [section, isClear ? paper : section]),
      [`${name}-ground`]: isClear ? paper : section,
    };
  };
  return {
    ...chosen,
    section,
    ...state('done'),
    ...state('started'),
    ...state('locked'),
    ...state('problem'),
    'unpriced-ground': ensureContrast(chosen['unpriced-ground'], [text]),
    text,
    label,
    button,
    highlight,
    tabs,
    field,
    ground: isSeen(ground, [text, label]) ? ground : section,
    navbar: ensureContrast(chosen.navbar, [chosen['navbar-text']]),
    selected: isSeen(tint, inks) ? tint : ensureContrast(mixColours(section, plainOn(text), 0.2), inks),
    title: ensureContrast(chosen.navbar, [section, ground]),
    'banner-text': bannerText,
    'banner-work': ensureContrast(chosen['banner-work'], [bannerText]),
    'button-selected': ensureContrast(chosen['button-selected'], [highlight]),
    'tabs-current': isSeen(button, [tabs]) ? button : chosen['tabs-icon'],
    'field-ground': fieldGround,
    placeholder: ensureContrast(chosen.placeholder, [fieldGround]),
  };
}
