import type { OfficeRow } from '../createRows';

/** A setting. `choices` are the values that the user can select, separated by commas, or "Color" for a colour. */
export type SettingLine = [name: string, label: string, value: string, choices?: string, help?: string];

/** Returns how the user changes a setting: with a colour picker, a list, a switch or a text field. */
const getInputType = (value: string, choices?: string) => {
  if (choices) return choices === 'Color' ? 'Color' : 'Combo';
  return value === 'Yes' || value === 'No' ? 'Toggle' : 'Textbox';
};

/** Creates the code of a setting. The page with the settings sorts them by `csort`, as they are written here. */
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

/** The sort key of the next group. All calls count on, because the app would mix two groups with the same sort key. */
let nextGroup = 10;

/**
 * Creates the settings of several groups, each with the name of the group as a heading. The office's value is in
 * `ckeyaction`. `cvalue` is for the value that a user chooses instead.
 */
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
