import { suppressEvent } from '#core/view/controls/touch';
import { simulateTyping, snapshotField, TEXT_FIELD_SELECTOR } from '#core/view/controls/typing';
import { message } from '#core/view/dialogs/message';
import { event } from '#records/messages/event';
import { toLatinDigits } from '#values/numbers';
import { type ActiveReceiver, currentReceiver, deliverScan } from './receivers';
import { createScanBuffer, isTerminator } from './scanBuffer';

/*
 * A barcode scanner acts as a keyboard: it types the characters of a code, and then a key such as Enter. The focus and
 * the speed decide where the code goes:
 *
 * | Focus               | Typed fast, by a scanner                  | Typed slowly, as by a person              |
 * | ------------------- | ----------------------------------------- | ----------------------------------------- |
 * | field for barcodes  | into the field, in place of the old text  | it stays in the field as an ordinary text |
 * | other field, keypad | to the page or dialog, not into the field | it stays in the field as an ordinary text |
 * | anything else       | to the page or dialog                     | the same, unless a message is open        |
 */

/** In milliseconds. A scanner types faster, so keys with a longer pause between them don't form one barcode. */
const MAX_KEY_INTERVAL = 250;

type Undo = () => void;

/** Such as a keypad. `remember` returns a function that undoes all later keys. */
type ElementWithOwnKeys = HTMLElement & { remember(): Undo };

/** What was open when the first character of the current barcode arrived. */
interface CodeStart {
  activeReceiver?: ActiveReceiver;
  element: Element;
  /** Removes the characters of the barcode from the field again. Undefined if no field had the focus. */
  undoTyping?: Undo;
}

const scanBuffer = createScanBuffer();
let unfinishedCode: CodeStart | undefined;
/** When the last code ended, if no other key has arrived since. */
let lastCodeEndTime = Number.NEGATIVE_INFINITY;

export function resetKeyReader(): void {
  scanBuffer.clear();
  unfinishedCode = undefined;
}

/** Only a person presses these keys. */
const CORRECTION_KEY = /^(Backspace|Delete|Escape|Arrow\w+)$/;

function createUndo(element: Element): Undo | undefined {
  const elementWithOwnKeys = element.closest<ElementWithOwnKeys>('[data-own-keys]');
  if (elementWithOwnKeys) return elementWithOwnKeys.remember();
  return element.matches(TEXT_FIELD_SELECTOR) ? snapshotField(element as HTMLInputElement) : undefined;
}

const isField = (element: Element): boolean =>
  element.matches(`${TEXT_FIELD_SELECTOR}, [data-own-keys], [data-own-keys] *`);

/** While a message is open, the user may still be typing into the dialog below the message. */
function acceptsSlowKeystrokes(isInField: boolean, activeReceiver?: ActiveReceiver): boolean {
  const hasBegunInField = !!unfinishedCode?.undoTyping; // only a field needs to undo its characters
  if (isInField || hasBegunInField || !activeReceiver) return false;
  const hasBegunForSameReceiver = activeReceiver === unfinishedCode?.activeReceiver;
  const isTypingPossible = message.isOpen() && !activeReceiver.receiver.canScanDuringQuestions;
  return hasBegunForSameReceiver && !isTypingPossible;
}

function fillScanField(field: HTMLInputElement, code: string): void {
  simulateTyping(field, code);
  field.dispatchEvent(new Event('change'));
  field.dispatchEvent(new Event('scanned'));
}

function deliverCode(
  code: string,
  element: Element,
  { activeReceiver, element: firstElement, undoTyping }: CodeStart,
): void {
  const isInScanField = element === firstElement && element.matches('[data-scan-field]');
  if (isInScanField) {
    fillScanField(element as HTMLInputElement, code);
    return;
  }
  undoTyping?.();
  const isListening = !!activeReceiver?.state.isListening;
  deliverScan(code, isListening ? activeReceiver : undefined);
}

function onKey(press: KeyboardEvent): void {
  const { key, target, timeStamp: now, ctrlKey, metaKey, altKey } = press;
  const element = target instanceof Element ? target : document.body;
  if (!key || element.matches('[type=password]')) return;
  const activeReceiver = currentReceiver();
  const isInField = isField(element);
  if (activeReceiver?.state.isListening)
    event.debugEvent({ key, code: press.code, shiftKey: press.shiftKey, ctrlKey, altKey }, 'Barcode Debugging');
  // Many scanners send two terminators. The second one would press the button that has the focus.
  const isSecondTerminator = isTerminator(key) && now - lastCodeEndTime < MAX_KEY_INTERVAL;
  if (isSecondTerminator) {
    suppressEvent(press);
    return;
  }
  lastCodeEndTime = Number.NEGATIVE_INFINITY;
  // Shortcuts aren't part of a code. But on many keyboards, Control with Alt types special characters.
  const isShortcut = metaKey || (ctrlKey && !altKey);
  if (isShortcut) return;

  // Forget the earlier keys if they can't belong to the same barcode as this key.
  const canBeSlow = acceptsSlowKeystrokes(isInField, activeReceiver);
  const isTypedByPerson = isInField && (press.repeat || CORRECTION_KEY.test(key));
  const hasLeftField = isInField && !!unfinishedCode?.undoTyping && unfinishedCode.element !== element;
  const isTooLate = !canBeSlow && scanBuffer.timeSinceLastKey(now) > MAX_KEY_INTERVAL;
  if (isTypedByPerson || hasLeftField || isTooLate) resetKeyReader();
  if (isTypedByPerson) return;

  // Outside of fields, Space and the terminators press the focused button, unless they are part of a barcode.
  const isButtonKey = !isInField && (key === ' ' || isTerminator(key));
  if (!scanBuffer.hasBegun() && (isButtonKey || isTerminator(key))) return;
  unfinishedCode ??= { activeReceiver, element, undoTyping: createUndo(element) };
  const typedCode = scanBuffer.addKey(toLatinDigits(key), now);
  if (isButtonKey) suppressEvent(press);
  if (!isTerminator(key)) return;

  // The terminator completes the barcode, unless a person has typed a text into a field and pressed Enter.
  const start = unfinishedCode;
  resetKeyReader();
  const isTextOfPerson = !!start.undoTyping && !typedCode?.isFast;
  if (!typedCode || isTextOfPerson) return;
  suppressEvent(press);
  lastCodeEndTime = now;
  // The open page or dialog doesn't accept a slowly typed code. Without a receiver, `deliverCode` tells the user this.
  if (!typedCode.isFast && !canBeSlow) start.activeReceiver = undefined;
  deliverCode(typedCode.code, element, start);
}

export const startKeyReader = (): void => addEventListener('keydown', onKey, true);
