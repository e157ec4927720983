/*
 * Turns the name of a theme and a palette text into values for the settings that the theme
 * controls. The theme's line in the palette gives one base colour. Its brightness decides between
 * black and white text, and the areas get lighter mixes of it. An unknown name gives an empty
 * result, so no setting is overridden.
 */
import { formatHexColour } from '#values/contrast';

type Rgb = [red: number, green: number, blue: number];

/**
 * Moves each channel the given percentage of the way to 256 and cuts off the fraction: 30 at 20
 * percent is 30 + 45.2, which becomes 75 or "4b". Below 100 percent the result stays under 256, so
 * it fits into two hex digits.
 */
const lighten = (colour: Rgb, percent: number): string =>
  formatHexColour(colour.map((part) => Math.trunc(part + ((256 - part) * percent) / 100)));

/** The palette has a line such as "Blue:#1E5AA0" for each theme. */
const THEME_LINE = /^[^:]*:\s*#?([\da-f]{2})([\da-f]{2})([\da-f]{2})/i;

function findThemeColour(theme: string, palette: string): Rgb | undefined {
  const line = palette.split('\n').find((text) => text.startsWith(theme) && text.includes(':'));
  // Every text starts with an empty one, so without the check of `theme` an empty name would
  // select the first line with a colon.
  const match = theme && line && THEME_LINE.exec(line);
  return match ? (match.slice(1).map((digits) => Number.parseInt(digits, 16)) as Rgb) : undefined;
}

export function themeSettings(theme: string, palette: string): Record<string, string> {
  const colour = findThemeColour(theme, palette);
  if (!colour) return {};
  const [red, green, blue] = colour;
  // Weight the colour channels, because green looks brighter than red, and red brighter than blue.
  const brightness = Math.sqrt(0.241 * red ** 2 + 0.691 * green ** 2 + 0.068 * blue ** 2);
  // The weights add up to 1, so the brightness runs from 0 to 255. "#1E5AA0" has about 87 and gets
  // white text, "#FFC800" has about 208 and gets black text.
  const isLight = brightness >= 130;
  const textColour = isLight ? 'black' : 'white';
  const detailColour = isLight ? 'black' : lighten(colour, 90);
  const areaColour = lighten(colour, 20);
  // `ValidateField` is pale red, but pale blue if red outweighs the other two channels together,
  // as in "#FFC800" with 255 > 200 + 0.
  return {
    TabstripBackground: formatHexColour(colour),
    TabstripIcon: textColour,
    TabstripText: textColour,
    NavigationBarBackground: formatHexColour(colour),
    NavigationBarText: textColour,
    Field: detailColour,
    Label: detailColour,
    Text: textColour,
    SectionBackground: areaColour,
    SectionBorder: detailColour,
    CurrentBackground: areaColour,
    CurrentText: detailColour,
    ButtonBackground: areaColour,
    ButtonSelected: detailColour,
    ButtonHighlight: textColour,
    MenuTileBackground: areaColour,
    MenuTileIcon: textColour,
    MenuTileText: textColour,
    MenuTileAlternate: lighten(colour, 5),
    MenuTileStarted: lighten(colour, 70),
    MenuTileDisabled: lighten(colour, 60),
    BackgroundType: 'Color',
    BackgroundColor: lighten(colour, 40),
    ValidateField: red > green + blue ? '#e3e3ff' : '#ffe3e3',
  };
}
