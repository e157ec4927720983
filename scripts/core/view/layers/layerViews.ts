import { html, nothing, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { repeat } from 'lit/directives/repeat.js';
import { translate } from '#session/language/translation';
import { drawer } from '../shell/shellDrawer';
import { shell } from '../shell/shellState';
import { actionSheet, sheetAnswers } from './actionSheet';
import { type Dialog, message } from './message';
import { type ModalButton, modals, openModals } from './modals';
import { getProgress, spinner } from './spinner';

/** The last button is the filled one, at the thumb's end, unless it can't be undone. */
function modalButton({ text, click, danger, disabled }: ModalButton, position: number, { length }: ModalButton[]) {
  const look = danger ? 'danger' : position < length - 1 || length === 1 ? 'quiet' : '';
  return html`<button type="button" class=${look} ?disabled=${disabled} @click=${click}>${translate(text)}</button>`;
}

const close: ModalButton = { text: 'Close', click: () => modals.close() };

const modal = ({ id, hidden, view }: ReturnType<typeof openModals>[number]) => html`
  <div class="layer modal" id=${id} ?hidden=${hidden}>
    <section class="sheet" role="dialog" aria-modal="true" aria-labelledby="${id}Title" tabindex="-1">
      <h2 class="sheetTitle" id="${id}Title">${translate(view.title)}</h2>
      <div class="sheetBody">${view.content}</div>
      <div class="sheetBar" ?hidden=${view.buttons?.length === 0}>${(view.buttons ?? [close]).map(modalButton)}</div>
    </section>
  </div>`;

/** For work that shows how far it is; it goes when the work is done. */
modals.define('progressModal', () => {
  const { value, maximum } = getProgress();
  return {
    title: 'Please wait',
    content: html`<progress aria-label=${translate('Progress')} max=${maximum} .value=${value}></progress>`,
    buttons: [],
  };
});

const answer = (text: string) => html`
  <button type="button" class="quiet wide" @click=${() => actionSheet.actionCall(text)}>${translate(text)}</button>`;

const sheet = () => html`
  <div class="layer actionSheet" id="globalActionSheet" @click=${leave}>
    <section class="sheet" role="dialog" aria-modal="true" aria-label=${translate('Please choose')} tabindex="-1">
      ${sheetAnswers().map(answer)}
    </section>
  </div>`;

/** A tap beside the answers is a "Cancel". */
function leave(event: Event): void {
  if (event.target === event.currentTarget) actionSheet.actionCall('Cancel');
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
    : html`<input name="input1" type=${secret ? 'password' : 'text'} autocomplete="off" data-focus
        aria-labelledby="messageText" .value=${field}>`;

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

const busy = () => html`<div class="busy" role="status" aria-label=${translate('Please wait')}><i></i></div>`;

function toast() {
  const shown = message.toast();
  return html`
    <p class="toast ${shown?.position ?? ''}" role="status" style="--offset: ${shown?.offset ?? 0}px">${shown?.text}</p>`;
}

/** Everything that can lie over the page, from the bottom up. */
export function layers(): TemplateResult {
  const question = message.dialog();
  return html`
    ${shell.drawerOpen ? drawer() : nothing}
    ${repeat(openModals(), ({ id }) => id, modal)}
    ${actionSheet.isActionSheetOpen() ? sheet() : nothing}
    ${spinner.isSpinning() ? busy() : nothing}
    ${question ? keyed(question, dialog(question)) : nothing}
    ${toast()}`;
}
