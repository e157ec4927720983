import { type Signal, signal } from '@preact/signals-core';
import { html, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import { modals } from '#core/view/dialogs/modals';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { isDec, type KeypadEntry, type KeypadKey, pressKey, resultOf } from './keys';

interface CalcOptions {
  /** With a point or a comma. Left out, it is 0. */
  init?: string | number;
  title?: string;
}

const layout: KeypadKey[] = ['7', '8', '9', 'up', '4', '5', '6', 'down', '1', '2', '3', 'sign', '0', '.', 'clear'];

const names: Partial<Record<KeypadKey, string>> = {
  up: 'Step up',
  down: 'Step down',
  sign: 'Change sign',
  clear: 'Clear',
};

const typed: Record<string, KeypadKey> = {
  ',': '.',
  '-': 'sign',
  '+': 'up',
  ArrowUp: 'up',
  ArrowDown: 'down',
  Backspace: 'erase',
  Delete: 'clear',
};

const shown = (text: string): string => text && strings.num(text);

function face(key: KeypadKey): TemplateResult | string {
  if (key === 'up' || key === 'down') return icon(key === 'up' ? 'plus' : 'minus');
  return key === 'sign' ? '±' : key === 'clear' ? 'C' : shown(key);
}

function keypad(entry: Signal<KeypadEntry>, save: () => void) {
  const { text, isFresh } = entry.value;
  const enter = (key: KeypadKey) => {
    entry.value = pressKey(entry.value, key);
  };
  const remember = () => {
    const before = entry.peek();
    return () => {
      entry.value = before;
    };
  };
  function onKey(event: KeyboardEvent): void {
    const key = /^[\d.]$/.test(event.key) ? (event.key as KeypadKey) : typed[event.key];
    if (!key && event.key !== 'Enter') return;
    event.preventDefault();
    if (key) enter(key);
    else save();
  }
  const button = (key: KeypadKey) => html`
    <button type="button" class="quiet" data-key=${key} aria-label=${translate(names[key] ?? shown(key))}
      @click=${() => enter(key)}>${face(key)}</button>`;
  return html`
    <div class="keypad" tabindex="-1" data-focus data-own-keys data-repeats .remember=${remember} @keydown=${onKey}>
      <output class=${isFresh ? 'fresh' : ''} aria-label=${translate('Value')}><span>${shown(text)}</span></output>
      ${layout.map(button)}
    </div>`;
}

/** Numbers by large keys, without the device's keyboard. */
export const calc = {
  /** Answers the number as a text with a point, the empty text when it was cleared, and nothing for a cancel. */
  openCalc({ init = '0', title = 'Numpad' }: CalcOptions = {}): Promise<string | undefined> {
    const entry = signal<KeypadEntry>({ text: String(init).replace(',', '.'), isFresh: true });
    return modals.show<string>((close) => {
      const save = () => close(resultOf(entry.value));
      return {
        id: 'calcModal',
        title,
        content: keypad(entry, save),
        buttons: [
          { text: 'Cancel', run: () => close() },
          { text: 'OK', run: save },
        ],
      };
    });
  },

  isDec,
};
