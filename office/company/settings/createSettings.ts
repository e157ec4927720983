import type { OfficeRow } from '../createRows';

/** `choices` have commas between them, or are "Color" for a colour picker. */
export type SettingLine = [name: string, label: string, value: string, choices?: string, help?: string];

const getInputType = (value: string, choices?: string) => {
  if (choices) return choices === 'Color' ? 'Color' : 'Combo';
  return value === 'Yes' || value === 'No' ? 'Toggle' : 'Textbox';
};

function createSetting([name, label, value, choices, help = '']: SettingLine, index: number): OfficeRow {
  const inputType = getInputType(value, choices);
  return {
    ccode: name,
    cdesc: label,
    ckeyaction: value,
    ccomments: help,
    cex: inputType,
    cprogram: inputType === 'Combo' ? choices! : '',
    csort: String(index + 1).padStart(2, '0'),
  };
}

/** All calls of `createSettings` count on, because the app would mix two groups with the same sort key. */
let nextGroup = 10;

/** The office's value is in `ckeyaction`. `cvalue` is for the value that a user chooses instead. */
export const createSettings = (groups: Record<string, SettingLine[]>): OfficeRow[] =>
  Object.entries(groups).flatMap(([group, lines]) => {
    const heading = { ccode: group, cdesc: group, cex: 'Heading', csort: String(nextGroup++) };
    return [heading, ...lines.map(createSetting)].map((row) => ({
      ctype: 'Setting',
      cprogramtype: group,
      cvalue: '',
      ...row,
    }));
  });
