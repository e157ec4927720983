import { effect } from '@preact/signals-core';
import { noChange } from 'lit';
import { AsyncDirective, directive } from 'lit/async-directive.js';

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

  /** Returns the first drawing. After a change of a signal, the next drawing replaces it on the page. */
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

/**
 * When a signal changes that this part of a template reads, only the part is drawn again, and not the whole page:
 * `${reactivePart(() => html`…`)}`.
 */
export const reactivePart = directive(ReactivePart);
