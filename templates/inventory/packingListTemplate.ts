/*
 * Builds a list template for packing materials, where each row has a counter button and a button
 * that clears it. The caller supplies the counters and the count function, so the template keeps
 * no numbers itself.
 */
import '#styles/work/packing.css';
import { html } from 'lit';
import { button } from '#core/view/controls/commands';
import type { Template } from '#core/view/lists/listRow';
import type { Code } from '#database/rows';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

interface Counters {
  shown(code: string): string;
  has(code: string): boolean;
  clear(code: string): void;
}

/** A material with its counter. */
export const packingListTemplate = (counters: Counters, count: (code: string) => unknown): Template<Code> => ({
  row: ({ cdesc }) => html`<div>${translate(cdesc)}</div>`,
  // Keyed by the material's code, the same check decides this class, the quiet look of the counter
  // and whether the clear button is shown.
  look: ({ ccode }) => `packRow ${counters.has(ccode) ? 'packCounted' : ''}`,
  actions({ ccode, cdesc }) {
    const name = translate(cdesc);
    const clear = { text: `${translate('Clear')} ${name}`, icon: 'trash', iconOnly: true, shown: counters.has(ccode) };
    return html`
      ${button({ ...clear, run: () => counters.clear(ccode) })}
      <button type="button" data-repeats class="packCounter ${counters.has(ccode) ? '' : 'quiet'}" aria-label="${name} +"
        @click=${() => count(ccode)}><output>${strings.num(counters.shown(ccode))}</output></button>`;
  },
});
