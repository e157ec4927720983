import { processInBatches } from '#device/timing';
import { yieldIfNeeded } from '../yieldIfNeeded';

const ELEMENTS_PER_STEP = 1200;
const SAMPLES_PER_COLUMN = 8;

const isElement = (node: Node): node is Element => node.nodeType === Node.ELEMENT_NODE;
const countElements = (node: Node): number => (isElement(node) ? node.querySelectorAll('*').length + 1 : 0);

/**
 * While a long table is filled step by step, copies of the rows with the longest texts give the columns their final
 * widths. Otherwise a later row could make its column wider, and the browser would have to lay out all rows again.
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

/** Pauses between the steps, because a long report would otherwise block the screen for a second. */
export async function appendInSteps(body: HTMLElement, copy: HTMLElement): Promise<void> {
  let newElements = 0;

  async function appendWhole(parent: Node, node: Node, elementCount: number): Promise<void> {
    parent.appendChild(node);
    newElements += elementCount;
    if (newElements < ELEMENTS_PER_STEP) return;
    newElements = 0;
    // Reading a size forces the browser to lay out the new elements now. It doesn't lay out the earlier ones again.
    body.getBoundingClientRect();
    await yieldIfNeeded();
  }

  async function append(parent: Node, node: Node): Promise<void> {
    const elementCount = countElements(node);
    if (!isElement(node) || elementCount < ELEMENTS_PER_STEP / 4) return appendWhole(parent, node, elementCount);
    const isLongTable = node.localName === 'table' && (node as HTMLTableElement).rows.length > 500;
    const sampleRows = isLongTable ? [await copyWidestRows(node as HTMLTableElement)] : [];
    const children = [...node.childNodes];
    node.replaceChildren(...sampleRows);
    parent.appendChild(node);
    for (const child of children) await append(node, child);
    sampleRows[0]?.remove();
  }

  await append(body, copy);
}
