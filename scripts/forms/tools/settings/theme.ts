import { formatHexColour } from '#values/contrast';

type Rgb = [red: number, green: number, blue: number];

const tint = (colour: Rgb, percent: number): string =>
  formatHexColour(colour.map((c) => Math.trunc(c + ((256 - c) * percent) / 100)));

/** A palette has a line "Name:#RRGGBB" for each theme. */
function colourOf(theme: string, palette: string): Rgb | undefined {
  const line = palette.split('\n').find((text) => text.startsWith(theme) && text.includes(':'));
  const pairs = theme && line && /^[^:]*:\s*#?([\da-f]{2})([\da-f]{2})([\da-f]{2})/i.exec(line);
  return pairs ? (pairs.slice(1).map((pair) => Number.parseInt(pair, 16)) as Rgb) : undefined;
}

/** The settings that a theme decides, all from its one colour; none for a theme that the palette lacks. */
export function themeSettings(theme: string, palette: string): Record<string, string> {
  const colour = colourOf(theme, palette);
  if (!colour) return {};
  const [red, green, blue] = colour;
  const isLight = Math.sqrt(0.241 * red ** 2 + 0.691 * green ** 2 + 0.068 * blue ** 2) >= 130;
  const highlight = isLight ? 'black' : 'white';
  const extra = isLight ? 'black' : tint(colour, 90);
  const subtle = tint(colour, 20);
  return {
    TabstripBackground: formatHexColour(colour),
    TabstripIcon: highlight,
    TabstripText: highlight,
    NavigationBarBackground: formatHexColour(colour),
    NavigationBarText: highlight,
    Field: extra,
    Label: extra,
    Text: highlight,
    SectionBackground: subtle,
    SectionBorder: extra,
    CurrentBackground: subtle,
    CurrentText: extra,
    ButtonBackground: subtle,
    ButtonSelected: extra,
    ButtonHighlight: highlight,
    MenuTileBackground: subtle,
    MenuTileIcon: highlight,
    MenuTileText: highlight,
    MenuTileAlternate: tint(colour, 5),
    MenuTileStarted: tint(colour, 70),
    MenuTileDisabled: tint(colour, 60),
    BackgroundType: 'Color',
    BackgroundColor: tint(colour, 40),
    ValidateField: red > green + blue ? '#e3e3ff' : '#ffe3e3',
  };
}
