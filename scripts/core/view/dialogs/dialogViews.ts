import { html, nothing, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { repeat } from 'lit/directives/repeat.js';
import { translate } from '#session/language/translation';
import { button, type Command, visibleCommands } from '../controls/commands';
import { drawer } from '../shell/shellDrawer';
import { shell } from '../shell/shellState';
import { type Dialog, message } from './message';
import { type OpenModal, openModals } from './modals';
import { spinner } from './spinner';

/** The last button is the filled one, at the thumb's end, unless another one asks for that or it can't be undone. */
function modalButtons(commands: readonly Command[]) {
  const shown = visibleCommands(commands);
  const filled = shown.find(({ primary }) => primary) ?? (shown.length > 1 ? shown.at(-1) : undefined);
  const draw = (command: Command) => button({ ...command, primary: command === filled });
  return html`<div class="sheetBar" ?hidden=${!shown.length}>${shown.map(draw)}</div>`;
}

function modal({ serial, draw, close }: OpenModal) {
  const { id, title, content, buttons = [{ text: 'Close', run: close }], layout = '' } = draw();
  const name = translate(title || 'Please choose');
  const tapBeside = ({ target, currentTarget }: Event) =>
    layout === 'actionSheet' && target === currentTarget && close();
  return html`
    <div class="layer modal ${layout}" id=${id ?? `modal${serial}`} @click=${tapBeside}>
      <section class="sheet" role="dialog" aria-modal="true" aria-label=${name} tabindex="-1">
        <h2 class="sheetTitle" ?hidden=${!title}>${name}</h2>
        <div class="sheetBody">${content}</div>
        ${modalButtons(buttons)}
      </section>
    </div>`;
}

/** Pressing Enter in the field is the first answer. */
function answerDialog(event: SubmitEvent, { answer }: Dialog): void {
  event.preventDefault();
  const { input1 } = (event.currentTarget as HTMLFormElement).elements as unknown as Record<string, HTMLInputElement>;
  answer(Number((event.submitter as HTMLButtonElement).value), input1?.value ?? '');
}

/** The first answer is the filled one, unless it can't be undone: then the safe one is. */
function dialogButton(label: string, position: number, danger: boolean) {
  const look = position === 0 && danger ? 'danger' : position === (danger ? 1 : 0) ? '' : 'quiet';
  return html`<button class=${look} value=${position + 1}>${label}</button>`;
}

/** An error to be copied has several lines, which the usual field would run together. */
const dialogField = ({ field = '', secret }: Dialog) =>
  field.includes('\n')
    ? html`<textarea name="input1" rows="4" data-focus aria-labelledby="messageText" .value=${field}></textarea>`
    : html`<input name="input1" type=${secret ? 'password' : 'text'} data-focus
        autocomplete=${secret === 'lockWord' ? 'one-time-code' : 'off'} aria-labelledby="messageText" .value=${field}>`;

const dialog = (shown: Dialog) => html`
  <div class="layer message">
    <form class="sheet" role="alertdialog" aria-modal="true" aria-labelledby="messageTitle" aria-describedby="messageText"
      tabindex="-1" @submit=${(event: SubmitEvent) => answerDialog(event, shown)}>
      <h2 id="messageTitle" ?hidden=${!shown.title}>${shown.title}</h2>
      <p id="messageText">${shown.text}</p>
      ${shown.field === undefined ? nothing : dialogField(shown)}
      <div class="sheetBar">${shown.buttons.map((label, position) => dialogButton(label, position, shown.danger))}</div>
    </form>
  </div>`;

/** Over a network that hangs, an answer may take minutes to fail: whoever stands before a customer can't wait for that. */
function busy() {
  const end = spinner.cancelAction();
  return html`
    <div class="busy" role="status" aria-label=${translate('Please wait')}>
      <i></i>
      ${end ? button({ text: 'Cancel', run: end }) : nothing}
    </div>`;
}

function toast() {
  const shown = message.currentToast();
  return html`
    <p class="toast ${shown?.position ?? ''}" role="status" style="--offset: ${shown?.offset ?? 0}px">${shown?.text}${shown?.commands.map((offer) => button(offer))}</p>`;
}

/** Everything that can lie over the page, from the bottom up. */
export function allDialogs(): TemplateResult {
  const question = message.currentDialog();
  return html`
    ${shell.drawerOpen ? drawer() : nothing}
    ${repeat(openModals(), ({ serial }) => serial, modal)}
    ${spinner.isSpinning() ? busy() : nothing}
    ${question ? keyed(question, dialog(question)) : nothing}
    ${toast()}`;
}
