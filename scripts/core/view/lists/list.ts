import { effect, signal, untracked } from '@preact/signals-core';
import { html, nothing, render, type TemplateResult } from 'lit';
import { AsyncDirective, directive } from 'lit/async-directive.js';
import { live } from 'lit/directives/live.js';
import { repeat } from 'lit/directives/repeat.js';
import { translate } from '#session/language/translation';
import { icon } from '../controls/icons';
import { selectAll } from '../controls/typing';
import type { DataSource } from './dataSource';
import { type EmptyText, emptyMessage } from './emptyMessage';
import { listRow, type RowGestures, type RowTemplate } from './listRow';
import { ListRows } from './listRows';
import { handlePull } from './pullGesture';

interface ListOptions<T extends object> extends RowGestures<NoInfer<T>> {
  rows: DataSource<T>;
  template: RowTemplate<NoInfer<T>>;
  emptyText: EmptyText;
  /** Every tap on a row counts, also the second one of a double tap. */
  allowsDoubleTap?: boolean;
  /** The data source names the columns that the search box looks through. */
  searchable?: boolean;
  /**
   * CSS classes: "fixedHeaders", "flush" (edge to edge), "cards" (one for each row), "pairs" (two columns on a tablet).
   */
  className?: string;
  /** The number of rows that are drawn together. In a grid, this must be a multiple of the number of columns. */
  blockSize?: number;
  /** The number of rows that are drawn at once. The others follow when the user scrolls. For rows that are tall. */
  initialRows?: number;
  /**
   * Draws the first rows at once and the rest right after them. Not for a page that restores its scroll position when
   * the user returns, because the rows at that position wouldn't be drawn yet.
   */
  isProgressive?: boolean;
  onPull?(): unknown;
}

/**
 * A `searchable` list already has this box above its rows. Use this function if the box has to be somewhere else, such
 * as above a pane that scrolls.
 */
export function searchBox(source: Pick<DataSource<object>, 'search' | 'searchText'>): TemplateResult {
  const label = `${translate('Search')}...`;
  return html`
    <label class="search">
      ${icon('search')}
      <input type="search" enterkeyhint="search" autocorrect="off" aria-label=${label} placeholder=${label}
        .value=${live(source.searchText)} @focus=${selectAll} @click=${selectAll}
        @input=${(event: Event) => source.search((event.target as HTMLInputElement).value)}>
    </label>`;
}

function emptyListMessage({ rows: source, emptyText }: ListOptions<object>) {
  if (!source.isLoaded || source.groups.some(({ rows }) => rows.length)) return nothing;
  if (!source.rows.length) return emptyMessage(emptyText);
  return html`<p class="empty">${translate('Nothing found for "%1".', source.searchText)}</p>`;
}

const listsOnScreen = new Set<ListView>();

/**
 * The list has its own effects, so that the page isn't drawn again when a row changes, and the rows aren't drawn again
 * when something else on the page changes.
 */
class ListView extends AsyncDirective {
  readonly #section = Object.assign(document.createElement('section'), { className: 'list' });
  readonly #card = document.createElement('div');
  // These are set by `render`, before anything reads them.
  readonly options = signal(undefined as unknown as ListOptions<object>);
  readonly #source = signal(undefined as unknown as DataSource<object>);
  readonly #template = signal(undefined as unknown as RowTemplate<object>);
  /** Empty while the list isn't on the screen. */
  #cleanups: (() => void)[] = [];

  /** Runs each time the page is drawn. */
  render(id: string, options: ListOptions<object>) {
    this.#section.id = id;
    untracked(() => {
      if (this.#source.value !== options.rows) this.disconnected();
      this.options.value = options;
      this.#source.value = options.rows;
      this.#template.value = options.template;
      if (!this.#cleanups.length && this.isConnected) this.reconnected();
    });
    return this.#section;
  }

  #drawRows(rows: readonly object[]) {
    const source = this.#source.value;
    const template = this.#template.value;
    const { onTap, onLongPress } = this.options.peek();
    const tapRow = (row: object) => {
      const result = this.options.peek().onTap?.(row);
      // The tap may have opened the row's expansion. On a small screen, that could be below the visible part.
      if (template.expansion && source.isSelected(row)) source.scrollToRow(row);
      return result;
    };
    // The callbacks are looked up at the tap, because the page may have passed new ones without a redraw of the rows.
    const gestures: RowGestures<object> = {
      onTap: onTap && tapRow,
      onLongPress: onLongPress && ((row) => this.options.peek().onLongPress?.(row)),
    };
    return repeat(rows, source.keyOf, (row) => listRow(row, template, gestures, source.isSelected(row)));
  }

  #drawFrame(): void {
    const options = this.options.value;
    this.#card.className = `card ${options.className ?? ''}`;
    this.#card.toggleAttribute('data-repeats', !!options.allowsDoubleTap);
    handlePull(this.#card, options.onPull);
    const box = options.searchable ? searchBox(options.rows) : nothing;
    render(html`${box}${this.#card}${emptyListMessage(options)}`, this.#section);
  }

  override reconnected(): void {
    const source = this.#source.peek();
    const listRows = new ListRows<object>(this.#card, {
      rows: (rows) => this.#drawRows(rows),
      header: (value, rows) => this.#template.value.header?.(value, rows),
    });
    const scrollToKey = (key: unknown, edge: ScrollLogicalPosition) => {
      source.scrollTarget.value = undefined;
      listRows.scrollToRow((row) => source.keyOf(row) === key, edge);
    };
    this.#cleanups = [
      effect(() => this.#drawFrame()),
      effect(() => {
        const { blockSize, initialRows, isProgressive } = this.options.peek();
        const hasHeaders = !!this.#template.value.header;
        listRows.draw(source.groups, { hasHeaders, blockSize, initialRows, isProgressive });
      }),
      effect(() => {
        const target = source.scrollTarget.value;
        if (target) requestAnimationFrame(() => scrollToKey(target.key, target.edge));
      }),
      () => listRows.dispose(),
    ];
    listsOnScreen.add(this);
  }

  override disconnected(): void {
    for (const cleanUp of this.#cleanups.splice(0)) cleanUp();
    listsOnScreen.delete(this);
  }
}

export function searchLists(text: string): void {
  for (const { options } of listsOnScreen) {
    const { searchable, rows } = options.peek();
    if (searchable) rows.search(text);
  }
}

const listView = directive(ListView);

export const list = <T extends object>(id: string, options: ListOptions<T>): TemplateResult =>
  html`${listView(id, options as unknown as ListOptions<object>)}`;
