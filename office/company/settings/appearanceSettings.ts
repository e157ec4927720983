import { createSettings, type SettingLine } from './createSettings';

const createColours = (list: [name: string, label: string, value: string][]): SettingLine[] =>
  list.map(([name, label, value]) => [name, label, value, 'Color']);

export const appearanceSettings = createSettings({
  'Colour Scheme': [
    ['Theme', 'Theme', 'None', 'None,Blue,Amber', 'Colours the whole app from one colour.'],
    ['BackgroundType', 'Background', 'Color', 'Color,Image'],
    ['BackgroundImage', 'Background picture', 'Beach', 'Beach,Choose'],
    [
      'ResetPersonaliseDefaults',
      'Reset to defaults',
      'Keep',
      'Reset',
      'Puts all settings back to those of the office.',
    ],
  ],
  Bars: createColours([
    ['NavigationBarBackground', 'Title bar', '#0f3d66'],
    ['NavigationBarText', 'Title bar text', '#ffffff'],
    ['TabstripBackground', 'Tabs', '#ffffff'],
    ['TabstripIcon', 'Tab icons', '#4a5b6b'],
    ['TabstripText', 'Tab text', '#4a5b6b'],
    ['CurrentBackground', 'Job banner', '#d6e9fb'],
    ['CurrentText', 'Job banner text', '#123048'],
  ]),
  Pages: createColours([
    ['BackgroundColor', 'Page background', '#eef2f5'],
    ['SectionBackground', 'Cards', '#ffffff'],
    ['SectionBorder', 'Card borders', '#d5dde4'],
    ['Text', 'Text', '#16222e'],
    ['Field', 'Values', '#16222e'],
    ['Label', 'Labels', '#566675'],
    ['ValidateField', 'Fields that need an entry', '#fffbe6'],
    ['ButtonBackground', 'Buttons', '#0b66c3'],
    ['ButtonSelected', 'Pressed buttons', '#0a4f97'],
    ['ButtonHighlight', 'Button text', '#ffffff'],
  ]),
  Tasks: createColours([
    ['MenuTileBackground', 'Tiles and open tasks', '#ffffff'],
    ['MenuTileText', 'Tile text', '#16222e'],
    ['MenuTileIcon', 'Tile icons', '#0f3d66'],
    ['MenuTileStarted', 'Started tasks', '#fff1d9'],
    ['MenuTileAlternate', 'Finished tasks', '#e3f4ea'],
    ['MenuTileDisabled', 'Locked tasks', '#e8ecf0'],
  ]),
}).map((row) => ({
  ...row,
  // Show the setting on the page "Personalise".
  cdefaultview: 'Personalise',
  ...(row.ccode === 'Theme' && { cjobtypes: 'Blue:#1E5AA0\nAmber:#FFC800' }),
}));
