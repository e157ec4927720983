import type { ReferenceData } from '#database/rows';

type ListedSetting = Pick<ReferenceData, 'ccode' | 'cex' | 'cmethod' | 'cprogramtype' | 'csort'>;

export const isHeading = ({ cex }: ListedSetting): boolean => cex.toUpperCase() === 'HEADING';

/** A password is hidden, and is neither logged nor written into a backup. */
export const isPasswordSetting = (name: string): boolean => /password/i.test(name);

const isForAdmins = ({ cmethod: access }: ListedSetting): boolean => ['X', 'Y'].includes(access.toUpperCase());

/**
 * Settings with the access "X" can never be changed on a device. Those with "Y" can be changed until the company has
 * finished testing the app (`mode` is then "Live").
 */
export function isLocked({ cmethod }: ListedSetting, mode: string): boolean {
  const access = cmethod.toUpperCase();
  return access === 'X' || (access === 'Y' && mode === 'Live');
}

/**
 * Sorts the settings below the headings of their groups, and leaves out headings without settings. Settings without a
 * group are sorted between the headings.
 */
export function arrangeSettings<R extends ListedSetting>(settings: readonly R[], showAdmin: boolean): R[] {
  const allowedRows = settings.filter((row) => showAdmin || !isForAdmins(row));
  const groupOf = ({ cprogramtype: group }: R) => group.toUpperCase();
  const usedGroups = new Set(allowedRows.filter((row) => !isHeading(row)).map(groupOf));
  usedGroups.delete(''); // settings without a group
  const visibleRows = allowedRows.filter((row) => !isHeading(row) || usedGroups.has(groupOf(row)));
  const headings = visibleRows.filter(isHeading);
  const positionsOfGroups = new Map(
    headings.map(({ ccode: group, csort: position }) => [group.toUpperCase(), position]),
  );
  /** For example, "0305" stands for position 05 in the group with position 03. */
  const sortTextOf = (row: R) => {
    const { csort: position } = row;
    const group = isHeading(row) ? '' : groupOf(row);
    const groupPosition = group && positionsOfGroups.get(group);
    return (groupPosition || '') + position;
  };
  return visibleRows.toSorted((a, b) => Number(sortTextOf(a) > sortTextOf(b)) - Number(sortTextOf(a) < sortTextOf(b)));
}
