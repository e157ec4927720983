/*
 * Checks from two sides that readable repairs only what it must. Colours that go together come
 * back unchanged, or with just the one misfit replaced, while clashing schemes must come back with
 * each listed word at a contrast of 3 or more to its ground. Schemes are short strings of hex
 * colours, which schemeOf spreads over the names.
 */
import { expect, test } from 'vitest';
import { contrast } from '#values/contrast';
import { readable, type Scheme, schemeNames } from './readable';

/**
 * Too few colours start over: with 14 of them, the name at place 14, "section-border", takes
 * colour 0 again, and a single colour fills every name.
 */
const schemeOf = (colours: string): Scheme =>
  Object.fromEntries(
    schemeNames.map((name, place) => [name, `#${colours.split(' ').at(place % colours.split(' ').length)}`]),
  ) as Scheme;

const usual = '0f3d66 ffffff ffffff 4a5b6b eef2f5 ffffff 16222e 16222e 566675 0b66c3 0a4f97 ffffff d6e9fb 123048';
const night = '000000 ffffff 000000 cccccc 101010 202020 ffffff ffffff cccccc 88bbff aaddff 000000 303030 ffffff';

/** All of it can be read, but for the usual blue of the buttons on dark cards. */
const blueButtons = night.replace('88bbff', '0b66c3');

test('one colour that does not fit is the only one that changes', () => {
  const { button, 'tabs-current': _, ...others } = readable(schemeOf(blueButtons));
  const { button: chosen, ...asChosen } = schemeOf(blueButtons);
  expect(others).toMatchObject(asChosen);
  expect(button).not.toBe(chosen);
});

test.each([usual, night])('colours that go together stay as they are: %s', (colours) => {
  // The result also holds "title", "tabs-current" and "field-ground", which the chosen scheme
  // lacks; toMatchObject lets such extra names pass.
  expect(readable(schemeOf(colours))).toMatchObject(schemeOf(colours));
});

const pairs = `navbar-text/navbar tabs-icon/tabs tabs-current/tabs text/section text/ground label/section label/ground
  button/section field/field-ground highlight/button highlight/button-selected banner-text/banner title/ground`;

test.each([
  '1e5aa0 ffffff 1e5aa0 ffffff 789cc6 4b7bb3 ffffff e9eff6 e9eff6 4b7bb3 e9eff6 ffffff 4b7bb3 e9eff6',
  'ffc800 000000 ffc800 000000 ffde66 ffd333 000000 000000 000000 ffd333 000000 000000 ffd333 000000',
  'ffffff',
  '000000',
  '777777',
])('all words can be read with %s', (colours) => {
  const drawn = readable(schemeOf(colours));
  const faint = pairs
    .split(/\s+/)
    .filter((pair) => contrast(...(pair.split('/').map((name) => drawn[name]) as [string, string])) < 3);
  expect(faint).toEqual([]);
});
