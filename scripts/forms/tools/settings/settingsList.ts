import type { Code } from '#database/rows';

type ListedSetting = Pick<Code, 'ccode' | 'cex' | 'cmethod' | 'cprogramtype' | 'csort'>;

export const isHeading = ({ cex }: ListedSetting): boolean => cex.toUpperCase() === 'HEADING';

/** Whether a setting holds a password. Its value is hidden, and is neither logged nor written into a backup. */
export const isPasswordSetting = (name: string): boolean => /password/i.test(name);

const isForAdmins = ({ cmethod }: ListedSetting): boolean => ['X', 'Y'].includes(cmethod.toUpperCase());

/**
 * Whether administrators can only read a setting. Those marked with "X" can never be changed on the device, those with
 * "Y" only while the company is still testing the app.
 */
export const isLocked = ({ cmethod }: ListedSetting, mode: string): boolean =>
  cmethod.toUpperCase() === 'X' || (cmethod.toUpperCase() === 'Y' && mode === 'Live');

/**
 * Returns the settings that the user may see, each below its heading. Headings without settings are left out. Settings
 * without a heading are sorted among the headings.
 */
export function arrangeSettings<R extends ListedSetting>(settings: readonly R[], showAdmin: boolean): R[] {
  const allowedRows = settings.filter((row) => showAdmin || !isForAdmins(row));
  const groupOf = ({ cprogramtype }: R) => cprogramtype.toUpperCase();
  const usedGroups = new Set(allowedRows.flatMap((row) => (!isHeading(row) && groupOf(row)) || []));
  const visibleRows = allowedRows.filter((row) => !isHeading(row) || usedGroups.has(groupOf(row)));
  const headings = visibleRows.filter(isHeading);
  const positionsOfGroups = new Map(headings.map(({ ccode, csort }) => [ccode.toUpperCase(), csort]));
  // A setting is sorted by the position of its heading, followed by its own.
  const sortTextOf = (row: R) =>
    ((!isHeading(row) && groupOf(row) && positionsOfGroups.get(groupOf(row))) || '') + row.csort;
  return visibleRows.toSorted((a, b) => Number(sortTextOf(a) > sortTextOf(b)) - Number(sortTextOf(a) < sortTextOf(b)));
}
