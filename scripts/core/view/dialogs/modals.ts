import { signal } from '@preact/signals-core';
import { html, type TemplateResult } from 'lit';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import type { Command } from '../controls/commands';
import { commitTyping } from '../controls/typing';
import { attempt } from './attempt';
import { openedModals } from './openedModals';

export interface ModalView {
  /** The element's ID, for styles and tests. */
  id?: string;
  title: string;
  /** When the dialog opens, the element with the attribute `data-focus` gets the focus. */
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
  /** Counts the dialogs since the app started, from 1. */
  serial: number;
  draw(): ModalView;
  close(): void;
}

const stack = signal<readonly OpenModal[]>([]);

/** If this fails, shows an error instead, because otherwise all dialogs would disappear. */
function drawSafely(draw: () => ModalView): ModalView {
  try {
    return draw();
  } catch (error) {
    events.emit('failure', { label: 'modal', error });
    const content = html`${translate('This window could not be shown. Please close it and try again.')}`;
    return { title: 'Error', content };
  }
}

/** From the lowest to the topmost. An `effect` that calls this runs again when they change. */
export const getOpenModals = (): readonly OpenModal[] => stack.value;

export const modals = {
  /**
   * Returns the answer that the buttons pass to `close`, or undefined if the user goes back or leaves the page. The
   * dialog is drawn again whenever a signal changes that `draw` reads.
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

  back(): void {
    const topModal = stack.peek().at(-1);
    if (topModal) void attempt('back', topModal.draw().onBack ?? topModal.close);
  },

  closeAll(): void {
    for (const modal of stack.peek().toReversed()) modal.close();
  },

  /** An `effect` that calls this or `topSerial` runs again when a dialog opens or closes. */
  isOpen: (): boolean => stack.value.length > 0,
  /** 0 if only the page is on the screen. */
  topSerial: (): number => stack.value.at(-1)?.serial ?? 0,
};

events.on('sessionReset', modals.closeAll);
