import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { messagesForm as form } from '#forms/messages/messagesForm';
import * as messagesListTemplate from '#templates/messages/messagesListTemplate';
import '#styles/shared/messages.css';

const noMessages = ['No Messages', 'No messages exist in the current folder'] as const;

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
      empty: noMessages,
    })}`,
);
