import { effect, signal } from '@preact/signals-core';
import { html, nothing, render, type TemplateResult } from 'lit';
import { ref } from 'lit/directives/ref.js';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { icon } from '../controls/icons';
import type { DataSource } from './dataSource';
import { onPull } from './listPull';
import { ListRows, rowAt, type Template } from './listRows';

/** A tap on a list row. */
export interface RowEvent<T extends object = object> {
  item: HTMLElement;
  dataItem: T;
}

/** What `templates.loadTemplates` ties to a list. */
export interface ListBinding {
  source: DataSource<object>;
  template: Template;
  click(event: RowEvent): unknown;
  searchable: boolean;
  /** Style classes for the other ways to show rows: "fixedHeaders", "scrollView". */
  look: string;
  pullFunc?(): unknown;
  dataBound?(): unknown;
}

const searchBox = (source: DataSource<object>) => {
  const search = `${translate('Search')}...`;
  return html`
    <label class="search">
      ${icon('search')}
      <input type="search" enterkeyhint="search" aria-label=${search} placeholder=${search} .value=${source.searchText}
        @input=${(event: Event) => source.search((event.target as HTMLInputElement).value)}>
    </label>`;
};

function reason(source: DataSource<object>, empty: string): TemplateResult | typeof nothing {
  if (!source.isFilled || source.groups.some(({ rows }) => rows.length)) return nothing;
  const text = source.rows.length ? translate('Nothing found for "%1".', source.searchText) : translate(empty);
  return text ? html`<p class="empty">${text}</p>` : nothing;
}

const ownTaps = 'a, button, input, label, select, textarea';

/** A button or field inside a row keeps its taps to itself. */
function tapRow(event: Event, click: ListBinding['click']): void {
  const target = event.target as Element;
  const item = target.closest<HTMLElement>('.row');
  const dataItem = rowAt(item);
  if (item && dataItem && !item.contains(target.closest(ownTaps))) click({ item, dataItem });
}

function pressEnter(event: KeyboardEvent): void {
  const target = event.target as HTMLElement;
  if (event.key !== 'Enter' || !target.matches('.row')) return;
  // The tap may close a window, and this key would press the button that then has the focus.
  event.preventDefault();
  target.click();
}

/** A list's place on the page, and what is tied to it: either may come first. */
class ListView {
  readonly binding = signal<ListBinding | undefined>(undefined);
  readonly empty = signal('');
  rows?: ListRows;
  #stop = () => {};

  readonly attach = (place?: Element): void => {
    this.#stop();
    if (!(place instanceof HTMLElement)) return;
    const element = document.createElement('div');
    element.setAttribute('role', 'list');
    const rows = new ListRows(element);
    this.rows = rows;
    const stops = [effect(() => this.#drawRows(rows)), effect(() => this.#drawFrame(place, element))];
    this.#stop = () => {
      for (const stop of stops) stop();
      rows.stop();
    };
  };

  #drawRows(rows: ListRows): void {
    const { source, template, dataBound } = this.binding.value ?? {};
    if (!source || !template) return;
    rows.draw(source, template, dataBound);
  }

  #drawFrame(place: HTMLElement, rows: HTMLElement): void {
    const { source, searchable, look, click, pullFunc } = this.binding.value ?? {};
    if (!source || !click) {
      render(nothing, place);
      return;
    }
    rows.className = `card ${look}`;
    rows.scrollLeft = 0;
    rows.onclick = (event) => tapRow(event, click);
    rows.onkeydown = pressEnter;
    onPull(rows, pullFunc);
    render(html`${searchable ? searchBox(source) : nothing}${rows}${reason(source, this.empty.value)}`, place);
  }
}

const views = new Map<string, ListView>();

/** Lists are named as in the page's markup; a "#" in front does no harm. */
function viewOf(name: string): ListView {
  const id = name.replace(/^#/, '');
  const view = views.get(id) ?? new ListView();
  views.set(id, view);
  return view;
}

export const bindList = (id: string, binding?: ListBinding): void => {
  viewOf(id).binding.value = binding;
};

/** The elements of all its rows, those that the search hides among them. */
export const itemsOf = (id: string): HTMLElement[] => viewOf(id).rows?.items ?? [];

/** Puts a text into the search boxes that the user sees, as if it had been typed there. */
export function searchLists(text: string): void {
  for (const { binding, rows } of views.values()) {
    const { searchable, source } = binding.peek() ?? {};
    if (searchable && !rows?.element.closest('.page[hidden]')) source?.search(text);
  }
}

events.on('sessionReset', () => {
  for (const { binding } of views.values()) binding.peek()?.source.search('');
});

/**
 * The place of a list, and why it is empty when it is. `templates.loadTemplates` ties the rows to it.
 *
 *     ${list('jobsList', 'No jobs today.')}
 */
export function list(id: string, empty: string): TemplateResult {
  const view = viewOf(id);
  view.empty.value = empty;
  return html`<section class="list" id=${id} ${ref(view.attach)}></section>`;
}
