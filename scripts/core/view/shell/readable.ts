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
] as const;

/** The look's colours, by the names of their style variables. */
export type Scheme = Record<(typeof schemeNames)[number], string>;

/** Fainter words can't be read at all. */
const LEAST = 3;

const isSeen = (colour: string, others: readonly string[]): boolean =>
  others.every((other) => contrast(colour, other) >= LEAST);

const seen = (colour: string, others: readonly string[]): string =>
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
  return {
    ...chosen,
    text,
    label,
    button,
    highlight,
    tabs,
    field,
    ground: isSeen(ground, [text, label]) ? ground : section,
    navbar: seen(chosen.navbar, [chosen['navbar-text']]),
    title: seen(chosen.navbar, [section, ground]),
    'banner-text': seen(chosen['banner-text'], [chosen.banner]),
    'button-selected': seen(chosen['button-selected'], [highlight]),
    'tabs-current': isSeen(button, [tabs]) ? button : chosen['tabs-icon'],
    'field-ground': isSeen(field, [WHITE]) ? WHITE : section,
  };
}
