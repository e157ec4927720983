import '#styles/shared/messages.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { Chat } from '#database/rows';
import { messageFilter } from '#forms/messages/folders';
import { messagesForm as form } from '#forms/messages/messagesForm';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { shorten } from '#values/text/shorten';
import { isValidKey } from '#values/varcheck';

function party({ chtype, chmobile, chfrom, chfromname, chto, chtoname }: Chat): string {
  if (chtype === 'SMS') return chmobile || chfrom;
  if (messageFilter.folder !== 'inbox' || chfrom === current.user.ccode) return chtoname || chto;
  return chfromname || chfrom;
}

const rowClass = ({ chread }: Chat): string => (chread === 'Y' ? 'messageRow' : 'messageRow messageUnread');

function row(letter: Chat) {
  const { chtype, chread, chsubject, chmessage, chnumber, chdateiso, chtime } = letter;
  return html`
    <div>
      <b>${chtype === 'SMS' ? chmessage : chsubject}</b>
      <span class="sub">${dates.display(chdateiso)} ${measures.displayTime(chtime)} - ${party(letter)}</span>
      ${isValidKey(chnumber) ? html`<span class="sub">${chnumber}</span>` : nothing}
      ${chtype === 'SMS' ? nothing : html`<p class="messageStart">${shorten(chmessage, chread === 'N' ? 90 : 96)}</p>`}
    </div>
    ${icon('next')}`;
}

const messagesListTemplate = { rowClass, row };

const noMessages = ['No Messages', 'No messages exist in the current folder'] as const;

export default page(
  form,
  { title: form.getFolder, forceTitle: true },
  () => html`
    ${toolbar(form.commands)}
    ${list('messagesList', {
      rows: form.messages,
      template: messagesListTemplate,
      onTap: form.read,
      onPull: form.syncReceive,
      searchable: true,
      emptyText: noMessages,
    })}`,
);
