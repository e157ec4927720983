/*
 * Checks two functions that need neither a page nor a database: one derives the colours of a theme
 * from a palette text, the other filters and sorts rows of settings. The theme cases compare with
 * `toMatchObject`, so each names only some of the colours and ignores the rest.
 */
import { expect, test } from 'vitest';
import { arrangeSettings } from './settingsList';
import { themeSettings } from './theme';

/**
 * Covers a Windows line end, a colour without "#" after a space, and a colour with too few digits,
 * which must not count as a theme.
 */
const palette = 'Blue:#1E5AA0\r\nAmber: FFC800\nNight:#000000\nBroken:#12';

test.each([
  ['Blue', { TabstripBackground: '#1e5aa0', Text: 'white', SectionBackground: '#4b7bb3', Field: '#e9eff6' }],
  ['Blue', { MenuTileDisabled: '#a5bdd9', MenuTileAlternate: '#2962a4', MenuTileStarted: '#bccee3' }],
  ['Amber', { Text: 'black', Label: 'black', BackgroundColor: '#ffde66', ValidateField: '#e3e3ff' }],
  ['Night', { ButtonBackground: '#333333', MenuTileAlternate: '#0c0c0c', ValidateField: '#ffe3e3' }],
])('the theme %s sets the colours %o', (theme, colours) =>
  expect(themeSettings(theme, palette)).toMatchObject(colours),
);

test.each(['', 'None', 'blue', 'Broken'])('the name "%s" sets no colours, because it is not a theme', (name) =>
  expect(themeSettings(name, palette)).toEqual({}),
);

test('settings are sorted below their headings, and those for administrators are hidden from others', () => {
  // The sort texts are "10" for A, "1002" for early, "1005" for late, "15" for loose, "20" for B
  // and "2001" for secret. The groups "a" and "A" are the same.
  const rows = [
    ['late', 'Toggle', '', 'a', '05'],
    ['secret', 'Toggle', 'y', 'B', '01'],
    ['loose', 'Toggle', '', 'C', '15'],
    ['B', 'Heading', '', 'B', '20'],
    ['early', 'Combo', '', 'A', '02'],
    ['A', 'Heading', '', 'A', '10'],
  ].map(([ccode = '', cex = '', cmethod = '', cprogramtype = '', csort = '']) => ({
    ccode,
    cex,
    cmethod,
    cprogramtype,
    csort,
  }));
  const listNames = (showAdmin: boolean) => arrangeSettings(rows, showAdmin).map(({ ccode }) => ccode);
  // Without "secret", group B has no settings left, so its heading disappears too.
  expect(listNames(false)).toEqual(['A', 'early', 'late', 'loose']);
  expect(listNames(true)).toEqual(['A', 'early', 'late', 'loose', 'B', 'secret']);
});
