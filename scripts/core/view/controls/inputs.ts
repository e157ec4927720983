import { html, nothing, type TemplateResult } from 'lit';
import { ifDefined } from 'lit/directives/if-defined.js';
import { live } from 'lit/directives/live.js';
import { ref } from 'lit/directives/ref.js';
import { translate } from '#session/language/translation';
import { attempt } from '../dialogs/attempt';
import { icon } from './icons';
import { fieldValue, saveWhileTyping, submitText, trackTyping } from './typing';

export interface FieldOptions<T = string> {
  label: string;
  value?: T;
  /** Receives the new value when the user leaves the field or the page, presses a button or closes the app. */
  onChange(value: T): unknown;
  error?: string;
  placeholder?: string;
  disabled?: boolean;
  id?: string;
}

interface TextField extends FieldOptions {
  type?: 'text' | 'password' | 'email' | 'tel' | 'url';
  /** With more than one line, the field is a text area. */
  lines?: number;
  /** For a barcode or another code, which an iPhone would correct. */
  noAutocorrect?: boolean;
  /** Only counts in a field with one line. */
  maxLength?: number;
  /** Stores the text while the user is typing, in case the app is closed. Must not do anything else. */
  saveDraft?(text: string): unknown;
}

export const changeHandler = (onChange: FieldOptions['onChange']) => (event: Event) =>
  attempt('field', () => submitText(event, onChange));

const shownErrors = new WeakSet<Element>();

/** Users tap "Save" at the end of a long form, where they can't see an error at its beginning. */
function scrollToFirstError(errorElement?: Element): void {
  if (!errorElement || shownErrors.has(errorElement)) return;
  shownErrors.add(errorElement);
  requestAnimationFrame(() =>
    errorElement.closest('.sheetBody, .page')?.querySelector('.error')?.scrollIntoView({ block: 'center' }),
  );
}

export const errorMessage = (error?: string) =>
  error
    ? html`<p class="error" role="alert" ${ref(scrollToFirstError)}>${icon('problem')}${translate(error)}</p>`
    : nothing;

const field = ({ label, error }: Pick<FieldOptions, 'label' | 'error'>, control: TemplateResult) => html`
  <label class="field"><span>${translate(label)}</span>${control}</label>
  ${errorMessage(error)}`;

const input = (
  type: string,
  { id, value = '', error, placeholder = '', disabled, onChange, noAutocorrect, maxLength, saveDraft }: TextField,
) =>
  html`<input id=${ifDefined(id)} type=${type} placeholder=${translate(placeholder)}
    maxlength=${ifDefined(maxLength)} autocorrect=${noAutocorrect ? 'off' : nothing}
    aria-invalid=${!!error} aria-description=${error ? translate(error) : nothing} ?disabled=${disabled} 
    .value=${fieldValue(value)} @input=${saveDraft ? saveWhileTyping(saveDraft) : trackTyping} @change=${changeHandler(onChange)}>`;

const textArea = ({ id, value = '', error, placeholder = '', disabled, onChange, lines, saveDraft }: TextField) =>
  html`<textarea id=${ifDefined(id)} rows=${ifDefined(lines)} placeholder=${translate(placeholder)}
    aria-invalid=${!!error} aria-description=${error ? translate(error) : nothing} ?disabled=${disabled} 
    .value=${fieldValue(value)} @input=${saveDraft ? saveWhileTyping(saveDraft) : trackTyping}
    @change=${changeHandler(onChange)}></textarea>`;

export const textInput = (options: TextField): TemplateResult =>
  field(options, (options.lines ?? 1) > 1 ? textArea(options) : input(options.type ?? 'text', options));

/** The value has the form "YYYY-MM-DD". */
export const dateInput = (options: FieldOptions): TemplateResult => field(options, input('date', options));

/** The user can't type here. A tap opens a list of values. */
export function pickInput({
  onClick,
  ...options
}: Omit<FieldOptions, 'onChange'> & { onClick(): unknown }): TemplateResult {
  const { id, label, value = '', placeholder = '', error, disabled } = options;
  return html`
    <div class="field">
      <span>${translate(label)}</span>
      <button type="button" class="pick" id=${ifDefined(id)} aria-label="${translate(label)}: ${value}"
        aria-invalid=${!!error} aria-description=${error ? translate(error) : nothing} ?disabled=${disabled}
        @click=${() => attempt(label, onClick)}>
        <span class=${value ? nothing : 'hint'}>${value || translate(placeholder)}</span>${icon('lookup')}
      </button>
    </div>
    ${errorMessage(error)}`;
}

const tickField = (role: string, { id, label, value = false, disabled, onChange }: FieldOptions<boolean>) => html`
  <label class="tick">
    <input id=${ifDefined(id)} type="checkbox" role=${role} ?disabled=${disabled} .checked=${live(value)}
      @change=${(event: Event) => attempt(label, () => onChange((event.target as HTMLInputElement).checked))}>
    <span>${translate(label)}</span>
  </label>`;

export const checkboxInput = (options: FieldOptions<boolean>): TemplateResult => tickField('checkbox', options);
export const switchInput = (options: FieldOptions<boolean>): TemplateResult => tickField('switch', options);
