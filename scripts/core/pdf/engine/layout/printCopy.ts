import { render, type TemplateResult } from 'lit';
import { isTemplateResult } from 'lit/directive-helpers.js';
import { yieldIfNeeded } from '../yieldIfNeeded';

export type PrintContent = TemplateResult | Element;

/** A document without a window, so that copies in it load nothing and run no scripts. */
let copyDocument: Document | undefined;

/** `importNode` copies neither the options that the user has selected in lists, nor the drawings on canvases. */
function copyElement(element: Element, targetDocument: Document): Element {
  const copy = targetDocument.importNode(element, true);
  const copiedOptions = copy.querySelectorAll('option');
  for (const [index, { selected }] of element.querySelectorAll('option').entries()) {
    copiedOptions[index]!.selected = selected;
  }
  const copiedCanvases = copy.querySelectorAll('canvas');
  for (const [index, canvas] of element.querySelectorAll('canvas').entries()) {
    if (canvas.width && canvas.height) copiedCanvases[index]!.getContext('2d')?.drawImage(canvas, 0, 0);
  }
  return copy;
}

const ROWS_PER_STEP = 50;

/**
 * Renders the lists after everything else, 50 rows at a time, so that the app still reacts to taps while a report with
 * thousands of rows is rendered.
 */
async function renderInSteps(content: unknown, marker: ChildNode, targetDocument: Document): Promise<void> {
  const listsByMarker = new Map<Comment, unknown[]>();
  /** An empty HTML comment marks the place where a list is rendered later. */
  function removeLists(part: unknown): unknown {
    if (isTemplateResult(part)) return { ...part, values: part.values.map(removeLists) };
    if (!Array.isArray(part) || !part.flat().some((item) => isTemplateResult(item))) return part;
    const listMarker = targetDocument.createComment('');
    listsByMarker.set(listMarker, part);
    return listMarker;
  }

  const fragment = targetDocument.createDocumentFragment();
  const contentWithoutLists = Array.isArray(content) ? content.map(removeLists) : removeLists(content);
  render(contentWithoutLists, fragment, { creationScope: targetDocument });
  marker.before(fragment);
  for (const [listMarker, rows] of listsByMarker) {
    for (let start = 0; start < rows.length; start += ROWS_PER_STEP) {
      await yieldIfNeeded();
      await renderInSteps(rows.slice(start, start + ROWS_PER_STEP), listMarker, targetDocument);
    }
  }
}

export async function createPrintCopy(content: PrintContent): Promise<HTMLElement> {
  copyDocument ??= document.implementation.createHTMLDocument();
  const copy = copyDocument.createElement('div');
  if (isTemplateResult(content)) {
    await renderInSteps(content, copy.appendChild(copyDocument.createComment('')), copyDocument);
  } else copy.append(copyElement(content as Element, copyDocument));
  return copy;
}
