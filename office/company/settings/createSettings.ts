import type { OfficeRow } from '../createRows';

/** A setting: name, label, value, then "Color" or the values to choose from, and a line of help. */
export type SettingLine = [name: string, label: string, value: string, choices?: string, help?: string];

const kindOf = (value: string, choices?: string) => {
  if (choices) return choices === 'Color' ? 'Color' : 'Combo';
  return value === 'Yes' || value === 'No' ? 'Toggle' : 'Textbox';
};

function setting([ccode, cdesc, ckeyaction, choices, ccomments = '']: SettingLine, place: number): OfficeRow {
  const cex = kindOf(ckeyaction, choices);
  const cprogram = cex === 'Combo' ? choices! : '';
  return { ccode, cdesc, ckeyaction, ccomments, cex, cprogram, csort: String(place + 1).padStart(2, '0') };
}

/** Counts on through all tables: the settings of two groups with one number would mix. */
let nextGroup = 10;

/**
 * Settings under the headings of their groups. The office's value stands in `ckeyaction`,
 * so that `cvalue` is free for what each user chooses.
 */
export const createSettings = (groups: Record<string, SettingLine[]>): OfficeRow[] =>
  Object.entries(groups).flatMap(([group, lines]) =>
    [{ ccode: group, cdesc: group, cex: 'Heading', csort: String(nextGroup++) }, ...lines.map(setting)].map((row) => ({
      ctype: 'Setting',
      cprogramtype: group,
      cvalue: '',
      ...row,
    })),
  );
