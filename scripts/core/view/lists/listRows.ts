import { effect, signal } from '@preact/signals-core';
import { nothing, render } from 'lit';
import { yieldToScreen } from '#device/timing';
import type { Group } from './dataSource';

/*
 * A list is drawn in blocks. A long one is drawn bit by bit, so that 5,000 rows take little longer than 50:
 *
 * | List                                  | Drawn at once | Drawn later                           |
 * | ------------------------------------- | ------------- | ------------------------------------- |
 * | up to `SHORT_LIST` rows               | all rows      |                                       |
 * | the same, with `isProgressive`        | `BEGINNING`   | the others, right afterwards          |
 * | longer                                | `BEGINNING`   | the others, when they come into sight |
 * | `initialRows` without `isProgressive` | `initialRows` | the others, when they come into sight |
 *
 * `isProgressive` only counts if the list was empty before. The searches for jobs and for diary entries pass
 * `initialRows`, because a few of their tall rows fill the screen.
 */

/**
 * The number of rows in a block. Smaller blocks take longer in total, and larger ones make scrolling stutter. So lists
 * with tall rows pass a smaller `blockSize`. Check Off passes one that suits the columns of its tiles.
 */
const BLOCK_SIZE = 24;
/** The assumed height of a row in pixels, until a row has been measured. */
const ROW_HEIGHT = 60;
const SHORT_LIST = 200;
const BEGINNING = 24;

interface DrawOptions {
  hasHeaders: boolean;
  blockSize?: number;
  initialRows?: number;
  isProgressive?: boolean;
}

interface ListMarkup<T> {
  rows(rows: readonly T[]): unknown;
  header(value: string, rows: readonly T[]): unknown;
}

const hasSameRows = <T>(a: readonly T[], b: readonly T[]) =>
  a.length === b.length && a.every((row, index) => row === b[index]);

/** An element with some of the rows, or with the header above a group. */
class Block<T> {
  readonly element = document.createElement('div');
  readonly #rows = signal<readonly T[]>([]);
  #stopDrawing: (() => void) | undefined;
  isInSight = false;

  constructor(
    readonly isHeader: boolean,
    readonly createMarkup: (rows: readonly T[]) => unknown,
  ) {
    this.element.className = isHeader ? 'heading' : 'rows';
    if (!isHeader) this.element.setAttribute('role', 'list');
  }

  get rows(): readonly T[] {
    return this.#rows.peek();
  }

  /** Without `shouldDraw`, a block with new rows is an empty space of the same height. */
  setRows(rows: readonly T[], shouldDraw: boolean, rowHeight: number): void {
    const hasChanged = !hasSameRows(rows, this.rows);
    if (hasChanged && !shouldDraw) {
      this.removeMarkup();
      this.element.style.height = `${rows.length * rowHeight}px`;
    }
    if (hasChanged) this.#rows.value = rows;
    if (shouldDraw) this.draw();
  }

  draw(): void {
    if (this.#stopDrawing) return;
    this.element.style.height = '';
    this.#stopDrawing = effect(() => void render(this.createMarkup(this.#rows.value), this.element));
  }

  removeMarkup(): void {
    if (this.#stopDrawing) render(nothing, this.element);
    this.#stopDrawing?.();
    this.#stopDrawing = undefined;
  }
}

/** Only moves children in a wrong position, because moving a child takes its focus. */
function arrangeChildren(parent: Element, children: Element[]): void {
  children.forEach((child, index) => {
    const currentChild = parent.children[index];
    if (currentChild !== child) parent.insertBefore(child, currentChild ?? null);
  });
}

/**
 * If the list is in a pane that scrolls by itself, the page around the pane doesn't move, so that the buttons above the
 * list stay in sight.
 */
function scrollTo(row: Element, edge: ScrollLogicalPosition): void {
  const page = row.closest('.pane')?.closest('.page');
  const pageScroll = page?.scrollTop ?? 0;
  row.scrollIntoView({ block: edge });
  if (page) page.scrollTop = pageScroll;
}

export class ListRows<T> {
  /** From top to bottom. Keys are "Kitchen " for a group's header and "Kitchen 24" for its rows from 24 on. */
  #blocks = new Map<string, Block<T>>();
  #rowHeight = ROW_HEIGHT;
  /** The rest of the list is drawn by itself. */
  #isGrowing = false;
  readonly #visibilityObserver = new IntersectionObserver((entries) => this.#updateVisibility(entries));

  constructor(
    readonly element: HTMLElement,
    readonly markup: ListMarkup<T>,
  ) {}

  /** Uses the old blocks again, so that unchanged rows aren't drawn twice. */
  draw(groups: readonly Group<T>[], options: DrawOptions): void {
    const { hasHeaders, blockSize = BLOCK_SIZE, initialRows, isProgressive = false } = options;
    const oldBlocks = this.#blocks;
    this.#blocks = new Map();
    const rowCount = groups.reduce((sum, { rows }) => sum + rows.length, 0);
    this.#isGrowing = isProgressive && rowCount <= SHORT_LIST && !oldBlocks.size;
    const rowsToDraw = initialRows ?? (rowCount > SHORT_LIST || this.#isGrowing ? BEGINNING : SHORT_LIST);
    let rowsAbove = 0;
    for (const { value, rows } of groups) {
      if (value !== undefined && hasHeaders) {
        const key = `${value} `;
        const header = oldBlocks.get(key) ?? new Block<T>(true, (ownRows) => this.markup.header(value, ownRows));
        this.#blocks.set(key, header);
        header.setRows(rows, true, 0);
      }
      for (let start = 0; start < rows.length; start += blockSize) {
        const key = `${value} ${start}`;
        const block = oldBlocks.get(key) ?? this.#createRowBlock();
        this.#blocks.set(key, block);
        const shouldDraw = block.isInSight || rowsAbove + start < rowsToDraw;
        block.setRows(rows.slice(start, start + blockSize), shouldDraw, this.#rowHeight);
      }
      rowsAbove += rows.length;
    }
    for (const [key, block] of oldBlocks) if (!this.#blocks.has(key)) this.#removeBlock(block);
    arrangeChildren(
      this.element,
      [...this.#blocks.values()].map(({ element }) => element),
    );
    if (this.#isGrowing) void this.#drawRemainingBlocks();
  }

  /** Pauses in between, so that the app reacts to taps. Stops when `draw` is called again or the list is removed. */
  async #drawRemainingBlocks(): Promise<void> {
    const blocks = this.#blocks;
    await new Promise(requestAnimationFrame);
    let lastPause = 0;
    for (const block of this.#getRowBlocks()) {
      if (performance.now() - lastPause > 10) {
        await yieldToScreen();
        lastPause = performance.now();
      }
      if (blocks !== this.#blocks) return;
      block.draw();
    }
  }

  scrollToRow(isTarget: (row: T) => boolean, edge: ScrollLogicalPosition): void {
    const blocks = this.#getRowBlocks();
    const blockIndex = blocks.findIndex(({ rows }) => rows.some(isTarget));
    const block = blocks[blockIndex];
    if (!block) return;
    this.#drawAround(blockIndex, blocks);
    const rowElement = block.element.children[block.rows.findIndex(isTarget)];
    if (rowElement) scrollTo(rowElement, edge);
  }

  dispose(): void {
    for (const block of this.#blocks.values()) this.#removeBlock(block);
    this.#blocks = new Map();
  }

  #getRowBlocks = () => [...this.#blocks.values()].filter(({ isHeader }) => !isHeader);

  #createRowBlock(): Block<T> {
    const block = new Block<T>(false, (rows) => this.markup.rows(rows));
    this.#visibilityObserver.observe(block.element);
    return block;
  }

  #removeBlock(block: Block<T>): void {
    this.#visibilityObserver.unobserve(block.element);
    block.removeMarkup();
    block.element.remove();
  }

  /**
   * Draws a block and its two neighbours, so that the user doesn't reach an empty block when they scroll fast. In a
   * growing list, all blocks above are drawn as well: on an iPhone, the visible rows would move if a block above them
   * were drawn later.
   */
  #drawAround(index: number, blocks: Block<T>[]): void {
    const start = this.#isGrowing ? 0 : Math.max(0, index - 1);
    for (const block of blocks.slice(start, index + 2)) block.draw();
  }

  #updateVisibility(entries: IntersectionObserverEntry[]): void {
    const blocks = this.#getRowBlocks();
    const blocksByElement = new Map<Element, Block<T>>(blocks.map((block) => [block.element, block]));
    for (const { target, isIntersecting, boundingClientRect } of entries) {
      const block = blocksByElement.get(target);
      if (!block) continue;
      block.isInSight = isIntersecting;
      const isDrawn = !!target.firstElementChild;
      if (isIntersecting && isDrawn) this.#rowHeight = boundingClientRect.height / block.rows.length;
    }
    for (const [index, block] of blocks.entries()) if (block.isInSight) this.#drawAround(index, blocks);
  }
}
