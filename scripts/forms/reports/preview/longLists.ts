import { AsyncDirective, directive } from 'lit/async-directive.js';
import { isTemplateResult } from 'lit/directive-helpers.js';
import { guard } from 'lit/directives/guard.js';
import { yieldToScreen } from '#device/timing';

const SLICE_SIZE = 250;

class GrowingList extends AsyncDirective {
  #rows: readonly unknown[] = [];
  #visibleSlices = 0;

  render(rows: readonly unknown[]): unknown {
    this.#rows = rows;
    this.#visibleSlices ||= 1;
    void this.#addSlices(rows);
    return this.#drawSlices();
  }

  override reconnected(): void {
    void this.#addSlices(this.#rows);
  }

  /** `guard` prevents that slices are rendered again. */
  #drawSlices(): unknown[] {
    return Array.from({ length: this.#visibleSlices }, (_, index) =>
      guard([this.#rows], () => this.#rows.slice(index * SLICE_SIZE, (index + 1) * SLICE_SIZE)),
    );
  }

  async #addSlices(rows: readonly unknown[]): Promise<void> {
    while (this.#visibleSlices * SLICE_SIZE < rows.length) {
      await yieldToScreen();
      if (!this.isConnected || rows !== this.#rows) return;
      this.#visibleSlices++;
      this.setValue(this.#drawSlices());
    }
  }
}

const growingList = directive(GrowingList);

/**
 * Long lists are rendered slice by slice. Otherwise the user would see nothing until all of the thousands of rows in a
 * large report are rendered.
 */
export function sliceLongLists(part: unknown): unknown {
  if (isTemplateResult(part)) return { ...part, values: part.values.map(sliceLongLists) };
  if (!Array.isArray(part)) return part;
  return part.length > SLICE_SIZE ? growingList(part) : part.map(sliceLongLists);
}
