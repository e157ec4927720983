import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { translate } from '#session/language/translation';
import { attempt } from '../dialogs/attempt';
import { recordScan } from '../pages/userActivity';
import { errorMessage } from './inputs';

interface ScanField {
  id: string;
  label: string;
  value: string;
  /** Gets the text after every key. */
  onInput(text: string): unknown;
  /** A scanner's last key, or the user's Enter. */
  onEnter(): unknown;
  /** For a field that is emptied after each code. Any other is left, so that the next scan replaces its text. */
  keepsFocus?: boolean;
  error?: string;
  /** Stands beside the field, such as a button. */
  extraControl?: TemplateResult | typeof nothing;
}

/** A field for a code that is typed or scanned. */
export function scanInput({
  id,
  label,
  value,
  onInput,
  onEnter,
  keepsFocus,
  error,
  extraControl,
}: ScanField): TemplateResult {
  function accept({ target }: Event): void {
    if (!keepsFocus) (target as HTMLInputElement).blur();
    recordScan();
    void attempt(label, onEnter);
  }
  // Some scanners type so slowly that only their last key tells them from a person.
  function onKey(press: KeyboardEvent): void {
    const field = press.target as HTMLInputElement;
    const isScannersTab = press.key === 'Tab' && !press.shiftKey && field.value !== '';
    if (press.key !== 'Enter' && press.key !== '`' && !isScannersTab) return;
    press.preventDefault();
    accept(press);
  }
  return html`
    <div class="scanField">
      <label class="field"><span>${translate(label)}</span>
        <input id=${id} type="text" data-scan-field enterkeyhint="go" autocomplete="off" autocapitalize="characters"
          autocorrect="off" spellcheck="false" aria-invalid=${!!error} .value=${live(value)} @keydown=${onKey}
          @scanned=${accept} @input=${({ target }: Event) => onInput((target as HTMLInputElement).value)}>
      </label>
      ${extraControl ?? nothing}
    </div>
    ${errorMessage(error)}`;
}
