/*
 * Builds colour schemes from short strings, sends them through makeColoursReadable and looks at
 * the result in two ways. Schemes that work must keep their adjustable colours, and difficult ones
 * must end with a contrast of at least 4.5 for each text on each background it is listed with.
 * Both ways start from createScheme, which varies the adjustable names and gives the rest the same
 * fixed colours each time.
 */
import { expect, test } from 'vitest';
import { contrast } from '#values/contrast';
import { type ColourScheme, colourNames, makeColoursReadable } from './readableColours';

/** The colours from "banner-work" on, without their "#". No setting changes them. */
const fixedColours = 'cdeed8 66757f c9ecfb 136c41 e3f4ea 8a4b00 fff1d9 566675 e8ecf0 b3261e fde9e7'.split(' ');
/**
 * This relies on the order of colourNames: the 11 fixed colours belong to its last 11 names, in
 * the same order, which leaves the first 15 of 26 here. A new name in the list shifts this split.
 */
const adjustableNames = colourNames.slice(0, -fixedColours.length);

/** If there are too few colours, they are repeated. */
function createScheme(chosenColours: string): ColourScheme {
  const chosen = chosenColours.split(' ');
  const colours = [...adjustableNames.map((_, index) => chosen[index % chosen.length]), ...fixedColours];
  return Object.fromEntries(colourNames.map((name, index) => [name, `#${colours[index]}`])) as ColourScheme;
}

/**
 * There are 14 colours for 15 adjustable names, so the last one, "section-border", gets the first
 * colour again.
 */
const standardColours =
  '0f3d66 ffffff ffffff 4a5b6b eef2f5 ffffff 16222e 16222e 566675 0b66c3 0a4f97 ffffff d6e9fb 123048';
const darkColours = '000000 ffffff 000000 cccccc 101010 202020 ffffff ffffff cccccc 88bbff aaddff 000000 303030 ffffff';

/** The dark colours, but with the standard blue of the buttons, which can't be read on dark cards. */
const darkWithBlueButtons = darkColours.replace('88bbff', '0b66c3');

/**
 * Only adjustable names are compared. The colours of the states may differ without being reported,
 * since ink and background change places under light text.
 */
const findReplacedColours = (colours: string) => {
  const chosen = createScheme(colours);
  const shown = makeColoursReadable(createScheme(colours));
  return adjustableNames.filter((name) => shown[name] !== chosen[name]);
};

test('the app has the colours that were chosen, except for one that can not be read', () => {
  const schemes = [standardColours, darkColours, darkWithBlueButtons];
  expect(schemes.map(findReplacedColours)).toEqual([[], [], ['button']]);
  expect(makeColoursReadable(createScheme(standardColours))).toMatchObject(createScheme(standardColours));
});

/** Every combination that the app shows: the colour of a text, and the colour behind it. */
const textsOnBackgrounds = `navbar-text/navbar tabs-icon/tabs tabs-current/tabs text/section text/ground label/section label/ground
  text/selected label/selected button/selected button/section field/field-ground highlight/button highlight/button-selected banner-text/banner title/ground
  banner-text/banner-work placeholder/field-ground text/unpriced-ground text/done-ground done/done-ground done/section
  text/started-ground started/section text/locked-ground locked/locked-ground problem/problem-ground problem/section`;

// A row with one colour gives every adjustable name that colour, so text and background start out
// identical. The first two rows are full schemes with one text colour for several backgrounds.
test.each([
  '1e5aa0 ffffff 1e5aa0 ffffff 789cc6 4b7bb3 ffffff e9eff6 e9eff6 4b7bb3 e9eff6 ffffff 4b7bb3 e9eff6',
  'ffc800 000000 ffc800 000000 ffde66 ffd333 000000 000000 000000 ffd333 000000 000000 ffd333 000000',
  'ffffff',
  '000000',
  '777777',
])('every text can be read when the office has chosen the colours %s', (colours) => {
  const shown = makeColoursReadable(createScheme(colours));
  const unreadable = textsOnBackgrounds.split(/\s+/).filter((pair) => {
    const [textColour, background] = pair.split('/').map((name) => shown[name]) as [string, string];
    return contrast(textColour, background) < 4.5;
  });
  // Comparing with an empty list, instead of counting, makes a failure name the pairs that are too
  // faint.
  expect(unreadable).toEqual([]);
});
