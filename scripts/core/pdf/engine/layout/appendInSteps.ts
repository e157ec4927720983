import { processInBatches } from '#device/timing';
import { yieldIfNeeded } from '../yieldIfNeeded';

const elementsAtOnce = 1200;
const samplesOfColumn = 8;

const isElement = (node: Node): node is Element => node.nodeType === Node.ELEMENT_NODE;
const sizeOf = (node: Node): number => (isElement(node) ? node.querySelectorAll('*').length + 1 : 0);

/**
 * Copies of the rows with the longest texts. Standing in a table while it grows, they give its columns their
 * widths from the start: a late row that widens one would have all the others laid out again.
 */
async function widestRows(table: HTMLTableElement): Promise<Element> {
  const columns: { row: Element; length: number }[][] = [];
  await processInBatches([...table.rows], 1000, (rows) => {
    for (const row of rows) {
      for (const [index, { textContent }] of [...row.children].entries()) {
        columns[index] ??= [];
        columns[index].push({ row, length: textContent?.trim().length ?? 0 });
      }
    }
  });
  const longest = columns.flatMap((cells) => cells.sort((a, b) => b.length - a.length).slice(0, samplesOfColumn));
  const samples = table.ownerDocument.createElement('tbody');
  for (const row of new Set(longest.map(({ row }) => row))) samples.append(row.cloneNode(true));
  return samples;
}

/** Laid out at once, a long report would hold the screen for a second. The browser keeps what it has measured. */
export async function appendInSteps(body: HTMLElement, copy: HTMLElement): Promise<void> {
  let unmeasured = 0;

  async function addWhole(parent: Node, node: Node, size: number): Promise<void> {
    parent.appendChild(node);
    unmeasured += size;
    if (unmeasured < elementsAtOnce) return;
    unmeasured = 0;
    body.getBoundingClientRect();
    await yieldIfNeeded();
  }

  async function add(parent: Node, node: Node): Promise<void> {
    const size = sizeOf(node);
    if (!isElement(node) || size < elementsAtOnce / 4) return addWhole(parent, node, size);
    const isLongTable = node.localName === 'table' && (node as HTMLTableElement).rows.length > 500;
    const samples = isLongTable ? [await widestRows(node as HTMLTableElement)] : [];
    const children = [...node.childNodes];
    node.replaceChildren(...samples);
    parent.appendChild(node);
    for (const child of children) await add(node, child);
    samples[0]?.remove();
  }

  await add(body, copy);
}
