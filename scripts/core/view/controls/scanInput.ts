import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { translate } from '#session/language/translation';
import { attempt } from '../dialogs/attempt';
import { noteScanTime } from '../pages/userActivity';
import { errorMessage } from './inputs';

interface ScanField {
  id: string;
  label: string;
  value: string;
  /** Receives the text after every typed character. */
  onInput(text: string): unknown;
  /** Runs when the code is complete: the scanner has sent its last key, or the user has pressed Enter. */
  onEnter(): unknown;
  /** For a field that is emptied after each code. Others lose the focus, so that the next scan replaces the text. */
  keepsFocus?: boolean;
  error?: string;
  extraControl?: TemplateResult | typeof nothing;
}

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
  function submitCode({ target }: Event): void {
    if (!keepsFocus) (target as HTMLInputElement).blur();
    // Notices don't interrupt a user who scans one barcode after the other.
    noteScanTime();
    void attempt(label, onEnter);
  }
  /**
   * `toolkit/barcode/keyReader` sends the event `scanned` after a code that was typed fast. If a scanner types slowly,
   * the app takes it for a person, so its last key has to be recognised here. Some scanners end a code with "`".
   */
  function submitAtLastKey(event: KeyboardEvent): void {
    const field = event.target as HTMLInputElement;
    const isTabOfScanner = event.key === 'Tab' && !event.shiftKey && field.value !== '';
    const isLastKey = event.key === 'Enter' || event.key === '`' || isTabOfScanner;
    if (!isLastKey) return;
    event.preventDefault();
    submitCode(event);
  }
  return html`
    <div class="scanField">
      <label class="field"><span>${translate(label)}</span>
        <input id=${id} type="text" data-scan-field enterkeyhint="go" autocomplete="off" autocapitalize="characters"
          autocorrect="off" spellcheck="false" aria-invalid=${!!error} .value=${live(value)} @keydown=${submitAtLastKey}
          @scanned=${submitCode} @input=${({ target }: Event) => onInput((target as HTMLInputElement).value)}>
      </label>
      ${extraControl ?? nothing}
    </div>
    ${errorMessage(error)}`;
}
