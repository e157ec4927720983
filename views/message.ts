import { html, nothing } from 'lit';
import { button, buttonGroup, toolbar } from '#core/view/controls/commands';
import { pickInput, textInput } from '#core/view/controls/inputs';
import { labelledValues } from '#core/view/controls/labelledValues';
import { richText } from '#core/view/controls/richText';
import { attempt } from '#core/view/dialogs/attempt';
import { page } from '#core/view/pages/page';
import type { MessageDraft } from '#forms/messages/draft';
import { messageForm as form } from '#forms/messages/messageForm';
import { translate } from '#session/language/translation';
import '#styles/shared/messages.css';

const { state } = form;

const field = (name: keyof MessageDraft, label: string, options: Partial<Parameters<typeof textInput>[0]> = {}) =>
  textInput({
    label,
    value: state.draft[name],
    error: form.errors()[name],
    onChange: (text) => form.updateDraft({ [name]: text }),
    saveDraft: (text) => form.storeDraftWhileTyping({ [name]: text }),
    ...options,
  });

const recipientField = (name: keyof MessageDraft, label: string, type?: 'email' | 'tel') => html`
  <div class="messagePeople">
    <div>${field(name, label, { type, noAutocorrect: true })}</div>
    ${button({ text: `${translate('Lookup')}: ${translate(label)}`, icon: 'people', iconOnly: true, run: () => form.lookup(name) })}
  </div>`;

function headerFields() {
  const { type, attachments } = state.request;
  if (type === 'SMS') return recipientField('mobile', 'Number', 'tel');
  if (type !== 'Email') return html`${recipientField('to', 'To')}${field('subject', 'Subject')}`;
  return html`
    ${recipientField('to', 'To', 'email')}
    <div class="columns">${recipientField('cc', 'CC', 'email')}${recipientField('bcc', 'BCC', 'email')}</div>
    ${pickInput({
      label: 'Attachments',
      value: attachments,
      placeholder: 'Select Attachment',
      onClick: () => attempt('Attachments', form.selectAttachment),
    })}
    ${field('subject', 'Subject')}`;
}

const isNew = () => state.request.action === 'New';

/** A message with HTML formatting can't be edited, only sent. */
const writingView = () => html`
  ${isNew() ? buttonGroup(form.types) : html`<h2 class="messageAction">${translate(state.request.action ?? '')}</h2>`}
  ${headerFields()}
  ${state.request.isHtml ? html`<div class="card messageBody">${richText(state.draft.message)}</div>` : field('message', 'Message', { lines: 5 })}`;

const readingView = ({ from, to, mobile, subject, message }: MessageDraft) => html`
  <section class="card">
    ${labelledValues([
      ['From', from],
      ['To', to],
      ['Number', mobile],
      ['Subject', subject],
    ])}
    <p class="messageBody">${message}</p>
  </section>`;

function messageView() {
  if (state.phase === 'loading') return nothing;
  if (state.phase === 'gone')
    return html`<p class="empty">${translate('This message is no longer on this device.')}</p>`;
  return form.isReading() ? readingView(state.draft) : writingView();
}

export default page(
  form,
  { title: () => (form.isReading() ? 'Read' : 'Send Message'), forceTitle: true, fillsScreen: true },
  () => html`
    ${state.phase === 'ready' && form.isReading() ? toolbar(form.actions) : nothing}
    <div class="pane messageSheet">${messageView()}</div>
    <div class="messageFoot">${form.footer.map((command) => button(command))}</div>`,
);
