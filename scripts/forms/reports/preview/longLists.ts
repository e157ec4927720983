import { AsyncDirective, directive } from 'lit/async-directive.js';
import { isTemplateResult } from 'lit/directive-helpers.js';
import { guard } from 'lit/directives/guard.js';
import { yieldToScreen } from '#device/timing';

const ROWS_AT_ONCE = 250;

class Growing extends AsyncDirective {
  #rows: readonly unknown[] = [];
  #shown = 0;

  render(rows: readonly unknown[]): unknown {
    this.#rows = rows;
    this.#shown ||= 1;
    void this.#grow(rows);
    return this.#slices();
  }

  override reconnected(): void {
    void this.#grow(this.#rows);
  }

  #slices(): unknown[] {
    return Array.from({ length: this.#shown }, (_, place) =>
      guard([this.#rows], () => this.#rows.slice(place * ROWS_AT_ONCE, (place + 1) * ROWS_AT_ONCE)),
    );
  }

  async #grow(rows: readonly unknown[]): Promise<void> {
    while (this.#shown * ROWS_AT_ONCE < rows.length) {
      await yieldToScreen();
      if (!this.isConnected || rows !== this.#rows) return;
      this.#shown++;
      this.setValue(this.#slices());
    }
  }
}

const growing = directive(Growing);

/** The same markup, but its long lists come a slice at a time: the first rows are read while the others follow. */
export function sliceLongLists(part: unknown): unknown {
  if (isTemplateResult(part)) return { ...part, values: part.values.map(sliceLongLists) };
  if (!Array.isArray(part)) return part;
  return part.length > ROWS_AT_ONCE ? growing(part) : part.map(sliceLongLists);
}
