import { suppressEvent } from '#core/view/controls/touch';
import { simulateTyping, snapshotField, TEXT_FIELD_SELECTOR } from '#core/view/controls/typing';
import { message } from '#core/view/dialogs/message';
import { event } from '#records/messages/event';
import { toLatinDigits } from '#values/numbers';
import { type ActiveReceiver, currentReceiver, deliverScan } from './receivers';
import { createScanBuffer, isTerminator } from './scanBuffer';

/** After such a silence the keys before it were typed by hand, and left. */
const LEFT = 250;

type Undo = () => void;

/** What reads keys by itself, such as a keypad, says how to take them back. */
type KeyReader = HTMLElement & { remember(): Undo };

/** Where the keys of the present code began to come in. */
interface Start {
  place?: ActiveReceiver;
  element: Element;
  /** Takes the keys back from where a person could have typed them. */
  undo?: Undo;
}

const keys = createScanBuffer();
let start: Start | undefined;
/** When the last code ended, if no other key has come since. */
let ended = Number.NEGATIVE_INFINITY;

export function resetKeyReader(): void {
  keys.clear();
  start = undefined;
}

/** No scanner corrects itself, gives up, or holds a key down. */
const correcting = /^(Backspace|Delete|Escape|Arrow\w+)$/;

function undoFor(element: Element): Undo | undefined {
  const reader = element.closest<KeyReader>('[data-own-keys]');
  if (reader) return reader.remember();
  return element.matches(TEXT_FIELD_SELECTOR) ? snapshotField(element as HTMLInputElement) : undefined;
}

const isTypedInto = (element: Element): boolean =>
  element.matches(`${TEXT_FIELD_SELECTOR}, [data-own-keys], [data-own-keys] *`);

/**
 * Only where nothing but a code can be meant, it may come as slowly as it likes: over the air, or by hand. Beneath a
 * message somebody may still be typing into the window that it has replaced.
 */
const isPatient = (isTyping: boolean, place?: ActiveReceiver): boolean =>
  !isTyping &&
  !start?.undo &&
  !!place &&
  place === start?.place &&
  (!message.isOpen() || !!place.receiver.canScanDuringQuestions);

/** A field that asks for codes has the focus: the new code replaces the old one. */
function fill(field: HTMLInputElement, code: string): void {
  simulateTyping(field, code);
  field.dispatchEvent(new Event('change'));
  field.dispatchEvent(new Event('scanned'));
}

function take(code: string, element: Element, { place, element: origin, undo }: Start): void {
  if (element === origin && element.matches('[data-scan-field]')) fill(element as HTMLInputElement, code);
  else {
    undo?.();
    deliverScan(code, place?.state.isListening ? place : undefined);
  }
}

function onKey(press: KeyboardEvent): void {
  const { key, target, timeStamp: now, ctrlKey, metaKey, altKey } = press;
  const element = target instanceof Element ? target : document.body;
  if (!key || element.matches('[type=password]')) return;
  const [place, isTyping] = [currentReceiver(), isTypedInto(element)];
  if (place?.state.isListening)
    event.debugEvent({ key, code: press.code, shiftKey: press.shiftKey, ctrlKey, altKey }, 'Barcode Debugging');
  // Many scanners end each code twice, and the second time would press the button that was tapped last.
  if (isTerminator(key) && now - ended < LEFT) {
    suppressEvent(press);
    return;
  }
  ended = Number.NEGATIVE_INFINITY;
  // Control with Alt is how many keyboards type their special characters.
  if (metaKey || (ctrlKey && !altKey)) return;
  const canWait = isPatient(isTyping, place);
  const isFinger = isTyping && (press.repeat || correcting.test(key));
  // What was typed into another field just before is no part of this code.
  const isElsewhere = isTyping && !!start?.undo && start.element !== element;
  if (isFinger || isElsewhere || (!canWait && keys.timeSinceLastKey(now) > LEFT)) resetKeyReader();
  if (isFinger) return;
  const isButtonKey = !isTyping && (key === ' ' || isTerminator(key));
  if (!keys.hasBegun() && (isButtonKey || isTerminator(key))) return;
  start ??= { place, element, undo: undoFor(element) };
  const typed = keys.read(toLatinDigits(key), now);
  // With a code under way these keys are the scanner's, and must not press the button that was tapped last.
  if (isButtonKey) suppressEvent(press);
  if (!isTerminator(key)) return;
  const begun = start;
  resetKeyReader();
  if (!typed || (begun.undo && !typed.isFast)) return;
  suppressEvent(press);
  ended = now;
  if (!typed.isFast && !canWait) begun.place = undefined;
  take(typed.code, element, begun);
}

/** Hears all keys, on every page and beneath every window: a scan is typing for nobody. */
export const startKeyReader = (): void => addEventListener('keydown', onKey, true);
