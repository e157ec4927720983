import { getBufferList, getSetting } from '#session/codes';
import type { ReferenceRow } from '#session/rows';

/** Compares two texts character by character, as the server sorts its menus: "1000" comes before "999". */
export const compareByCharacter = (a: string, b: string): number => (a === b ? 0 : a < b ? -1 : 1);

/** Returns the entries of all menus. Entries that are still being tested only show if the office has set "Beta". */
export function menuCodes(): ReferenceRow[] {
  const isBeta = getSetting('Mode').value === 'Beta';
  return getBufferList('Menu').filter(({ cvalue, cex }) => cvalue !== 'Inactive' && (isBeta || cex !== 'Beta'));
}
