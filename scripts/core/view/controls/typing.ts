import { noChange } from 'lit';
import { Directive, directive, type PropertyPart } from 'lit/directive.js';
import { normalizeTypedNumber } from '#session/formats/numbers';
import { plainDates } from '#values/time/dates';

/*
 * A page shows a value from its state in a field, and receives the typed text when the user leaves the field:
 *
 *     <input .value=${fieldValue(text)} @input=${trackTyping} @change=${changeHandler(onChange)}>
 *
 * Until then, the typed text stays in the field (`editedField`), even if the page is drawn again.
 */

type TextElement = HTMLInputElement | HTMLTextAreaElement;

export const TEXT_FIELD_SELECTOR = 'textarea, input:not([type=checkbox], [type=radio], [type=button])';

const pageStateValues = new WeakMap<Element, string>();
let editedField: TextElement | undefined;

function showStateValue(element: TextElement): void {
  const value = pageStateValues.get(element) ?? '';
  if (element !== editedField && element.value !== value) element.value = value;
}

class FieldValueDirective extends Directive {
  render = (_value: string) => noChange;

  override update({ element }: PropertyPart, [value]: [string]) {
    pageStateValues.set(element, value);
    showStateValue(element as TextElement);
    return noChange;
  }
}

/** Never replaces what the user is typing. */
export const fieldValue = directive(FieldValueDirective);

/** In numbers and phone numbers, digits of other scripts, such as "٣", become 0–9. */
const getTypedText = ({ value, type, inputMode }: TextElement): string =>
  inputMode === 'decimal' || type === 'tel' ? normalizeTypedNumber(value) : value;

/**
 * Browsers take the year "26" for 0026. This waits until the user leaves the field, because someone who types "2026"
 * also passes through the year 0020.
 */
function completeYear({ target }: Event): void {
  const element = target as TextElement;
  const value = element.value.replace(/^00\d\d-\d\d-\d\d/, (date) => plainDates.toIso(date, 'YYYY-MM-DD'));
  if (value === element.value) return;
  element.value = value;
  element.dispatchEvent(new Event('change'));
}

export function trackTyping({ target }: Event): void {
  editedField = target as TextElement;
  if (editedField.type.startsWith('date')) editedField.addEventListener('blur', completeYear, { once: true });
}

/** In milliseconds. */
const TYPING_PAUSE = 1000;
let pauseTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * For the `input` event of a field whose text must not be lost if the app is closed. Saves a draft whenever the user
 * stops typing for a moment.
 */
export const saveWhileTyping = (saveDraft: (text: string) => unknown) => (event: Event) => {
  const element = event.target as TextElement;
  trackTyping(event);
  clearTimeout(pauseTimer);
  pauseTimer = setTimeout(async () => {
    try {
      if (element === editedField) await saveDraft(getTypedText(element));
    } catch {
      // The text is saved again when the user leaves the field. If this fails as well, the user sees an error.
    }
  }, TYPING_PAUSE);
};

let justFocused: EventTarget | null;

/**
 * For the `focus` and `click` events of a field whose whole text is usually replaced, such as a number or a search. The
 * first tap selects the text, and a second one sets the cursor.
 */
export function selectAll({ type, target }: Event): void {
  if (type === 'focus') justFocused = target;
  else if (target !== justFocused) return;
  else justFocused = null;
  (target as HTMLInputElement).select();
}

/** For the `change` event, which may come twice for the same text: from `commitTyping` and from the browser. */
export async function submitText({ target }: Event, onChange: (text: string) => unknown): Promise<void> {
  const element = target as TextElement;
  const isNewText = element === editedField || element.value !== pageStateValues.get(element);
  if (element === editedField) editedField = undefined;
  if (isNewText) await onChange(getTypedText(element));
  // `onChange` may have changed or refused the text.
  showStateValue(element);
}

/** Call this before the typed text is needed: when the user leaves the page, closes the app or presses a button. */
export function commitTyping(): void {
  editedField?.dispatchEvent(new Event('change'));
}

export function simulateTyping(element: TextElement, text: string): void {
  element.value = text;
  element.dispatchEvent(new Event('input', { bubbles: true }));
}

/**
 * Returns the function that restores the text and the cursor, in case the next characters come from a barcode scanner
 * and don't belong in the field.
 */
export function snapshotField(element: TextElement): () => void {
  const { value, selectionStart, selectionEnd } = element;
  const oldStateValue = pageStateValues.get(element);
  const wasEdited = element === editedField;
  return () => {
    simulateTyping(element, value);
    // A date field updates the state of the page with every character, so the old state has to be restored as well.
    const hasStateChanged = pageStateValues.get(element) !== oldStateValue;
    if (hasStateChanged) element.dispatchEvent(new Event('change'));
    else if (element === editedField && !wasEdited) editedField = undefined;
    if (selectionStart !== null) element.setSelectionRange(selectionStart, selectionEnd);
  };
}
