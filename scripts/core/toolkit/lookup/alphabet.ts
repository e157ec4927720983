import { html, type TemplateResult } from 'lit';
import { attempt } from '#core/view/layers/attempt';
import { translate } from '#session/language/translation';

const LETTERS = [...'#ABCDEFGHIJKLMNOPQRSTUVWXYZ'];

/** The letters beside a long list; "Top" answers "#". */
export function alphabet(id: string, select: (letter: string) => unknown): TemplateResult {
  const letter = (one: string) =>
    html`<button type="button" @click=${() => attempt('tap', () => select(one))}>${one === '#' ? translate('Top') : one}</button>`;
  return html`<div class="lookupAlphabet" data-repeats id=${id}>${LETTERS.map(letter)}</div>`;
}
