import { render, type TemplateResult } from 'lit';
import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import { printer } from '#device/apps/printer';
import { bb } from '#session/bb';
import printStyles from '#styles/shared/print.css?inline';

declare module '#session/bb' {
  interface BlackboardValues {
    /**
     * Prints the element with this id. Is set before a page opens that the user wants to print, but not by the app
     * itself.
     */
    popupCircle: (id: string) => unknown;
  }
}

const JOB_NAME = 'tavu Print Job.html';

/** Copies an element for printing. Replaces each canvas by a picture, because the copy of a canvas is empty. */
function copyElement(element: Element): Node {
  const copy = element.cloneNode(true) as Element;
  const originalCanvases = element.querySelectorAll('canvas');
  for (const [index, canvas] of copy.querySelectorAll('canvas').entries()) {
    const src = originalCanvases[index]!.toDataURL();
    canvas.replaceWith(Object.assign(new Image(), { src, className: canvas.className }));
  }
  return copy;
}

/**
 * Returns the content for the printer: a copy of the element with this id, or a new element in which the template was
 * rendered. Returns undefined if the page has no such element.
 */
function createContent(idOrTemplate: string | TemplateResult): Node | undefined {
  if (typeof idOrTemplate === 'string') {
    const element = document.getElementById(idOrTemplate);
    return element ? copyElement(element) : undefined;
  }
  const container = document.createElement('div');
  const part = render(idOrTemplate, container);
  // Stop the updates of the template, because the printed copy doesn't change any more.
  part.setConnected(false);
  return container;
}

/** Prints a part of a page, such as a list or a text. */
export const print = {
  /** Prints the element with this id, or a template, which doesn't have to be on the screen. */
  async print(idOrTemplate: string | TemplateResult): Promise<void> {
    const content = printer.isAvailable() && createContent(idOrTemplate);
    if (!content) return;
    const sheet = document.createElement('div');
    sheet.append(Object.assign(document.createElement('style'), { textContent: printStyles }), content);
    const outcome = await printer.print(sheet, JOB_NAME);
    // "handedOver" means that the browser has shown its own dialog, and doesn't report whether the user has printed.
    if (outcome === 'handedOver') return;
    await message.alert(outcome === 'printed' ? 'Printing Complete' : 'Print Request was Canceled', {
      title: 'Printing Complete',
    });
  },

  /**
   * If the page was opened for printing, shows a floating button that prints the element with this id. The button only
   * shows once: when the page is opened again, it has no such button.
   */
  setPrint(id: string): void {
    const printElement = bb.getOnce('popupCircle');
    // In spite of its name, `setRefresh` shows a floating button with any icon and text.
    currentVisit().setRefresh(printElement ? () => printElement(id) : undefined, 'reports', 'Print');
  },
};
