import { noChange } from 'lit';
import { Directive, directive, type PropertyPart } from 'lit/directive.js';
import { normalizeTypedNumber } from '#session/formats/figures';
import { plainDates } from '#values/time/dates';

type TextElement = HTMLInputElement | HTMLTextAreaElement;

/** All that can be typed into. */
export const TEXT_FIELD_SELECTOR = 'textarea, input:not([type=checkbox], [type=radio], [type=button])';

/** What the state holds for each field. */
const held = new WeakMap<Element, string>();
/** The field whose text the state has not heard yet. */
let typedIn: TextElement | undefined;

function showHeld(element: TextElement): void {
  const value = held.get(element) ?? '';
  if (element !== typedIn && element.value !== value) element.value = value;
}

class HeldValue extends Directive {
  render = (_value: string) => noChange;

  override update({ element }: PropertyPart, [value]: [string]) {
    held.set(element, value);
    showHeld(element as TextElement);
    return noChange;
  }
}

/** `.value=${heldValue(text)}`: the field shows what its state holds, except while the user is typing into it. */
export const fieldValue = directive(HeldValue);

/** What stands in a field: figures and telephone numbers as everybody reads them. */
const textOf = ({ value, type, inputMode }: TextElement): string =>
  inputMode === 'decimal' || type === 'tel' ? normalizeTypedNumber(value) : value;

/** A browser takes a year that is typed as "26" for the first century's, and hears "2026" digit by digit. */
function completeYear({ target }: Event): void {
  const element = target as TextElement;
  const value = element.value.replace(/^00\d\d-\d\d-\d\d/, (day) => plainDates.toIso(day, 'YYYY-MM-DD'));
  if (value === element.value) return;
  element.value = value;
  element.dispatchEvent(new Event('change'));
}

/** For the `input` event of such a field. */
export function trackTyping({ target }: Event): void {
  typedIn = target as TextElement;
  if (typedIn.type.startsWith('date')) typedIn.addEventListener('blur', completeYear, { once: true });
}

const PAUSE = 1000;
let pausing: ReturnType<typeof setTimeout> | undefined;

/**
 * For the `input` event of a field whose text must outlive an app that is killed: at each pause it is kept as it stands.
 * The state hears of it only when the field is left.
 */
export const saveWhileTyping = (keep: (text: string) => unknown) => (event: Event) => {
  const element = event.target as TextElement;
  trackTyping(event);
  clearTimeout(pausing);
  pausing = setTimeout(async () => {
    try {
      if (element === typedIn) await keep(textOf(element));
    } catch {
      // When the field is left it is stored once more, and then the user hears why it can't be.
    }
  }, PAUSE);
};

let justEntered: EventTarget | null;

/** For the `focus` and `click` events of a time, a number or a search: typing replaces it. A further tap sets the cursor. */
export function selectAll({ type, target }: Event): void {
  if (type === 'focus') justEntered = target;
  else if (target !== justEntered) return;
  else justEntered = null;
  (target as HTMLInputElement).select();
}

/** For its `change` event: hands the text on once, and then shows what the state has made of it. */
export async function submitText({ target }: Event, change: (text: string) => unknown): Promise<void> {
  const element = target as TextElement;
  const isUnheard = element === typedIn || element.value !== held.get(element);
  if (element === typedIn) typedIn = undefined;
  if (isUnheard) await change(textOf(element));
  showHeld(element);
}

/** Lets the text that is being typed reach its state now: the page is left, the app put away, or a button pressed. */
export function commitTyping(): void {
  typedIn?.dispatchEvent(new Event('change'));
}

/** Writes into a field as if the user had typed it: searches and forms follow. */
export function simulateTyping(element: TextElement, text: string): void {
  element.value = text;
  element.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Notes what a field holds. What it answers puts that back, for keys that turn out to be no typing. */
export function snapshotField(element: TextElement): () => void {
  const { value, selectionStart, selectionEnd } = element;
  const [heard, wasTypedIn] = [held.get(element), element === typedIn];
  return () => {
    simulateTyping(element, value);
    // Fields for dates tell of each key at once.
    if (held.get(element) !== heard) element.dispatchEvent(new Event('change'));
    else if (element === typedIn && !wasTypedIn) typedIn = undefined;
    if (selectionStart !== null) element.setSelectionRange(selectionStart, selectionEnd);
  };
}
