import { signal } from '@preact/signals-core';
import { html, type TemplateResult } from 'lit';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import type { Command } from '../controls/commands';
import { commitTyping } from '../controls/typing';
import { attempt } from './attempt';
import { openedModals } from './openedModals';

export interface ModalView {
  /** The element's id, for styles and tests. */
  id?: string;
  title: string;
  content: TemplateResult;
  /** From left to right; the last one is the filled one, unless another is `primary`. Without a list there is "Close". */
  buttons?: readonly Command[];
  /** "tall" keeps its height whatever it holds, "full" takes the screen; in both the body is a column, as in a page that `fills`. */
  layout?: 'tall' | 'full' | 'actionSheet';
  /** What the back button does in place of closing it. */
  onBack?(): unknown;
}

export interface OpenModal {
  /** Counts up with each opening. */
  serial: number;
  draw(): ModalView;
  close(): void;
}

const stack = signal<readonly OpenModal[]>([]);

/** A fault in one modal must not take the dialogs with it that are drawn beside it. */
function drawSafely(draw: () => ModalView): ModalView {
  try {
    return draw();
  } catch (error) {
    events.emit('failure', { label: 'modal', error });
    const content = html`${translate('This window could not be shown. Please close it and try again.')}`;
    return { title: 'Error', content };
  }
}

/** From the bottom up. Read inside an `effect`, they follow. */
export const openModals = (): readonly OpenModal[] => stack.value;

/** Forms and other windows over the page, in a true stack: closing one leaves the one beneath with all that was typed. */
export const modals = {
  /**
   * Opens a window and answers what is given to its `close`; nothing when the user goes back or the page is left.
   * It is drawn again whenever a signal that it reads changes.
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

  /** The back button's way to close the one on top. */
  back(): void {
    const top = stack.peek().at(-1);
    if (top) void attempt('back', top.draw().onBack ?? top.close);
  },

  /** None may outlive its page. */
  closeAll(): void {
    for (const modal of stack.peek().toReversed()) modal.close();
  },

  /** Read inside an `effect`, these follow. */
  isOpen: (): boolean => stack.value.length > 0,
  /** The serial number of the one on top; 0 for the page itself. */
  topSerial: (): number => stack.value.at(-1)?.serial ?? 0,
};

events.on('sessionReset', modals.closeAll);
