import { noChange } from 'lit';
import { Directive, directive, type PropertyPart } from 'lit/directive.js';
import { normalizeTypedNumber } from '#session/formats/numbers';
import { plainDates } from '#values/time/dates';

type TextElement = HTMLInputElement | HTMLTextAreaElement;

/** Matches all fields into which the user can type. */
export const TEXT_FIELD_SELECTOR = 'textarea, input:not([type=checkbox], [type=radio], [type=button])';

/** For each field, the value that it has in the state of the page. The user may have typed something else since. */
const pageStateValues = new WeakMap<Element, string>();
/** The field with typed text that the state of the page doesn't have yet. */
let editedField: TextElement | undefined;

/** Shows the value from the state in a field, unless the user is typing there. */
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

/** `.value=${fieldValue(text)}` shows a value from the state in a field, but never replaces what the user is typing. */
export const fieldValue = directive(FieldValueDirective);

/** Returns the text of a field. In numbers and phone numbers, converts digits of other scripts, such as "٣", to 0–9. */
const getTypedText = ({ value, type, inputMode }: TextElement): string =>
  inputMode === 'decimal' || type === 'tel' ? normalizeTypedNumber(value) : value;

/**
 * Corrects a year that was typed with two digits: browsers take "26" for the year 0026. This waits until the user
 * leaves the field, because someone who types "2026" also passes through the year 0020.
 */
function completeYear({ target }: Event): void {
  const element = target as TextElement;
  const value = element.value.replace(/^00\d\d-\d\d-\d\d/, (date) => plainDates.toIso(date, 'YYYY-MM-DD'));
  if (value === element.value) return;
  element.value = value;
  element.dispatchEvent(new Event('change'));
}

/** Handles the `input` event of a field with `fieldValue`: remembers that the user is typing there. */
export function trackTyping({ target }: Event): void {
  editedField = target as TextElement;
  if (editedField.type.startsWith('date')) editedField.addEventListener('blur', completeYear, { once: true });
}

/** In milliseconds. If the user doesn't type for this time, the draft is saved. */
const TYPING_PAUSE = 1000;
let pauseTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Returns a handler for the `input` event of a field whose text must not be lost if the app is closed. Saves a draft
 * whenever the user stops typing for a moment. The page itself only receives the text when the user leaves the field.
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
 * Handles the `focus` and `click` events of a field whose whole text is usually replaced, such as a number or a search.
 * The first tap selects the text. A second tap sets the cursor as usual.
 */
export function selectAll({ type, target }: Event): void {
  if (type === 'focus') justFocused = target;
  else if (target !== justFocused) return;
  else justFocused = null;
  (target as HTMLInputElement).select();
}

/**
 * Handles the `change` event of a field: passes the typed text to `onChange`, but only once. Then shows the value that
 * the state has now, because `onChange` may have changed or refused the text.
 */
export async function submitText({ target }: Event, onChange: (text: string) => unknown): Promise<void> {
  const element = target as TextElement;
  const isNewText = element === editedField || element.value !== pageStateValues.get(element);
  if (element === editedField) editedField = undefined;
  if (isNewText) await onChange(getTypedText(element));
  showStateValue(element);
}

/**
 * Passes the text that the user is typing to the state of the page. Call this before the text is needed: when the user
 * leaves the page, closes the app or presses a button.
 */
export function commitTyping(): void {
  editedField?.dispatchEvent(new Event('change'));
}

/** Writes a text into a field as if the user had typed it, so that searches and forms react to it. */
export function simulateTyping(element: TextElement, text: string): void {
  element.value = text;
  element.dispatchEvent(new Event('input', { bubbles: true }));
}

/**
 * Remembers the text and the cursor of a field, and returns the function that restores them. The app calls this
 * function when the typed characters turn out to come from a barcode scanner, so that they don't belong in the field.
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
