import { html, nothing, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { repeat } from 'lit/directives/repeat.js';
import { translate } from '#session/language/translation';
import { button, type Command, visibleCommands } from '../controls/commands';
import { drawer } from '../shell/shellDrawer';
import { shell } from '../shell/shellState';
import { type MessageDialog, message } from './message';
import { getOpenModals, type OpenModal } from './modals';
import { spinner } from './spinner';

/** By default, the last button is highlighted, because it is next to the thumb. */
function modalButtons(commands: readonly Command[]) {
  const visible = visibleCommands(commands);
  const defaultCommand = visible.length > 1 ? visible.at(-1) : undefined;
  const highlightedCommand = visible.find(({ primary }) => primary) ?? defaultCommand;
  const draw = (command: Command) => button({ ...command, primary: command === highlightedCommand });
  return html`<div class="sheetBar" ?hidden=${!visible.length}>${visible.map(draw)}</div>`;
}

/** The title is translated here. `message` has already translated its texts, and `button` translates its own. */
function modalView({ serial, draw, close }: OpenModal) {
  const { id, title, content, buttons = [{ text: 'Close', run: close }], layout = '' } = draw();
  const heading = translate(title || 'Please choose');
  const closeOnTapBeside = ({ target, currentTarget }: Event) =>
    layout === 'actionSheet' && target === currentTarget && close();
  return html`
    <div class="layer modal ${layout}" id=${id ?? `modal${serial}`} @click=${closeOnTapBeside}>
      <section class="sheet" role="dialog" aria-modal="true" aria-label=${heading} tabindex="-1">
        <h2 class="sheetTitle" ?hidden=${!title}>${heading}</h2>
        <div class="sheetBody">${content}</div>
        ${modalButtons(buttons)}
      </section>
    </div>`;
}

function submitAnswer(event: SubmitEvent, { answer }: MessageDialog): void {
  event.preventDefault();
  const { input1 } = (event.currentTarget as HTMLFormElement).elements as unknown as Record<string, HTMLInputElement>;
  const buttonNumber = Number((event.submitter as HTMLButtonElement).value);
  answer(buttonNumber, input1?.value ?? '');
}

function questionButtonClass(index: number, isFirstDangerous: boolean): string {
  if (index === 0 && isFirstDangerous) return 'danger';
  const highlightedIndex = isFirstDangerous ? 1 : 0;
  return index === highlightedIndex ? '' : 'quiet';
}

const questionButton = (label: string, index: number, isFirstDangerous: boolean) =>
  html`<button class=${questionButtonClass(index, isFirstDangerous)} value=${index + 1}>${label}</button>`;

/** A text with several lines, such as an error to be copied, gets a larger field. */
const questionField = ({ field = '', secret }: MessageDialog) =>
  field.includes('\n')
    ? html`<textarea name="input1" rows="4" data-focus aria-labelledby="messageText" .value=${field}></textarea>`
    : html`<input name="input1" type=${secret ? 'password' : 'text'} data-focus
        autocomplete=${secret === 'lockWord' ? 'one-time-code' : 'off'} aria-labelledby="messageText" .value=${field}>`;

const messageView = (dialog: MessageDialog) => html`
  <div class="layer message">
    <form class="sheet" role="alertdialog" aria-modal="true" aria-labelledby="messageTitle" aria-describedby="messageText"
      tabindex="-1" @submit=${(event: SubmitEvent) => submitAnswer(event, dialog)}>
      <h2 id="messageTitle" ?hidden=${!dialog.title}>${dialog.title}</h2>
      <p id="messageText">${dialog.text}</p>
      ${dialog.field === undefined ? nothing : questionField(dialog)}
      <div class="sheetBar">${dialog.buttons.map((label, index) => questionButton(label, index, dialog.danger))}</div>
    </form>
  </div>`;

/**
 * Without the "Cancel" button, a user with a bad network would have to wait for minutes until a request fails, perhaps
 * in front of a customer.
 */
function busyIndicator() {
  const cancel = spinner.cancelAction();
  return html`
    <div class="busy" role="status" aria-label=${translate('Please wait')}>
      <i></i>
      ${cancel ? button({ text: 'Cancel', run: cancel }) : nothing}
    </div>`;
}

function toastView() {
  const toast = message.currentToast();
  return html`
    <p class="toast ${toast?.position ?? ''}" role="status" style="--offset: ${toast?.offset ?? 0}px">${toast?.text}${toast?.commands.map((command) => button(command))}</p>`;
}

/** Everything that can lie over the page, from the lowest to the topmost. */
export function allDialogs(): TemplateResult {
  const dialog = message.currentDialog();
  return html`
    ${shell.isDrawerOpen ? drawer() : nothing}
    ${repeat(getOpenModals(), ({ serial }) => serial, modalView)}
    ${spinner.isSpinning() ? busyIndicator() : nothing}
    ${dialog ? keyed(dialog, messageView(dialog)) : nothing}
    ${toastView()}`;
}
