import { effect } from '@preact/signals-core';
import { event } from '#records/messages/event';
import { top } from './receivers';
import { wedge } from './wedge';

/** Keys that are older than this when the user turns to something else were typed by hand, and left. */
const LEFT = 500;

const keys = wedge();
let lastKey = 0;

const isField = (target: Element): boolean =>
  target.matches('textarea, input:not([type=checkbox], [type=radio], [type=button])');

/** What is typed into a dialog is nothing for the page beneath it; passwords and a keypad's digits are for nobody. */
function isOwnTyping(target: Element, owner: 'page' | 'dialog'): boolean {
  if (target.closest('[type=password], [data-scan-field], .layer:has([data-own-keys])')) return true;
  return isField(target) && target.closest(owner === 'page' ? '.layer' : '.message') !== null;
}

function onKey(press: KeyboardEvent): void {
  const place = top.peek();
  const { key, target, ctrlKey, metaKey, altKey } = press;
  if (!place || !key) return;
  const element = target instanceof Element ? target : document.body;
  if (isOwnTyping(element, place.owner)) return;
  if (place.state.isListening)
    event.debugEvent({ key, code: press.code, shiftKey: press.shiftKey, ctrlKey, altKey }, 'Barcode Debugging');
  const isButtonKey = !isField(element) && ['Enter', 'Tab', ' '].includes(key);
  // With a code under way these keys are the scanner's, and must not press the button that was tapped last.
  if (isButtonKey && !keys.hasBegun()) return;
  if (isButtonKey) {
    press.preventDefault();
    press.stopPropagation();
  }
  // Control with Alt is how many keyboards type their special characters.
  if (metaKey || (ctrlKey && !altKey)) return;
  lastKey = press.timeStamp;
  const code = keys.read(key);
  if (code && place.state.isListening) place.deliver(code);
}

/** Only where a field is left: a question that opens on a busy phone must not cut the code that is just coming in. */
function forgetTyping({ timeStamp, target }: Event): void {
  if (target instanceof Element && isField(target) && timeStamp - lastKey > LEFT) keys.clear();
}

export const clearReader = keys.clear;

/** Listens to the keyboard for as long as somebody takes scans. Half a code never reaches the next receiver. */
export function startReader(): void {
  effect(() => {
    if (!top.value) return;
    keys.clear();
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    addEventListener('keydown', onKey, options);
    addEventListener('focusout', forgetTyping, options);
    return () => listening.abort();
  });
}
