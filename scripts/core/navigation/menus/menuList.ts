import type { DataSource } from '#core/view/lists/dataSource';
import { getBufferList, getSetting } from '#session/codes';
import type { CodeRow } from '#session/rows';

export type MenuCode = CodeRow & { intSort: number };

/** Character by character, as the office sorts its menus: "1000" stands before "999". */
export const compareExactly = (a: string, b: string): number => (a === b ? 0 : a < b ? -1 : 1);

const byPlace = (a: CodeRow, b: CodeRow): number =>
  compareExactly(a.cprogram, b.cprogram) ||
  compareExactly(a.csort, b.csort) ||
  compareExactly(a.cdesc, b.cdesc) ||
  a.tableID - b.tableID;

/** The entries that are in use, of all menus. */
export function menuCodes(): CodeRow[] {
  const isBeta = getSetting('Mode').value === 'Beta';
  return getBufferList('Menu').filter(({ cvalue, cex }) => cvalue !== 'Inactive' && (isBeta || cex !== 'Beta'));
}

/** Fills the source with these entries in their order, and answers them as the source shows them. */
export function loadMenu(source: DataSource<MenuCode>): MenuCode[] {
  const entries = menuCodes()
    // Copies: everybody reads the buffer's own rows.
    .map((code) => ({ ...code, csort: code.csort.padStart(3, '0') }))
    .sort(byPlace)
    .map((code, intSort) => ({ ...code, intSort }));
  source.set(entries);
  return source.view;
}
