import { effect } from '@preact/signals-core';
import { noChange } from 'lit';
import { AsyncDirective, directive } from 'lit/async-directive.js';

/**
 * A lit directive for a part of a template. When a signal changes that this part reads, only this part is drawn again,
 * and not the whole page. While the part isn't on the page, nothing is drawn.
 */
class ReactivePart extends AsyncDirective {
  #draw: () => unknown = () => noChange;
  #stopEffect?: () => void;

  render(draw: () => unknown): unknown {
    this.#draw = draw;
    return this.isConnected ? this.#startEffect() : draw();
  }

  override disconnected(): void {
    this.#stopEffect?.();
  }

  override reconnected(): void {
    this.setValue(this.#startEffect());
  }

  /** Draws the part and returns the result. After a change of a signal, draws it again and updates the page. */
  #startEffect(): unknown {
    let firstDrawing: { markup: unknown } | undefined;
    this.#stopEffect?.();
    this.#stopEffect = effect(() => {
      const markup = this.#draw();
      if (firstDrawing) this.setValue(markup);
      else firstDrawing = { markup };
    });
    return firstDrawing?.markup;
  }
}

/** Draws a part of a template again when a signal changes that it reads: `${reactivePart(() => html`…`)}`. */
export const reactivePart = directive(ReactivePart);
