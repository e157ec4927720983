import { effect } from '@preact/signals-core';
import { noChange } from 'lit';
import { AsyncDirective, directive } from 'lit/async-directive.js';

class Followed extends AsyncDirective {
  #draw: () => unknown = () => noChange;
  #stop?: () => void;

  render(draw: () => unknown): unknown {
    this.#draw = draw;
    return this.isConnected ? this.#follow() : draw();
  }

  override disconnected(): void {
    this.#stop?.();
  }

  override reconnected(): void {
    this.setValue(this.#follow());
  }

  #follow(): unknown {
    let first: { drawn: unknown } | undefined;
    this.#stop?.();
    this.#stop = effect(() => {
      const drawn = this.#draw();
      if (first) this.setValue(drawn);
      else first = { drawn };
    });
    return first?.drawn;
  }
}

/** A piece of markup that follows its signals by itself: the page around it is not drawn again for them. */
export const reactivePart = directive(Followed);
