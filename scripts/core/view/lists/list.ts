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
  /** Why it is empty, when it is. */
  emptyText: EmptyText;
  /** Every tap on a row counts, also the second of a double tap. */
  allowsDoubleTap?: boolean;
  /** Puts a search box above it; the data source says what is looked through. */
  searchable?: boolean;
  /** Style classes: "fixedHeaders", "flush" (edge to edge), "cards" (each row its own), "pairs" (two abreast on a tablet). */
  className?: string;
  /** Rows are drawn so many at a time: in a grid it has to be a multiple of the columns. */
  blockSize?: number;
  /** For tall rows, of which a screen holds few: so many are drawn at once, the others as they come into sight. */
  initialRows?: number;
  /** Its beginning is seen first, and the rest comes right after. Not for a page that returns to where it was scrolled. */
  isProgressive?: boolean;
  /** Runs when the list is pulled down from its top. */
  onPull?(): unknown;
}

/** A list brings its own; this is for one that has to stand elsewhere, such as above a scrolling pane. */
export function searchBox(source: Pick<DataSource<object>, 'search' | 'searchText'>): TemplateResult {
  const search = `${translate('Search')}...`;
  return html`
    <label class="search">
      ${icon('search')}
      <input type="search" enterkeyhint="search" autocorrect="off" aria-label=${search} placeholder=${search}
        .value=${live(source.searchText)} @focus=${selectAll} @click=${selectAll}
        @input=${(event: Event) => source.search((event.target as HTMLInputElement).value)}>
    </label>`;
}

function reason({ rows: source, emptyText }: ListOptions<object>) {
  if (!source.isLoaded || source.groups.some(({ rows }) => rows.length)) return nothing;
  if (!source.rows.length) return emptyMessage(emptyText);
  return html`<p class="empty">${translate('Nothing found for "%1".', source.searchText)}</p>`;
}

const onScreen = new Set<ListView>();

/** Draws by itself, beside its page: a changed row costs no drawing of the page, nor the other way round. */
class ListView extends AsyncDirective {
  readonly #place = Object.assign(document.createElement('section'), { className: 'list' });
  readonly #card = document.createElement('div');
  readonly options = signal(undefined as unknown as ListOptions<object>);
  readonly #source = signal(undefined as unknown as DataSource<object>);
  readonly #template = signal(undefined as unknown as RowTemplate<object>);
  #stops: (() => void)[] = [];

  render(id: string, options: ListOptions<object>) {
    this.#place.id = id;
    untracked(() => {
      if (this.#source.value !== options.rows) this.disconnected();
      this.options.value = options;
      this.#source.value = options.rows;
      this.#template.value = options.template;
      if (!this.#stops.length && this.isConnected) this.reconnected();
    });
    return this.#place;
  }

  #drawRows(rows: readonly object[]) {
    const [source, template, { onTap, onLongPress }] = [this.#source.value, this.#template.value, this.options.peek()];
    const press = (row: object) => {
      const done = this.options.peek().onTap?.(row);
      // On a small screen what opens beneath the row would open out of sight.
      if (template.expansion && source.isSelected(row)) source.scrollToRow(row);
      return done;
    };
    const gestures: RowGestures<object> = {
      onTap: onTap && press,
      onLongPress: onLongPress && ((row) => this.options.peek().onLongPress?.(row)),
    };
    return repeat(rows, source.keyOf, (row) => listRow(row, template, gestures, source.isSelected(row)));
  }

  #drawFrame(): void {
    const options = this.options.value;
    this.#card.className = `card ${options.className ?? ''}`;
    this.#card.toggleAttribute('data-repeats', !!options.allowsDoubleTap);
    handlePull(this.#card, options.onPull);
    render(html`${options.searchable ? searchBox(options.rows) : nothing}${this.#card}${reason(options)}`, this.#place);
  }

  override reconnected(): void {
    const source = this.#source.peek();
    const rows = new ListRows<object>(this.#card, {
      rows: (own) => this.#drawRows(own),
      header: (value, own) => this.#template.value.header?.(value, own),
    });
    const reveal = (key: unknown, edge: ScrollLogicalPosition) => {
      source.scrollTarget.value = undefined;
      rows.scrollToRow((row) => source.keyOf(row) === key, edge);
    };
    this.#stops = [
      effect(() => this.#drawFrame()),
      effect(() => {
        const { blockSize, initialRows, isProgressive } = this.options.peek();
        const hasHeaders = !!this.#template.value.header;
        rows.draw(source.groups, { hasHeaders, blockSize, initialRows, isProgressive });
      }),
      effect(() => {
        const wanted = source.scrollTarget.value;
        if (wanted) requestAnimationFrame(() => reveal(wanted.key, wanted.edge));
      }),
      () => rows.dispose(),
    ];
    onScreen.add(this);
  }

  override disconnected(): void {
    for (const stop of this.#stops.splice(0)) stop();
    onScreen.delete(this);
  }
}

/** Puts a text into the search boxes that the user sees, as if it had been typed there. */
export function searchLists(text: string): void {
  for (const view of onScreen) {
    const { searchable, rows } = view.options.peek();
    if (searchable) rows.search(text);
  }
}

const listView = directive(ListView);

/**
 * A list: its rows, how they look, what a tap does and why it is empty.
 *
 *     ${list('searchList', { rows: jobs, template: jobsListTemplate, tap: jobsForm.open, empty: 'No jobs today.' })}
 */
export const list = <T extends object>(id: string, options: ListOptions<T>): TemplateResult =>
  html`${listView(id, options as unknown as ListOptions<object>)}`;
