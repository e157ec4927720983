/*
 * Holds the state of one open lookup: the search text, the visible rows and the ticks. `load` and
 * `refresh` build a finder from the rows they get, and a search asks this finder for the matches
 * and puts them into `visibleRows`. Before the first rows arrive there is no finder, so a search
 * only stores its text, which `load` then applies. Ticks are kept apart from the list, so a new
 * search doesn't remove them.
 */
import { signal } from '@preact/signals-core';
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import { type AnyLookupOptions, columnText } from './entries';
import { createRowFinder } from './finder';
import { readLookupRows } from './lookupRows';
import { refreshCodes } from './refreshCodes';

/** More rows than fit on any screen. The other rows are only searched and drawn when the user scrolls. */
const FIRST_ROWS = 48;

export class OpenLookup {
  readonly visibleRows = new DataSource<object>({ key: (row) => row });
  readonly #searchText = signal('');
  /** Only `toggle` changes these keys, together with `#tickedRows`. */
  readonly #tickedKeys = new ReactiveSet<unknown>();
  readonly #tickedRows = new Map<unknown, object>();
  #finder?: ReturnType<typeof createRowFinder>;
  #isComplete = false;

  constructor(readonly options: AnyLookupOptions) {
    this.#searchText.value = options.location?.toUpperCase() ?? '';
  }

  #updateList(showsAll: boolean): void {
    if (!this.#finder) return;
    const rows = this.#finder.find(this.searchText, showsAll ? Number.POSITIVE_INFINITY : FIRST_ROWS);
    // Fewer than 48 matches means that there are no more. Exactly 48 may have been cut off, so the
    // next scroll searches again without a limit.
    this.#isComplete = showsAll || rows.length < FIRST_ROWS;
    this.visibleRows.set(rows);
  }

  #showFromTop(): void {
    this.#updateList(!!this.options.boxes);
    const [firstRow] = this.visibleRows.rows;
    if (firstRow) this.visibleRows.scrollToRow(firstRow, 'start');
  }

  #setRows(rows: readonly object[]): void {
    const { first } = this.options;
    this.#finder = createRowFinder(this.options, first ? [first, ...rows] : rows);
    this.#showFromTop();
  }

  async load(): Promise<void> {
    this.#setRows(await readLookupRows(this.options));
  }

  async refresh(): Promise<void> {
    const rows = await refreshCodes(this.options, this.searchText);
    if (rows) this.#setRows(rows);
  }

  get searchText(): string {
    return this.#searchText.value;
  }

  search(text: string): void {
    this.#searchText.value = text;
    this.#showFromTop();
  }

  showAllRows(): void {
    if (!this.#isComplete) this.#updateList(true);
  }

  /**
   * The search is cleared and all rows are listed first, because the row for the letter may be
   * filtered out or lie beyond the first 48.
   */
  alphaSelect(letter: string): void {
    this.#searchText.value = '';
    this.#updateList(true);
    const row = this.#finder?.findByLetter(letter);
    if (row) this.visibleRows.scrollToRow(row, 'start');
  }

  /** Rows with the same `result` are ticked together. */
  #keyOf = (row: object): unknown => columnText(row, this.options.result) || row;

  isTicked = (row: object): boolean => this.#tickedKeys.has(this.#keyOf(row));

  toggle(row: object): void {
    const key = this.#keyOf(row);
    // `delete` answers whether the key was there, so this one call both unticks the row and tells
    // whether to tick it.
    const wasTicked = this.#tickedRows.delete(key);
    if (!wasTicked) this.#tickedRows.set(key, row);
    this.#tickedKeys.toggle(key);
  }

  get tickedRows(): object[] {
    return [...this.#tickedRows.values()];
  }
}
