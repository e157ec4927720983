import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { messagesForm as form } from '#forms/messages/messagesForm';
import { translate } from '#session/language/translation';
import * as messagesListTemplate from '#templates/messages/messagesListTemplate';
import '#styles/shared/messages.css';

const noMessages = () => html`
  <div class="empty">
    <h2>${translate('No Messages')}</h2>
    <p>${translate('No messages exist in the current folder')}</p>
  </div>`;

export default page(
  form,
  { title: form.getFolder, forceTitle: true },
  () => html`
    ${toolbar(form.commands)}
    ${list('messagesList', {
      rows: form.messages,
      template: messagesListTemplate,
      tap: form.read,
      pull: form.syncReceive,
      searchable: true,
      empty: '',
    })}
    ${form.messages.isFilled && !form.messages.rows.length ? noMessages() : ''}`,
);
