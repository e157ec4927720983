import { suppressEvent } from '#core/view/controls/touch';
import { simulateTyping, snapshotField, TEXT_FIELD_SELECTOR } from '#core/view/controls/typing';
import { message } from '#core/view/dialogs/message';
import { event } from '#records/messages/event';
import { toLatinDigits } from '#values/numbers';
import { type ActiveReceiver, currentReceiver, deliverScan } from './receivers';
import { createScanBuffer, isTerminator } from './scanBuffer';

/** In milliseconds. After such a pause, the keys before it don't belong to the same code: a person has typed them. */
const MAX_PAUSE = 250;

type Undo = () => void;

/**
 * An element that handles keys by itself, such as a keypad. `remember` returns the function that undoes the next keys.
 */
type ElementWithOwnKeys = HTMLElement & { remember(): Undo };

/** Where the current code began: the receiver and the element that had the focus when its first key arrived. */
interface CodeStart {
  activeReceiver?: ActiveReceiver;
  element: Element;
  /** Removes the keys from the field into which they were typed. Undefined if the focus wasn't in a field. */
  undo?: Undo;
}

const scanBuffer = createScanBuffer();
let codeStart: CodeStart | undefined;
/** When the last code ended, if no other key has arrived since. */
let lastCodeEnd = Number.NEGATIVE_INFINITY;

export function resetKeyReader(): void {
  scanBuffer.clear();
  codeStart = undefined;
}

/** Matches keys that only a person presses. */
const CORRECTION_KEY = /^(Backspace|Delete|Escape|Arrow\w+)$/;

function createUndo(element: Element): Undo | undefined {
  const elementWithOwnKeys = element.closest<ElementWithOwnKeys>('[data-own-keys]');
  if (elementWithOwnKeys) return elementWithOwnKeys.remember();
  return element.matches(TEXT_FIELD_SELECTOR) ? snapshotField(element as HTMLInputElement) : undefined;
}

const isField = (element: Element): boolean =>
  element.matches(`${TEXT_FIELD_SELECTOR}, [data-own-keys], [data-own-keys] *`);

/**
 * Whether the keys of a code may arrive slowly, from a wireless scanner or from a person. This is only possible if the
 * focus isn't in a field, so that the keys can't be anything but a code. While a message is open, the user may still be
 * typing into the dialog below it.
 */
const canBeSlow = (isInField: boolean, activeReceiver?: ActiveReceiver): boolean =>
  !isInField &&
  !codeStart?.undo &&
  !!activeReceiver &&
  activeReceiver === codeStart?.activeReceiver &&
  (!message.isOpen() || !!activeReceiver.receiver.canScanDuringQuestions);

/** Puts a code into a field for barcodes, in place of the old one. */
function fillScanField(field: HTMLInputElement, code: string): void {
  simulateTyping(field, code);
  field.dispatchEvent(new Event('change'));
  field.dispatchEvent(new Event('scanned'));
}

/**
 * Passes a complete code to the field for barcodes that has the focus, or else to the receiver of the page or dialog.
 */
function deliverCode(code: string, element: Element, { activeReceiver, element: firstElement, undo }: CodeStart): void {
  if (element === firstElement && element.matches('[data-scan-field]'))
    fillScanField(element as HTMLInputElement, code);
  else {
    undo?.();
    deliverScan(code, activeReceiver?.state.isListening ? activeReceiver : undefined);
  }
}

/**
 * Handles every key that is pressed in the app, and finds out which keys come from a barcode scanner. A scanner acts as
 * a keyboard: it types the characters of the code very fast, and then a last key such as Enter.
 */
function onKey(press: KeyboardEvent): void {
  const { key, target, timeStamp: now, ctrlKey, metaKey, altKey } = press;
  const element = target instanceof Element ? target : document.body;
  if (!key || element.matches('[type=password]')) return;
  const activeReceiver = currentReceiver();
  const isInField = isField(element);
  if (activeReceiver?.state.isListening)
    event.debugEvent({ key, code: press.code, shiftKey: press.shiftKey, ctrlKey, altKey }, 'Barcode Debugging');
  // Many scanners send two last keys. The second one would press the button that the user has tapped last.
  if (isTerminator(key) && now - lastCodeEnd < MAX_PAUSE) {
    suppressEvent(press);
    return;
  }
  lastCodeEnd = Number.NEGATIVE_INFINITY;
  // Shortcuts aren't part of a code. But on many keyboards, Control with Alt types special characters.
  if (metaKey || (ctrlKey && !altKey)) return;

  // Forget the keys so far if they can't belong to the same code as this one.
  const isSlowCodePossible = canBeSlow(isInField, activeReceiver);
  const isTypedByPerson = isInField && (press.repeat || CORRECTION_KEY.test(key));
  const hasLeftField = isInField && !!codeStart?.undo && codeStart.element !== element;
  const isTooLate = !isSlowCodePossible && scanBuffer.timeSinceLastKey(now) > MAX_PAUSE;
  if (isTypedByPerson || hasLeftField || isTooLate) resetKeyReader();
  if (isTypedByPerson) return;

  // Outside of fields, these keys press the button that has the focus. They only belong to a code that has begun.
  const isButtonKey = !isInField && (key === ' ' || isTerminator(key));
  if (!scanBuffer.hasBegun() && (isButtonKey || isTerminator(key))) return;
  codeStart ??= { activeReceiver, element, undo: createUndo(element) };
  const typedCode = scanBuffer.read(toLatinDigits(key), now);
  if (isButtonKey) suppressEvent(press);
  if (!isTerminator(key)) return;

  // The code is complete, unless a person has typed a text into a field and pressed Enter.
  const start = codeStart;
  resetKeyReader();
  if (!typedCode || (start.undo && !typedCode.isFast)) return;
  suppressEvent(press);
  lastCodeEnd = now;
  // Without a receiver, the user is told that the code wasn't used.
  if (!typedCode.isFast && !isSlowCodePossible) start.activeReceiver = undefined;
  deliverCode(typedCode.code, element, start);
}

/** Starts to read barcodes from scanners, on every page and in every dialog. */
export const startKeyReader = (): void => addEventListener('keydown', onKey, true);
