import { getBufferList, getSetting } from '../session/codes';
import type { CodeRow } from '../session/rows';
import type { DataSource } from './dataSource';
import { lists } from './lists';

export type MenuCode = CodeRow & { intSort: number };

/** Character by character, as the office sorts its menus: "1000" stands before "999". */
const compare = (a: string, b: string): number => (a === b ? 0 : a < b ? -1 : 1);

const byPlace = (a: CodeRow, b: CodeRow): number =>
  compare(a.cprogram, b.cprogram) || compare(a.csort, b.csort) || compare(a.cdesc, b.cdesc) || a.tableID - b.tableID;

/** Fills the source with the menu entries in use, in their order, and answers them as the source shows them. */
export function loadMenu(source: DataSource<MenuCode>): MenuCode[] {
  const isBeta = getSetting('Mode').value === 'Beta';
  const entries = getBufferList('Menu')
    .filter((code) => code.cvalue !== 'Inactive' && (isBeta || code.cex !== 'Beta'))
    // Copies: everybody reads the buffer's own rows.
    .map((code) => ({ ...code, csort: code.csort.padStart(3, '0') }))
    .sort(byPlace)
    .map((code, intSort) => ({ ...code, intSort }));
  lists.setList(source, entries);
  return source.view;
}
