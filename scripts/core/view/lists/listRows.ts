import { effect, signal } from '@preact/signals-core';
import { nothing, render } from 'lit';
import { yieldToScreen } from '#device/timing';
import type { Group } from './dataSource';

/** The number of rows in a block. Smaller blocks take longer in total, and larger ones make scrolling stutter. */
const BLOCK_SIZE = 24;
/** The assumed height of a row in pixels, until a row has been measured. */
const ROW_HEIGHT = 60;
/** The highest number of rows in a list that is drawn as a whole. Of a longer one, only the visible blocks are. */
const SHORT_LIST = 200;
/** The number of rows that are drawn first in any other list. */
const BEGINNING = 24;

interface DrawOptions {
  /** Whether each group has a header above its rows. */
  hasHeaders: boolean;
  /** The number of rows in a block. */
  blockSize?: number;
  /** The number of rows that are drawn at once. By default, this depends on the length of the list. */
  initialRows?: number;
  /** Draws the beginning of a short list first and then the rest, so that the user sees the first rows sooner. */
  isProgressive?: boolean;
}

interface ListMarkup<T> {
  rows(rows: readonly T[]): unknown;
  header(value: string, rows: readonly T[]): unknown;
}

/** Whether two lists contain the same row objects in the same order. */
const hasSameRows = <T>(a: readonly T[], b: readonly T[]) =>
  a.length === b.length && a.every((row, index) => row === b[index]);

/**
 * A part of a long list, which is drawn separately: an element with some of the rows, or with the header above a group.
 * Once a block has been drawn, it is drawn again whenever a signal changes that its markup reads.
 */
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

  /**
   * Replaces the rows. Without `shouldDraw`, new rows aren't drawn yet, because this would take time. The block is then
   * an empty space of the same height.
   */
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

  /** Makes the block empty, but keeps its rows, so that it can be drawn again. */
  removeMarkup(): void {
    if (this.#stopDrawing) render(nothing, this.element);
    this.#stopDrawing?.();
    this.#stopDrawing = undefined;
  }
}

/** Sorts the children of an element. Only moves those in a wrong position, because moving a child takes its focus. */
function arrangeChildren(parent: Element, children: Element[]): void {
  children.forEach((child, index) => {
    const currentChild = parent.children[index];
    if (currentChild !== child) parent.insertBefore(child, currentChild ?? null);
  });
}

/**
 * Scrolls to a row. If the list is in a pane that scrolls by itself, the page around the pane doesn't move, so that the
 * buttons above the list stay in sight.
 */
function scrollTo(row: Element, edge: ScrollLogicalPosition): void {
  const page = row.closest('.pane')?.closest('.page');
  const pageScroll = page?.scrollTop ?? 0;
  row.scrollIntoView({ block: edge });
  if (page) page.scrollTop = pageScroll;
}

/**
 * Draws the rows of a list in blocks. Of a long list, only the blocks in sight are drawn, so that 5,000 rows take
 * little longer than 50.
 */
export class ListRows<T> {
  /**
   * The blocks from top to bottom. Keys are "Kitchen " for a group's header and "Kitchen 24" for its rows from 24 on.
   */
  #blocks = new Map<string, Block<T>>();
  #rowHeight = ROW_HEIGHT;
  /** Whether the beginning of the list has been drawn, and the rest follows by itself. */
  #isGrowing = false;
  readonly #visibilityObserver = new IntersectionObserver((entries) => this.#updateVisibility(entries));

  constructor(
    readonly element: HTMLElement,
    readonly markup: ListMarkup<T>,
  ) {}

  /** Shows these groups. Blocks that were there before are used again, so that unchanged rows aren't drawn twice. */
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

  /**
   * Draws all blocks once the beginning of the list is on the screen. Pauses in between, so that the app reacts to
   * taps. Stops when `draw` is called again or the list is removed.
   */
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

  /** Scrolls to the first row that fits the condition, after drawing the block in which it is. */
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

  /** Runs when blocks come into sight or leave it. Draws the visible blocks and measures the height of their rows. */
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
