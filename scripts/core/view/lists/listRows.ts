import { effect, signal } from '@preact/signals-core';
import { nothing, render } from 'lit';
import { yieldToScreen } from '#device/timing';
import type { Group } from './dataSource';

/** Smaller blocks cost more each, larger ones stutter as they come in. */
const BLOCK = 24;
const ROW_HEIGHT = 60;
/** A list of no more rows is drawn whole; of a longer one the beginning, and what comes into sight. */
const SHORT = 200;
const BEGINNING = 24;

interface DrawOptions {
  /** Whether each group has a header above its rows. */
  hasHeaders: boolean;
  /** The number of rows in a block. */
  blockSize?: number;
  /** The number of rows that are drawn at once. By default this depends on the length of the list. */
  initialRows?: number;
  /** Whether the rest of a short list follows right after its beginning, so that the user sees the first rows sooner. */
  isProgressive?: boolean;
}

interface Drawing<T> {
  rows(rows: readonly T[]): unknown;
  header(value: string, rows: readonly T[]): unknown;
}

const isSame = <T>(a: readonly T[], b: readonly T[]) => a.length === b.length && a.every((row, at) => row === b[at]);

/** An element that shows some rows, or a header above them. Once drawn, it follows the signals that its markup reads. */
class Block<T> {
  readonly element = document.createElement('div');
  readonly #rows = signal<readonly T[]>([]);
  #stop: (() => void) | undefined;
  isInSight = false;

  constructor(
    readonly isHeader: boolean,
    readonly markup: (rows: readonly T[]) => unknown,
  ) {
    this.element.className = isHeader ? 'heading' : 'rows';
    if (!isHeader) this.element.setAttribute('role', 'list');
  }

  get rows(): readonly T[] {
    return this.#rows.peek();
  }

  /** What nobody sees is not drawn again: it only keeps its room until it is wanted. */
  take(rows: readonly T[], isWanted: boolean, rowHeight: number): void {
    const hasChanged = !isSame(rows, this.rows);
    if (hasChanged && !isWanted) {
      this.stop();
      this.element.style.height = `${rows.length * rowHeight}px`;
    }
    if (hasChanged) this.#rows.value = rows;
    if (isWanted) this.draw();
  }

  draw(): void {
    if (this.#stop) return;
    this.element.style.height = '';
    this.#stop = effect(() => void render(this.markup(this.#rows.value), this.element));
  }

  stop(): void {
    if (this.#stop) render(nothing, this.element);
    this.#stop?.();
    this.#stop = undefined;
  }
}

/** Moves nothing that stands right: it may hold the focus. */
function place(parent: Element, wanted: Element[]): void {
  wanted.forEach((child, position) => {
    const there = parent.children[position];
    if (there !== child) parent.insertBefore(child, there ?? null);
  });
}

/** In a pane only its own rows move: the page around it stays, with the buttons above the list. */
function scrollTo(row: Element, block: ScrollLogicalPosition): void {
  const page = row.closest('.pane')?.closest('.page');
  const top = page?.scrollTop ?? 0;
  row.scrollIntoView({ block });
  if (page) page.scrollTop = top;
}

/** Draws groups of rows into an element, so that 5,000 rows cost little more than 50. */
export class ListRows<T> {
  #blocks = new Map<string, Block<T>>();
  #rowHeight = ROW_HEIGHT;
  #isGrowing = false;
  readonly #watcher = new IntersectionObserver((entries) => this.#seen(entries));

  constructor(
    readonly element: HTMLElement,
    readonly drawing: Drawing<T>,
  ) {}

  draw(groups: readonly Group<T>[], options: DrawOptions): void {
    const { hasHeaders, blockSize = BLOCK, initialRows, isProgressive = false } = options;
    const older = this.#blocks;
    this.#blocks = new Map();
    const total = groups.reduce((sum, { rows }) => sum + rows.length, 0);
    this.#isGrowing = isProgressive && total <= SHORT && !older.size;
    const eager = initialRows ?? (total > SHORT || this.#isGrowing ? BEGINNING : SHORT);
    let before = 0;
    for (const { value, rows } of groups) {
      if (value !== undefined && hasHeaders) {
        const header = older.get(`${value} `) ?? new Block<T>(true, (own) => this.drawing.header(value, own));
        this.#blocks.set(`${value} `, header);
        header.take(rows, true, 0);
      }
      for (let start = 0; start < rows.length; start += blockSize) {
        const block = older.get(`${value} ${start}`) ?? this.#create();
        this.#blocks.set(`${value} ${start}`, block);
        block.take(rows.slice(start, start + blockSize), block.isInSight || before + start < eager, this.#rowHeight);
      }
      before += rows.length;
    }
    for (const [name, block] of older) if (!this.#blocks.has(name)) this.#discard(block);
    place(
      this.element,
      [...this.#blocks.values()].map(({ element }) => element),
    );
    if (this.#isGrowing) void this.#grow();
  }

  /** Draws the rest once the beginning is seen, with pauses for taps. Another `draw` or the end of the list ends it. */
  async #grow(): Promise<void> {
    const blocks = this.#blocks;
    await new Promise(requestAnimationFrame);
    let rested = 0;
    for (const block of this.#ofRows()) {
      if (performance.now() - rested > 10) {
        await yieldToScreen();
        rested = performance.now();
      }
      if (blocks !== this.#blocks) return;
      block.draw();
    }
  }

  scrollToRow(isWanted: (row: T) => boolean, edge: ScrollLogicalPosition): void {
    const blocks = this.#ofRows();
    const at = blocks.findIndex(({ rows }) => rows.some(isWanted));
    const block = blocks[at];
    if (!block) return;
    this.#drawAround(at, blocks);
    const row = block.element.children[block.rows.findIndex(isWanted)];
    if (row) scrollTo(row, edge);
  }

  dispose(): void {
    for (const block of this.#blocks.values()) this.#discard(block);
    this.#blocks = new Map();
  }

  #ofRows = () => [...this.#blocks.values()].filter(({ isHeader }) => !isHeader);

  #create(): Block<T> {
    const block = new Block<T>(false, (rows) => this.drawing.rows(rows));
    this.#watcher.observe(block.element);
    return block;
  }

  #discard(block: Block<T>): void {
    this.#watcher.unobserve(block.element);
    block.stop();
    block.element.remove();
  }

  /**
   * The neighbours are drawn too: a quick thumb must not reach an empty block. In a growing list so is all above: on an
   * iPhone, what is drawn there later moves the rows in sight.
   */
  #drawAround(at: number, blocks: Block<T>[]): void {
    for (const near of blocks.slice(this.#isGrowing ? 0 : Math.max(0, at - 1), at + 2)) near.draw();
  }

  #seen(entries: IntersectionObserverEntry[]): void {
    const blocks = this.#ofRows();
    const byElement = new Map<Element, Block<T>>(blocks.map((block) => [block.element, block]));
    for (const { target, isIntersecting, boundingClientRect } of entries) {
      const block = byElement.get(target);
      if (!block) continue;
      block.isInSight = isIntersecting;
      if (isIntersecting && target.firstElementChild) this.#rowHeight = boundingClientRect.height / block.rows.length;
    }
    for (const [at, block] of blocks.entries()) if (block.isInSight) this.#drawAround(at, blocks);
  }
}
