import { render, type TemplateResult } from 'lit';
import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import { printer } from '#device/apps/printer';
import { bb } from '#session/bb';
import paper from '#styles/shared/print.css?inline';

declare module '#session/bb' {
  interface BlackboardValues {
    /** Left by the Print screen for the page that it opens: prints the element of this id. */
    popupCircle: (id: string) => unknown;
  }
}

const JOB_NAME = 'tavu Print Job.html';

/** What is drawn on a canvas is no part of its markup. */
function copyOf(region: Element): Node {
  const copy = region.cloneNode(true) as Element;
  const drawn = region.querySelectorAll('canvas');
  for (const [place, canvas] of copy.querySelectorAll('canvas').entries()) {
    canvas.replaceWith(Object.assign(new Image(), { src: drawn[place]!.toDataURL(), className: canvas.className }));
  }
  return copy;
}

function contentOf(what: string | TemplateResult): Node | undefined {
  if (typeof what === 'string') {
    const region = document.getElementById(what);
    return region ? copyOf(region) : undefined;
  }
  const holder = document.createElement('div');
  const drawn = render(what, holder);
  drawn.setConnected(false);
  return holder;
}

export const print = {
  /** Prints the element of this id, or a template that need not be on screen. */
  async print(what: string | TemplateResult): Promise<void> {
    const content = printer.isAvailable() && contentOf(what);
    if (!content) return;
    const sheet = document.createElement('div');
    sheet.append(Object.assign(document.createElement('style'), { textContent: paper }), content);
    const outcome = await printer.print(sheet, JOB_NAME);
    // The user has seen the browser's own dialog to its end, and knows more than we do.
    if (outcome === 'handedOver') return;
    await message.alert(outcome === 'printed' ? 'Printing Complete' : 'Print Request was Canceled', {
      title: 'Printing Complete',
    });
  },

  /** On the one visit that follows a choice on the Print screen, the floating button prints this element. */
  setPrint(id: string): void {
    const action = bb.getOnce('popupCircle');
    currentVisit().setRefresh(action ? () => action(id) : undefined, 'reports', 'Print');
  },
};
