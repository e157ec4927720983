import { getBufferList, getSetting } from '#session/codes';
import type { ReferenceRow } from '#session/rows';

/** The server sorts its menus like this: "1000" comes before "999". */
export const compareByCharacter = (a: string, b: string): number => (a === b ? 0 : a < b ? -1 : 1);

/** Entries that are still being tested are only included if the office has set "Beta". */
export function menuCodes(): ReferenceRow[] {
  const isBeta = getSetting('Mode').value === 'Beta';
  return getBufferList('Menu').filter(({ cvalue, cex }) => cvalue !== 'Inactive' && (isBeta || cex !== 'Beta'));
}
