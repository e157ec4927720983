import { effect } from '@preact/signals-core';
import { noChange } from 'lit';
import { AsyncDirective, directive } from 'lit/async-directive.js';

/**
 * A lit directive that draws a part of a template again when a signal changes that it reads. The page around it isn't
 * drawn again. It stops while the part isn't on the page.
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

  /** Draws now and returns the result. Each later drawing replaces it on the page. */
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
