import { apart, isReadable, paled, WHITE } from '#values/contrast';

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

/** Pale cards and dark words, in the hues that were chosen. */
function paledScheme(scheme: Scheme): Scheme {
  const [section, ground, banner] = [
    paled(scheme.section, 19.5),
    paled(scheme.ground, 17.5),
    paled(scheme.banner, 15.5),
  ];
  const ink = (colour: string, least?: number) => apart(colour, [section, ground, banner], least);
  const [text, field, label, button] = [
    ink(scheme.text, 11),
    ink(scheme.field, 11),
    ink(scheme.label),
    ink(scheme.button),
  ];
  const border = apart(scheme['section-border'], [section], 1.3);
  return {
    ...scheme,
    'section-border': border,
    section,
    ground,
    banner,
    text,
    field,
    label,
    button,
    'banner-text': ink(scheme['banner-text'], 9),
  };
}

/**
 * Whatever colours were chosen, the words can be read: a theme gives buttons and cards one colour, and so may a slip of
 * the thumb, which could then not be undone. Colours that go together stay exactly as they are.
 */
export function readable(chosen: Scheme): Record<string, string> {
  const isGood = isReadable([chosen.text, chosen.label, chosen.button], [chosen.section, chosen.ground]);
  const scheme = isGood ? chosen : paledScheme(chosen);
  const { section, button } = scheme;
  const highlight = isReadable([scheme.highlight], [button]) ? scheme.highlight : apart(scheme.highlight, [button], 21);
  const tabs = apart(scheme.tabs, [scheme['tabs-icon']]);
  const field = apart(scheme.field, [section]);
  return {
    ...scheme,
    highlight,
    tabs,
    field,
    navbar: apart(scheme.navbar, [scheme['navbar-text']]),
    title: apart(scheme.navbar, [section, scheme.ground]),
    'banner-text': apart(scheme['banner-text'], [scheme.banner]),
    'button-selected': isReadable([highlight], [scheme['button-selected']])
      ? scheme['button-selected']
      : apart(button, [highlight], 8),
    'tabs-current': isReadable([button], [tabs]) ? button : scheme['tabs-icon'],
    'field-ground': isReadable([field], [WHITE]) ? WHITE : section,
  };
}
