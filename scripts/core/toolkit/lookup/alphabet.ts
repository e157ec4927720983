import { html, type TemplateResult } from 'lit';
import { attempt } from '#core/view/dialogs/attempt';
import { translate } from '#session/language/translation';

const LETTERS = [...'#ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
const { compare } = new Intl.Collator();

/** "Étagère" stands under E. */
const initialOf = (name: string): string => name.trim().normalize('NFD').charAt(0).toUpperCase();

/** Where a letter begins, or the next one that has rows. */
export function findRowByLetter<T>(letter: string, rows: readonly T[], nameOf: (row: T) => string): T | undefined {
  if (letter === '#') return rows[0];
  const initials = rows.map((row) => initialOf(nameOf(row)));
  const place = initials.indexOf(letter);
  return rows[place < 0 ? initials.findIndex((one) => compare(one, letter) > 0) : place] ?? rows.at(-1);
}

/** The letters beside a long list; "Top" answers "#". */
export function alphabet(id: string, select: (letter: string) => unknown): TemplateResult {
  const letter = (one: string) =>
    html`<button type="button" @click=${() => attempt('tap', () => select(one))}>${one === '#' ? translate('Top') : one}</button>`;
  return html`<div class="lookupAlphabet" data-repeats id=${id}>${LETTERS.map(letter)}</div>`;
}
