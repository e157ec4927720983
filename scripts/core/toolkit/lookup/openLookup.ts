import { signal } from '@preact/signals-core';
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import { type AnyLookupEntries, columnText } from './entries';
import { createRowFinder } from './finder';
import { readLookupRows } from './lookupRows';
import { refreshCodes } from './refreshCodes';

/** More than any screen shows. The rest of a long list is searched and laid out when the user scrolls. */
const SCREENFUL = 48;

/** One opening of the lookup: its rows, what is typed to find one, and what is ticked. */
export class OpenLookup {
  readonly visibleRows = new DataSource<object>({ key: (row) => row });
  readonly #text = signal('');
  readonly #ticks = new ReactiveSet<unknown>();
  readonly #tickedRows = new Map<unknown, object>();
  #finder?: ReturnType<typeof createRowFinder>;
  #isWhole = false;

  constructor(readonly entries: AnyLookupEntries) {
    this.#text.value = entries.location?.toUpperCase() ?? '';
  }

  #list(isWhole: boolean): void {
    if (!this.#finder) return;
    const rows = this.#finder.find(this.searchText, isWhole ? Number.POSITIVE_INFINITY : SCREENFUL);
    this.#isWhole = isWhole || rows.length < SCREENFUL;
    this.visibleRows.set(rows);
  }

  #start(): void {
    this.#list(!!this.entries.boxes);
    const [first] = this.visibleRows.rows;
    if (first) this.visibleRows.scrollToRow(first, 'start');
  }

  #fill(rows: readonly object[]): void {
    const { first } = this.entries;
    this.#finder = createRowFinder(this.entries, first ? [first, ...rows] : rows);
    this.#start();
  }

  async load(): Promise<void> {
    this.#fill(await readLookupRows(this.entries));
  }

  async refresh(): Promise<void> {
    const rows = await refreshCodes(this.entries, this.searchText);
    if (rows) this.#fill(rows);
  }

  get searchText(): string {
    return this.#text.value;
  }

  search(text: string): void {
    this.#text.value = text;
    this.#start();
  }

  listAll(): void {
    if (!this.#isWhole) this.#list(true);
  }

  alphaSelect(letter: string): void {
    this.#text.value = '';
    this.#list(true);
    const row = this.#finder?.findByLetter(letter);
    if (row) this.visibleRows.scrollToRow(row, 'start');
  }

  /** Rows with the same answer are one choice. */
  #choiceOf = (row: object): unknown => columnText(row, this.entries.result) || row;

  isTicked = (row: object): boolean => this.#ticks.has(this.#choiceOf(row));

  toggle(row: object): void {
    const choice = this.#choiceOf(row);
    if (!this.#tickedRows.delete(choice)) this.#tickedRows.set(choice, row);
    this.#ticks.toggle(choice);
  }

  get ticked(): object[] {
    return [...this.#tickedRows.values()];
  }
}
