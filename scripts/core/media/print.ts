import { render, type TemplateResult } from 'lit';
import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import { printer } from '#device/apps/printer';
import { bb } from '#session/bb';
import printStyles from '#styles/shared/print.css?inline';

declare module '#session/bb' {
  interface BlackboardValues {
    /** The next page that calls `setPrint` gets a button that runs this function. The app doesn't set it yet. */
    popupCircle: (id: string) => unknown;
  }
}

const JOB_NAME = 'tavu Print Job.html';

/** The copy of a canvas is empty, so a picture replaces it. */
function copyElement(element: Element): Node {
  const copy = element.cloneNode(true) as Element;
  const originalCanvases = element.querySelectorAll('canvas');
  for (const [index, canvas] of copy.querySelectorAll('canvas').entries()) {
    const src = originalCanvases[index]!.toDataURL();
    canvas.replaceWith(Object.assign(new Image(), { src, className: canvas.className }));
  }
  return copy;
}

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

export const print = {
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

  setPrint(id: string): void {
    const printElement = bb.getOnce('popupCircle');
    // In spite of its name, `setRefresh` shows a floating button with any icon and text.
    currentVisit().setRefresh(printElement ? () => printElement(id) : undefined, 'reports', 'Print');
  },
};
