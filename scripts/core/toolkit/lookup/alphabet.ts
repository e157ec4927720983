import { html, type TemplateResult } from 'lit';
import { attempt } from '#core/view/dialogs/attempt';
import { translate } from '#session/language/translation';

/** "#" is the button "Top". */
const LETTERS = [...'#ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
const { compare } = new Intl.Collator();

/** "E" for "Étagère". */
const initialOf = (name: string): string => name.trim().normalize('NFD').charAt(0).toUpperCase();

/** If no name begins with the letter, returns the first row of a later letter, or the last row. */
export function findRowByLetter<T>(letter: string, rows: readonly T[], nameOf: (row: T) => string): T | undefined {
  if (letter === '#') return rows[0];
  const initials = rows.map((row) => initialOf(nameOf(row)));
  const index = initials.indexOf(letter);
  const rowIndex = index < 0 ? initials.findIndex((initial) => compare(initial, letter) > 0) : index;
  return rows[rowIndex] ?? rows.at(-1);
}

export function alphabet(id: string, onSelect: (letter: string) => unknown): TemplateResult {
  const letterButton = (letter: string) =>
    html`<button type="button" @click=${() => attempt('tap', () => onSelect(letter))}>${letter === '#' ? translate('Top') : letter}</button>`;
  return html`<div class="lookupAlphabet" data-repeats id=${id}>${LETTERS.map(letterButton)}</div>`;
}
