import type { Code } from '#database/rows';

type Listed = Pick<Code, 'ccode' | 'cex' | 'cmethod' | 'cprogramtype' | 'csort'>;

export const isHeading = ({ cex }: Listed): boolean => cex.toUpperCase() === 'HEADING';

/** The value of such a setting is not shown, and goes into no log and no backup. */
export const isPasswordSetting = (name: string): boolean => /password/i.test(name);

const isForAdmins = ({ cmethod }: Listed): boolean => ['X', 'Y'].includes(cmethod.toUpperCase());

/** "X" is there to be read only; "Y" may be changed until the company works for real. */
export const isLocked = ({ cmethod }: Listed, mode: string): boolean =>
  cmethod.toUpperCase() === 'X' || (cmethod.toUpperCase() === 'Y' && mode === 'Live');

/** The settings that this user may see, each under its heading; a heading over nothing is left out. */
export function arrangeSettings<R extends Listed>(all: readonly R[], showAdmin: boolean): R[] {
  const rows = all.filter((row) => showAdmin || !isForAdmins(row));
  const groupOf = ({ cprogramtype }: R) => cprogramtype.toUpperCase();
  const used = new Set(rows.flatMap((row) => (!isHeading(row) && groupOf(row)) || []));
  const kept = rows.filter((row) => !isHeading(row) || used.has(groupOf(row)));
  const places = new Map(kept.filter(isHeading).map(({ ccode, csort }) => [ccode.toUpperCase(), csort]));
  const keyOf = (row: R) => ((!isHeading(row) && groupOf(row) && places.get(groupOf(row))) || '') + row.csort;
  return kept.toSorted((a, b) => Number(keyOf(a) > keyOf(b)) - Number(keyOf(a) < keyOf(b)));
}
