import { apart, contrast, WHITE } from '#values/contrast';

export const schemeNames = [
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
export type Scheme = Record<(typeof schemeNames)[number], string>;

/** Fainter words can't be read at all. */
const LEAST = 3;

const isSeen = (colour: string, others: readonly string[]): boolean =>
  others.every((other) => contrast(colour, other) >= LEAST);

/** The colour itself, where it can be told from the others. */
export const seen = (colour: string, others: readonly string[]): string =>
  isSeen(colour, others) ? colour : apart(colour, others);

/**
 * Colours are shown as they were chosen, but for one that can't be read on its ground: a theme gives buttons and cards one
 * colour, and so may a slip of the thumb, which could then not be undone.
 */
export function readable(chosen: Scheme): Record<string, string> {
  const { section } = chosen;
  const [text, label, button] = [chosen.text, chosen.label, chosen.button].map((ink) => seen(ink, [section])) as [
    string,
    string,
    string,
  ];
  const ground = seen(chosen.ground, [text, label]);
  const highlight = seen(chosen.highlight, [button]);
  const tabs = seen(chosen.tabs, [chosen['tabs-icon']]);
  const field = seen(chosen.field, [section]);
  const fieldGround = isSeen(field, [WHITE]) ? WHITE : section;
  const bannerText = seen(chosen['banner-text'], [chosen.banner]);
  /** Under light words, the colour of a state's own word is its ground. */
  const state = (name: 'done' | 'started' | 'locked' | 'problem') => {
    const [word, behind] = [chosen[name], chosen[`${name}-ground`]];
    const [ink, paper] = isSeen(behind, [text]) ? [word, behind] : [behind, word];
    return { [name]: seen(ink, [section, paper]), [`${name}-ground`]: paper };
  };
  return {
    ...chosen,
    ...state('done'),
    ...state('started'),
    ...state('locked'),
    ...state('problem'),
    'unpriced-ground': seen(chosen['unpriced-ground'], [text]),
    text,
    label,
    button,
    highlight,
    tabs,
    field,
    ground: isSeen(ground, [text, label]) ? ground : section,
    navbar: seen(chosen.navbar, [chosen['navbar-text']]),
    title: seen(chosen.navbar, [section, ground]),
    'banner-text': bannerText,
    'banner-work': seen(chosen['banner-work'], [bannerText]),
    'button-selected': seen(chosen['button-selected'], [highlight]),
    'tabs-current': isSeen(button, [tabs]) ? button : chosen['tabs-icon'],
    'field-ground': fieldGround,
    placeholder: seen(chosen.placeholder, [fieldGround]),
  };
}
