import { itemsOf, type RowEvent } from './list';
import { keyOf, rowAt } from './listRows';

const SELECTED = 'listview-selected';
const FULL = 'listview-fullSelect';
const RETAINED = 'listview-fullRetain';

export interface SelectOptions {
  /** The class that marks the row. */
  mark?: string;
  /** Leaves the row marked before with the lighter mark of a chosen one. */
  retain?: boolean;
  /** For a second list on the same page: each has a selected row of its own. */
  alternate?: boolean;
}

const selected: { main?: HTMLElement; alternate?: HTMLElement } = {};

/** The marks of list rows; part of `lists`. They stay with a record when its list is loaded again. */
export const selection = {
  /** Moves the mark to the tapped row: what a tap does when a list has no handler of its own. */
  searchListSelect(
    event?: Pick<RowEvent, 'item'>,
    { mark = SELECTED, retain = false, alternate = false }: SelectOptions = {},
  ): void {
    const slot = alternate ? 'alternate' : 'main';
    selected[slot]?.classList.remove(mark, FULL);
    if (retain) selected[slot]?.classList.add(RETAINED);
    if (!event) return;
    selected[slot] = event.item;
    if (retain) event.item.classList.remove(RETAINED);
    event.item.classList.add(mark, FULL);
  },

  searchListClear(mark = SELECTED): void {
    selected.main?.classList.remove(mark, FULL);
    selected.main = undefined;
  },

  /** The row element that is marked. */
  getSelected: (): HTMLElement | undefined => selected.main,

  /** Takes one mark off all rows of a list, and the selection with it. */
  clearSelected(listId?: string, mark = RETAINED): void {
    for (const item of listId ? itemsOf(listId) : []) item.classList.remove(mark);
    if (mark !== SELECTED) selection.searchListClear();
  },

  /** Takes every mark off all rows of a list. */
  clearFullList(listId: string): void {
    selection.searchListClear();
    for (const item of itemsOf(listId)) item.classList.remove(RETAINED, SELECTED, FULL);
  },

  /** Marks these rows of a list as chosen. */
  setRetainList(rows: object[], listId: string): void {
    const chosen = new Set(rows.map(keyOf));
    for (const item of itemsOf(listId)) {
      const row = rowAt(item);
      if (row && chosen.has(keyOf(row))) item.classList.add(RETAINED);
    }
  },
};
