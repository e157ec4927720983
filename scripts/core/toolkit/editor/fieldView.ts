import { html, nothing, type TemplateResult } from 'lit';
import { button as commandButton } from '#core/view/controls/commands';
import { helper } from '#core/view/controls/helper';
import { changeHandler, errorMessage, pickInput } from '#core/view/controls/inputs';
import { stepper } from '#core/view/controls/stepper';
import { fieldValue, saveWhileTyping, selectAll } from '#core/view/controls/typing';
import { attempt } from '#core/view/dialogs/attempt';
import { getSetting } from '#session/codes';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { varcheck } from '#values/varcheck';
import { type DynamicModalField, isAmount, isBarcodeField, isNumeric, isTimeOfDay } from './field';
import { fieldActions } from './fieldActions';
import { parseTypedText } from './inputErrors';
import type { FormEntry, OpenForm } from './openForm';

const labelOf = ({ field, end }: FormEntry): string => `${field.text ?? ''} ${end}`.trim();

const usesKeypad = ({ type }: DynamicModalField): boolean => type === 'number' || type === 'hour';

function inputType({ type }: DynamicModalField): string {
  // As times are listed.
  if (type === 'time') return getSetting('Use24HourTime').value === 'No' ? 'time' : 'text';
  return type === 'date' || type === 'tel' ? type : 'text';
}

/** Some keyboards for numbers have no minus. */
function keyboard(field: DynamicModalField): string | typeof nothing {
  if (usesKeypad(field)) return 'none';
  if (field.type === 'email') return 'email';
  return (isNumeric(field) || isTimeOfDay(field)) && !field.allowNegative ? 'decimal' : nothing;
}

/** A text area is as high as so many lines of text. */
const linesOf = ({ height = '10em' }: DynamicModalField): number =>
  height.endsWith('em') ? Math.max(2, Math.round(Number.parseFloat(height) / 1.6)) : 4;

const endTyping = ({ key }: KeyboardEvent): unknown => key === 'Enter' && helper.hideKeyboard();

function box(form: OpenForm, entry: FormEntry): TemplateResult {
  const { field, text } = entry;
  const shown = fieldValue(isNumeric(field) && varcheck.isNum(text) ? strings.num(text) : text);
  const isLocked = !!field.disabled && !entry.isUnlocked.value;
  const [label, hint, wrong] = [
    translate(labelOf(entry)),
    translate(field.desc ?? (isTimeOfDay(field) ? '--:--' : '')),
    entry.errorMessage.value,
  ];
  const enter = changeHandler((typed) => form.enter(entry, parseTypedText(field, typed)));
  const note = saveWhileTyping((typed) => form.recordText(entry, parseTypedText(field, typed)));
  // Were it to go only when the field is left, the next one would move away from under the tap.
  const keep = (event: Event) => {
    note(event);
    entry.errorMessage.value = '';
  };
  if (field.type === 'area') {
    return html`<textarea rows=${linesOf(field)} spellcheck="true" aria-label=${label} placeholder=${hint}
      aria-required=${!!field.validate?.req} aria-invalid=${!!wrong} aria-description=${wrong || nothing}
      ?readonly=${isLocked} .value=${shown} @input=${keep} @change=${enter}></textarea>`;
  }
  const select = isNumeric(field) || isTimeOfDay(field) ? selectAll : nothing;
  const tap =
    usesKeypad(field) && !isLocked ? () => attempt('keypad', () => fieldActions.openKeypad(form, entry)) : select;
  return html`<input type=${inputType(field)} inputmode=${keyboard(field)} enterkeyhint="done" autocomplete="off"
    ?data-scan-field=${isBarcodeField(field) && !isLocked}
    autocorrect=${form.isSearch || field.type === 'email' || isBarcodeField(field) ? 'off' : nothing}
    aria-label=${label} placeholder=${hint} aria-required=${!!field.validate?.req} aria-invalid=${!!wrong}
    aria-description=${wrong || nothing} ?readonly=${isLocked} .value=${shown}
    @input=${keep} @change=${enter} @keydown=${endTyping} @focus=${select} @click=${tap}>`;
}

function button(entry: FormEntry, name: string, icon: string, run: () => unknown) {
  const text = translate(name, translate(labelOf(entry)));
  return commandButton({ text, icon, iconOnly: true, enabled: !entry.field.disablebutton, allowsDoubleTap: true, run });
}

const hasStepper = (field: DynamicModalField): boolean => !field.range && (isAmount(field) || isTimeOfDay(field));

/** The button behind the input: of a lookup, or the one that unlocks it. */
function mainButton(form: OpenForm, entry: FormEntry) {
  const { field } = entry;
  if (field.lookup || field.click) {
    return button(entry, 'Choose %1', field.icon ?? 'search', () => fieldActions.pick(form, entry));
  }
  const unlock = () => {
    entry.isUnlocked.value = true;
  };
  return field.enableable ? button(entry, 'Edit %1', 'compose', unlock) : nothing;
}

function picked(form: OpenForm, entry: FormEntry): TemplateResult {
  const click = () => attempt('lookup', () => fieldActions.pick(form, entry));
  const { text: value, field, errorMessage } = entry;
  return pickInput({
    label: labelOf(entry),
    value,
    placeholder: field.desc,
    error: errorMessage.value,
    onClick: click,
  });
}

/** One input with its label, its buttons and what is wrong with it. */
export function fieldView(form: OpenForm, entry: FormEntry): TemplateResult {
  const { field } = entry;
  const isStepped = hasStepper(field);
  if (field.disabled && (field.lookup || field.click) && !isStepped) return picked(form, entry);
  const scan = field.barcode ? button(entry, 'Scan %1', 'barcode', () => fieldActions.scan(form, entry)) : nothing;
  const value = html`${box(form, entry)}${scan}`;
  const step = (way: 1 | -1) => fieldActions.stepField(form, entry, way);
  const line = isStepped
    ? stepper({ label: labelOf(entry), onStep: step, enabled: !field.disablebutton, icon: field.icon }, value)
    : html`<div class="editorLine">${value}${mainButton(form, entry)}</div>`;
  return html`
    <div class="field">
      <span ?hidden=${field.noLabel}>${translate(labelOf(entry))}</span>
      ${line}
    </div>
    ${errorMessage(entry.errorMessage.value)}`;
}
