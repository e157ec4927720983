import { expect, test } from 'vitest';
import { contrast } from '#values/contrast';
import { type ColourScheme, colourNames, makeReadable } from './readableColours';

/** The app's own: from "banner-work" on, no setting changes them. */
const fixed = 'cdeed8 66757f c9ecfb 136c41 e3f4ea 8a4b00 fff1d9 566675 e8ecf0 b3261e fde9e7'.split(' ');
const chosenNames = colourNames.slice(0, -fixed.length);

function schemeOf(colours: string): ColourScheme {
  const list = colours.split(' ');
  const all = [...chosenNames.map((_, place) => list[place % list.length]), ...fixed];
  return Object.fromEntries(colourNames.map((name, place) => [name, `#${all[place]}`])) as ColourScheme;
}

const usual = '0f3d66 ffffff ffffff 4a5b6b eef2f5 ffffff 16222e 16222e 566675 0b66c3 0a4f97 ffffff d6e9fb 123048';
const night = '000000 ffffff 000000 cccccc 101010 202020 ffffff ffffff cccccc 88bbff aaddff 000000 303030 ffffff';

/** All of it can be read, but for the usual blue of the buttons on dark cards. */
const blueButtons = night.replace('88bbff', '0b66c3');

const changed = (colours: string) => {
  const [chosen, shown] = [schemeOf(colours), makeReadable(schemeOf(colours))];
  return chosenNames.filter((name) => shown[name] !== chosen[name]);
};

test('colours are shown as chosen, but for one that does not fit', () => {
  expect([usual, night, blueButtons].map(changed)).toEqual([[], [], ['button']]);
  expect(makeReadable(schemeOf(usual))).toMatchObject(schemeOf(usual));
});

const pairs = `navbar-text/navbar tabs-icon/tabs tabs-current/tabs text/section text/ground label/section label/ground
  text/selected label/selected button/selected button/section field/field-ground highlight/button highlight/button-selected banner-text/banner title/ground
  banner-text/banner-work placeholder/field-ground text/unpriced-ground text/done-ground done/done-ground done/section
  text/started-ground started/section text/locked-ground locked/locked-ground problem/problem-ground problem/section`;

test.each([
  '1e5aa0 ffffff 1e5aa0 ffffff 789cc6 4b7bb3 ffffff e9eff6 e9eff6 4b7bb3 e9eff6 ffffff 4b7bb3 e9eff6',
  'ffc800 000000 ffc800 000000 ffde66 ffd333 000000 000000 000000 ffd333 000000 000000 ffd333 000000',
  'ffffff',
  '000000',
  '777777',
])('all words can be read with %s', (colours) => {
  const drawn = makeReadable(schemeOf(colours));
  const faint = pairs
    .split(/\s+/)
    .filter((pair) => contrast(...(pair.split('/').map((name) => drawn[name]) as [string, string])) < 4.5);
  expect(faint).toEqual([]);
});
