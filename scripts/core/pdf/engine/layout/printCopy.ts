import { render, type TemplateResult } from 'lit';
import { isTemplateResult } from 'lit/directive-helpers.js';
import { yieldIfNeeded } from '../yieldIfNeeded';

export type PrintContent = TemplateResult | Element;

/** A document without a window: nothing in it runs, and nothing in it is fetched. */
let workshop: Document | undefined;

function copyOf(element: Element, into: Document): Element {
  const copy = into.importNode(element, true);
  const choices = copy.querySelectorAll('option');
  for (const [index, { selected }] of element.querySelectorAll('option').entries()) choices[index]!.selected = selected;
  const canvases = copy.querySelectorAll('canvas');
  for (const [index, canvas] of element.querySelectorAll('canvas').entries()) {
    if (canvas.width && canvas.height) canvases[index]!.getContext('2d')?.drawImage(canvas, 0, 0);
  }
  return copy;
}

const rowsAtOnce = 50;

/** Draws the lists in a template after the rest and a few rows at a time, so that thousands hold up no tap. */
async function draw(value: unknown, place: ChildNode, scope: Document): Promise<void> {
  const lists = new Map<Comment, unknown[]>();
  function withoutLists(part: unknown): unknown {
    if (isTemplateResult(part)) return { ...part, values: part.values.map(withoutLists) };
    if (!Array.isArray(part) || !part.flat().some((item) => isTemplateResult(item))) return part;
    const marker = scope.createComment('');
    lists.set(marker, part);
    return marker;
  }

  const drawn = scope.createDocumentFragment();
  render(Array.isArray(value) ? value.map(withoutLists) : withoutLists(value), drawn, { creationScope: scope });
  place.before(drawn);
  for (const [marker, rows] of lists) {
    for (let start = 0; start < rows.length; start += rowsAtOnce) {
      await yieldIfNeeded();
      await draw(rows.slice(start, start + rowsAtOnce), marker, scope);
    }
  }
}

/** The content inside an element of its own that is on no screen, and may be changed at will. */
export async function createPrintCopy(content: PrintContent): Promise<HTMLElement> {
  workshop ??= document.implementation.createHTMLDocument();
  const copy = workshop.createElement('div');
  if (isTemplateResult(content)) await draw(content, copy.appendChild(workshop.createComment('')), workshop);
  else copy.append(copyOf(content as Element, workshop));
  return copy;
}
