import { html, nothing, type TemplateResult } from 'lit';
import { ifDefined } from 'lit/directives/if-defined.js';
import { live } from 'lit/directives/live.js';
import { ref } from 'lit/directives/ref.js';
import { readFigure, typedFigure } from '#session/formats/figures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { attempt } from '../layers/attempt';
import { icon } from './icons';
import { plusMinus } from './plusMinus';
import { commitTyping, handOn, heldValue, keepTyping, noteTyping, selectAll } from './typing';

export interface Field<T = string> {
  label: string;
  value?: T;
  /** Receives the new value when the user leaves the field or the page, presses a button or puts the app away. */
  change(value: T): unknown;
  /** What is wrong, in words that say what to do. */
  error?: string;
  placeholder?: string;
  disabled?: boolean;
  id?: string;
}

interface TextField extends Field {
  type?: 'text' | 'password' | 'email' | 'tel' | 'url';
  /** More than one gives a text area. */
  lines?: number;
  /** So many characters can be typed into one line. */
  maxLength?: number;
  /** Stores what is being typed, in case the app ends before the field is left. Nothing else may follow from it. */
  keep?(text: string): unknown;
}

interface StepperField extends Field {
  step?: number;
  min?: number;
}

export const changed = (change: Field['change']) => (event: Event) => attempt('field', () => handOn(event, change));

const NUMBER = /^\s*-?[\d.,]*\s*$/;

/** A number field takes no key, and nothing pasted, that would make it anything else. */
function keepNumber(event: InputEvent): void {
  const { value, selectionStart, selectionEnd, inputMode } = event.target as HTMLInputElement;
  const after = value.slice(0, selectionStart ?? 0) + (event.data ?? '') + value.slice(selectionEnd ?? 0);
  if (inputMode === 'decimal' && event.data && !NUMBER.test(typedFigure(after))) event.preventDefault();
}

/** A long form hides its upper part: the first field that is wrong must not stay there when the user taps "Save". */
const reveal = (line?: Element) =>
  line &&
  requestAnimationFrame(() =>
    line.closest('.sheetBody, .page')?.querySelector('.error')?.scrollIntoView({ block: 'center' }),
  );

export const problem = (error?: string) =>
  error ? html`<p class="error" role="alert" ${ref(reveal)}>${icon('problem')}${translate(error)}</p>` : nothing;

/** A control under its label, with what is wrong beneath. */
const field = ({ label, error }: Pick<Field, 'label' | 'error'>, control: TemplateResult) => html`
  <label class="field"><span>${translate(label)}</span>${control}</label>
  ${problem(error)}`;

const input = (
  type: string,
  { id, value = '', error, placeholder = '', disabled, change, maxLength, keep }: TextField,
  keyboard?: string,
) =>
  html`<input id=${ifDefined(id)} type=${type} inputmode=${ifDefined(keyboard)} placeholder=${translate(placeholder)}
    maxlength=${ifDefined(maxLength)}
    aria-invalid=${!!error} aria-description=${error ? translate(error) : nothing} ?disabled=${disabled} 
    .value=${heldValue(value)} @beforeinput=${keepNumber} @input=${keep ? keepTyping(keep) : noteTyping} @change=${changed(change)}
    @focus=${keyboard ? selectAll : nothing} @click=${keyboard ? selectAll : nothing}>`;

const textArea = ({ id, value = '', error, placeholder = '', disabled, change, lines, keep }: TextField) =>
  html`<textarea id=${ifDefined(id)} rows=${ifDefined(lines)} placeholder=${translate(placeholder)}
    aria-invalid=${!!error} aria-description=${error ? translate(error) : nothing} ?disabled=${disabled} 
    .value=${heldValue(value)} @input=${keep ? keepTyping(keep) : noteTyping}
    @change=${changed(change)}></textarea>`;

/** Shown with the user's decimal separator, handed on with a point. */
const decimal = (options: Field) =>
  input(
    'text',
    {
      ...options,
      value: options.value && strings.num(options.value),
      change(text) {
        const number = text.trim() && readFigure(text);
        return number === undefined ? undefined : options.change(number);
      },
    },
    'decimal',
  );

export const textInput = (options: TextField): TemplateResult =>
  field(options, (options.lines ?? 1) > 1 ? textArea(options) : input(options.type ?? 'text', options));

export const numberInput = (options: Field): TemplateResult => field(options, decimal(options));

/** Takes and gives "YYYY-MM-DD". */
export const dateInput = (options: Field): TemplateResult => field(options, input('date', options));

/** Takes and gives "HH:mm". */
export const timeInput = (options: Field): TemplateResult => field(options, input('time', options));

/** A field that the user fills by picking: the tap opens a lookup. */
export function pickInput({ click, ...options }: Omit<Field, 'change'> & { click(): unknown }): TemplateResult {
  const { id, label, value = '', placeholder = '', error, disabled } = options;
  return html`
    <div class="field">
      <span>${translate(label)}</span>
      <button type="button" class="pick" id=${ifDefined(id)} aria-label="${translate(label)}: ${value}"
        aria-invalid=${!!error} aria-description=${error ? translate(error) : nothing} ?disabled=${disabled}
        @click=${() => attempt(label, click)}>
        <span>${value || translate(placeholder)}</span>${icon('lookup')}
      </button>
    </div>
    ${problem(error)}`;
}

const tick = (role: string, { id, label, value = false, disabled, change }: Field<boolean>) => html`
  <label class="tick">
    <input id=${ifDefined(id)} type="checkbox" role=${role} ?disabled=${disabled} .checked=${live(value)}
      @change=${(event: Event) => attempt(label, () => change((event.target as HTMLInputElement).checked))}>
    <span>${translate(label)}</span>
  </label>`;

export const checkboxInput = (options: Field<boolean>): TemplateResult => tick('checkbox', options);
export const switchInput = (options: Field<boolean>): TemplateResult => tick('switch', options);

/** Not every phone takes the focus from a field for a button: the step has to start from what was just typed. */
const commitForButton = ({ target }: Event) => target instanceof HTMLInputElement || commitTyping();

/** A number that is typed, or stepped. */
export function stepper({ step = 1, min = 0, ...options }: StepperField): TemplateResult {
  const { label, disabled } = options;
  const move = (way: number) => {
    const moved = Math.max(min, (Number(options.value) || 0) + way * step);
    return options.change(String(Number(moved.toFixed(6))));
  };
  const typed = (text: string) => options.change(Number(text) < min ? String(min) : text);
  const number = html`<label aria-label=${translate(label)}>${decimal({ ...options, change: typed })}</label>`;
  return html`
    <div class="field" @pointerdown=${commitForButton}>
      <span>${translate(label)}</span>
      ${plusMinus({ label, step: move, enabled: !disabled }, number)}
    </div>
    ${problem(options.error)}`;
}
