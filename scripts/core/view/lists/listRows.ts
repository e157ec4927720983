import { type Signal, signal } from '@preact/signals-core';
import { render, type TemplateResult } from 'lit';
import type { DataSource } from './dataSource';
import { drawInSlices } from './drawInSlices';

/** How a list's rows look: a file in templates/. */
export interface Template {
  row(data: object): TemplateResult;
  /** The header above a group, for its value and its rows. */
  header?(value: string, rows: object[]): TemplateResult;
}

/** The browser skips a block that is out of sight. Smaller blocks cost more each, larger ones stutter as they come in. */
const BLOCK = 25;
const ROW_HEIGHT = 60;
/** More than any screen shows. */
const BLOCKS_AT_ONCE = 2;

const rowsOf = new WeakMap<Element, object>();
const followed = new WeakMap<Element, Signal<object | undefined>>();

function setRow(item: Element, row: object): void {
  rowsOf.set(item, row);
  const state = followed.get(item);
  if (state) state.value = row;
}

/** What a list row shows, now and after each reload: for what is drawn inside it besides its template. */
export function followRow(item: Element): Signal<object | undefined> {
  const state = followed.get(item) ?? signal(rowsOf.get(item));
  followed.set(item, state);
  return state;
}

/** The row that is shown by the list row around this element. */
export function rowAt<T extends object>(element?: Element | null): T | undefined {
  const item = element?.closest('.row');
  return item ? (rowsOf.get(item) as T | undefined) : undefined;
}

/** The same record is the same row after a reload too: it keeps its element, and with it its marks and what is open in it. */
export const keyOf = (row: object): unknown => (row as { tableID?: unknown }).tableID || row;

type Take = (key: unknown, className: string) => HTMLElement;

/** Puts the children into this order, and leaves alone what stands right: it may hold the focus. */
function place(parent: Element, wanted: Element[]): void {
  const { children } = parent;
  if (children.length === wanted.length && wanted.every((child, position) => children[position] === child)) return;
  parent.replaceChildren(...wanted);
}

function create(className: string): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  if (className === 'row') {
    element.setAttribute('role', 'listitem');
    element.tabIndex = 0;
  }
  return element;
}

/** Draws a source's rows into an element: plain elements, in blocks. */
export class ListRows {
  #elements = new Map<unknown, HTMLElement>();
  #rows: object[] = [];
  #stop = () => {};

  constructor(readonly element: HTMLElement) {}

  /** The row elements, those that the search hides among them. */
  get items(): HTMLElement[] {
    return [...this.#elements.values()].filter((element) => rowsOf.has(element));
  }

  /** All rows have their place at once; what stands in those further down follows within moments, and then `done`. */
  draw(source: DataSource<object>, template: Template, done?: () => unknown): void {
    this.#stop();
    const isNew = source.rows !== this.#rows;
    const take = this.#taker(source.rows);
    const blocks: HTMLElement[] = [];
    const children = source.groups.flatMap(({ value, rows }) => {
      const own = this.#blocks(value, rows, take);
      blocks.push(...own);
      if (value === undefined || !template.header) return own;
      const header = take(`header ${value}`, 'heading');
      render(template.header(value, rows), header);
      return [header, ...own];
    });
    place(this.element, children);

    // The user may be looking at any row that was drawn before.
    const isOutdated = (block: HTMLElement) => isNew && block.firstElementChild?.hasChildNodes();
    const first = blocks.filter((block, position) => position < BLOCKS_AT_ONCE || isOutdated(block));
    const parts = [...new Set([...first, ...blocks])].map((block) => () => {
      for (const item of block.children) render(template.row(rowsOf.get(item) as object), item as HTMLElement);
    });
    this.#stop = drawInSlices(parts, first.length, done);
  }

  stop(): void {
    this.#stop();
  }

  #blocks(group: string | undefined, rows: object[], take: Take): HTMLElement[] {
    const items = rows.map((row) => {
      const item = take(keyOf(row), 'row');
      setRow(item, row);
      return item;
    });
    return Array.from({ length: Math.ceil(items.length / BLOCK) }, (_, position) => {
      const part = items.slice(position * BLOCK, (position + 1) * BLOCK);
      const block = take(`block ${position} ${group}`, 'rows');
      block.style.containIntrinsicHeight = `auto ${part.length * ROW_HEIGHT}px`;
      place(block, part);
      return block;
    });
  }

  /** Finds the element that stood for something before, or makes one; none twice in one drawing. */
  #taker(rows: object[]): Take {
    const older = this.#elements;
    // What new rows don't take over goes; what the search only hides is kept.
    const elements = rows === this.#rows ? older : new Map<unknown, HTMLElement>();
    const used = new Set<Element>();
    this.#elements = elements;
    this.#rows = rows;
    return (key, className) => {
      const known = elements.get(key) ?? older.get(key);
      const element = known && !used.has(known) ? known : create(className);
      elements.set(key, element);
      used.add(element);
      return element;
    };
  }
}
