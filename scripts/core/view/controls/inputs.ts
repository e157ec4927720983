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
  /** Receives the new value when the user leaves the field or the page, presses a button or puts the app away. */
  onChange(value: T): unknown;
  /** What is wrong, in words that say what to do. */
  error?: string;
  placeholder?: string;
  disabled?: boolean;
  id?: string;
}

interface TextField extends FieldOptions {
  type?: 'text' | 'password' | 'email' | 'tel' | 'url';
  /** More than one gives a text area. */
  lines?: number;
  /** No word: an iPhone must not correct it. */
  isCode?: boolean;
  /** So many characters can be typed into one line. */
  maxLength?: number;
  /** Stores what is being typed, in case the app ends before the field is left. Nothing else may follow from it. */
  saveDraft?(text: string): unknown;
}

export const changeHandler = (change: FieldOptions['onChange']) => (event: Event) =>
  attempt('field', () => submitText(event, change));

const revealed = new WeakSet<Element>();

/** A long form hides its upper part: the first field that is wrong must not stay there when the user taps "Save". */
function reveal(line?: Element): void {
  if (!line || revealed.has(line)) return;
  revealed.add(line);
  requestAnimationFrame(() =>
    line.closest('.sheetBody, .page')?.querySelector('.error')?.scrollIntoView({ block: 'center' }),
  );
}

export const errorMessage = (error?: string) =>
  error ? html`<p class="error" role="alert" ${ref(reveal)}>${icon('problem')}${translate(error)}</p>` : nothing;

/** A control under its label, with what is wrong beneath. */
const field = ({ label, error }: Pick<FieldOptions, 'label' | 'error'>, control: TemplateResult) => html`
  <label class="field"><span>${translate(label)}</span>${control}</label>
  ${errorMessage(error)}`;

const input = (
  type: string,
  { id, value = '', error, placeholder = '', disabled, onChange, isCode, maxLength, saveDraft }: TextField,
) =>
  html`<input id=${ifDefined(id)} type=${type} placeholder=${translate(placeholder)}
    maxlength=${ifDefined(maxLength)} autocorrect=${isCode ? 'off' : nothing}
    aria-invalid=${!!error} aria-description=${error ? translate(error) : nothing} ?disabled=${disabled} 
    .value=${fieldValue(value)} @input=${saveDraft ? saveWhileTyping(saveDraft) : trackTyping} @change=${changeHandler(onChange)}>`;

const textArea = ({ id, value = '', error, placeholder = '', disabled, onChange, lines, saveDraft }: TextField) =>
  html`<textarea id=${ifDefined(id)} rows=${ifDefined(lines)} placeholder=${translate(placeholder)}
    aria-invalid=${!!error} aria-description=${error ? translate(error) : nothing} ?disabled=${disabled} 
    .value=${fieldValue(value)} @input=${saveDraft ? saveWhileTyping(saveDraft) : trackTyping}
    @change=${changeHandler(onChange)}></textarea>`;

export const textInput = (options: TextField): TemplateResult =>
  field(options, (options.lines ?? 1) > 1 ? textArea(options) : input(options.type ?? 'text', options));

/** Takes and gives "YYYY-MM-DD". */
export const dateInput = (options: FieldOptions): TemplateResult => field(options, input('date', options));

/** A field that the user fills by picking: the tap opens a lookup. */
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

const tick = (role: string, { id, label, value = false, disabled, onChange }: FieldOptions<boolean>) => html`
  <label class="tick">
    <input id=${ifDefined(id)} type="checkbox" role=${role} ?disabled=${disabled} .checked=${live(value)}
      @change=${(event: Event) => attempt(label, () => onChange((event.target as HTMLInputElement).checked))}>
    <span>${translate(label)}</span>
  </label>`;

export const checkboxInput = (options: FieldOptions<boolean>): TemplateResult => tick('checkbox', options);
export const switchInput = (options: FieldOptions<boolean>): TemplateResult => tick('switch', options);
