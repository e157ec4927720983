import { processInBatches } from '#device/timing';
import { yieldIfNeeded } from '../yieldIfNeeded';

const ELEMENTS_PER_STEP = 1200;
const SAMPLES_PER_COLUMN = 8;

const isElement = (node: Node): node is Element => node.nodeType === Node.ELEMENT_NODE;
const countElements = (node: Node): number => (isElement(node) ? node.querySelectorAll('*').length + 1 : 0);

/**
 * Returns copies of the rows with the longest texts of each column. While a table is filled step by step, these rows
 * give its columns their final widths. Otherwise a late row with a long text would change them, and all other rows
 * would have to be laid out again.
 */
async function copyWidestRows(table: HTMLTableElement): Promise<Element> {
  const columns: { row: Element; length: number }[][] = [];
  await processInBatches([...table.rows], 1000, (rows) => {
    for (const row of rows) {
      for (const [index, { textContent }] of [...row.children].entries()) {
        columns[index] ??= [];
        columns[index].push({ row, length: textContent?.trim().length ?? 0 });
      }
    }
  });
  const longestCells = columns.flatMap((cells) =>
    cells.sort((a, b) => b.length - a.length).slice(0, SAMPLES_PER_COLUMN),
  );
  const samples = table.ownerDocument.createElement('tbody');
  for (const row of new Set(longestCells.map(({ row }) => row))) samples.append(row.cloneNode(true));
  return samples;
}

/**
 * Adds a print copy to the page that lays it out, about 1,200 elements at a time. A long report would otherwise block
 * the screen for a second. The browser keeps the layout of the elements that it has already measured.
 */
export async function appendInSteps(body: HTMLElement, copy: HTMLElement): Promise<void> {
  let newElements = 0;

  async function appendWhole(parent: Node, node: Node, elementCount: number): Promise<void> {
    parent.appendChild(node);
    newElements += elementCount;
    if (newElements < ELEMENTS_PER_STEP) return;
    newElements = 0;
    // Asking for a size makes the browser lay out the new elements now.
    body.getBoundingClientRect();
    await yieldIfNeeded();
  }

  async function append(parent: Node, node: Node): Promise<void> {
    const elementCount = countElements(node);
    if (!isElement(node) || elementCount < ELEMENTS_PER_STEP / 4) return appendWhole(parent, node, elementCount);
    const isLongTable = node.localName === 'table' && (node as HTMLTableElement).rows.length > 500;
    // While the table is filled, these rows keep the widths of its columns.
    const samples = isLongTable ? [await copyWidestRows(node as HTMLTableElement)] : [];
    const children = [...node.childNodes];
    node.replaceChildren(...samples);
    parent.appendChild(node);
    for (const child of children) await append(node, child);
    samples[0]?.remove();
  }

  await append(body, copy);
}
