import { getBufferList, getSetting } from '#session/codes';
import type { CodeRow } from '#session/rows';

/** Character by character, as the office sorts its menus: "1000" stands before "999". */
export const compareByCharacter = (a: string, b: string): number => (a === b ? 0 : a < b ? -1 : 1);

/** The entries that are in use, of all menus. */
export function menuCodes(): CodeRow[] {
  const isBeta = getSetting('Mode').value === 'Beta';
  return getBufferList('Menu').filter(({ cvalue, cex }) => cvalue !== 'Inactive' && (isBeta || cex !== 'Beta'));
}
