import { signal } from '@preact/signals-core';
import { html, type TemplateResult } from 'lit';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import type { Command } from '../controls/commands';
import { commitTyping } from '../controls/typing';
import { attempt } from './attempt';
import { openedModals } from './openedModals';

/** What a dialog shows, and what its buttons do. */
export interface ModalView {
  /** The element's ID, for styles and tests. */
  id?: string;
  title: string;
  content: TemplateResult;
  /**
   * The buttons from left to right. The last one is filled, unless another one is `primary`. The default is "Close".
   */
  buttons?: readonly Command[];
  /**
   * A "tall" dialog always has the same height, and a "full" one fills the screen. In both, the content is a column of
   * bars and of `.pane` elements that scroll.
   */
  layout?: 'tall' | 'full' | 'actionSheet';
  /** What the back button does instead of closing the dialog. */
  onBack?(): unknown;
}

export interface OpenModal {
  /** The number of the dialog: 1 for the first one since the app started, then 2, and so on. */
  serial: number;
  draw(): ModalView;
  close(): void;
}

/** The open dialogs, from the lowest to the topmost. */
const stack = signal<readonly OpenModal[]>([]);

/** Draws a dialog. If this fails, shows an error in its place, because otherwise all dialogs would disappear. */
function drawSafely(draw: () => ModalView): ModalView {
  try {
    return draw();
  } catch (error) {
    events.emit('failure', { label: 'modal', error });
    const content = html`${translate('This window could not be shown. Please close it and try again.')}`;
    return { title: 'Error', content };
  }
}

/**
 * Returns the open dialogs, from the lowest to the topmost. An `effect` that calls this runs again when they change.
 */
export const getOpenModals = (): readonly OpenModal[] => stack.value;

/**
 * Dialogs over the page, such as forms. When one closes, the dialog below still has everything that the user has typed.
 */
export const modals = {
  /**
   * Opens a dialog, and waits until it closes. Returns the answer that its buttons pass to `close`, or undefined if the
   * user goes back or leaves the page. The dialog is drawn again whenever a signal changes that `draw` reads.
   */
  show<T = void>(draw: (close: (answer?: T) => void) => ModalView): Promise<T | undefined> {
    return new Promise((resolve) => {
      const close = (answer?: T) => {
        commitTyping();
        stack.value = stack.peek().filter((other) => other !== modal);
        resolve(answer);
      };
      const modal: OpenModal = {
        serial: ++openedModals.count,
        draw: () => drawSafely(() => draw(close)),
        close: () => close(),
      };
      stack.value = [...stack.peek(), modal];
    });
  },

  /** Closes the topmost dialog, for the back button. */
  back(): void {
    const topModal = stack.peek().at(-1);
    if (topModal) void attempt('back', topModal.draw().onBack ?? topModal.close);
  },

  /** Closes all dialogs, because the user leaves their page. */
  closeAll(): void {
    for (const modal of stack.peek().toReversed()) modal.close();
  },

  /** An `effect` that calls this or `topSerial` runs again when a dialog opens or closes. */
  isOpen: (): boolean => stack.value.length > 0,
  /** The number of the topmost dialog, or 0 if only the page is on the screen. */
  topSerial: (): number => stack.value.at(-1)?.serial ?? 0,
};

events.on('sessionReset', modals.closeAll);
