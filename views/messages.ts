import '#styles/shared/messages.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { Chat } from '#database/rows';
import { listed } from '#forms/messages/folders';
import { messagesForm as form } from '#forms/messages/messagesForm';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { shorten } from '#values/text/shorten';
import { isKey } from '#values/varcheck';

function party({ chtype, chmobile, chfrom, chfromname, chto, chtoname }: Chat): string {
  if (chtype === 'SMS') return chmobile || chfrom;
  if (listed.folder !== 'inbox' || chfrom === current.user.ccode) return chtoname || chto;
  return chfromname || chfrom;
}

const look = ({ chread }: Chat): string => (chread === 'Y' ? 'messageRow' : 'messageRow messageUnread');

function row(letter: Chat) {
  const { chtype, chread, chsubject, chmessage, chnumber, chdateiso, chtime } = letter;
  return html`
    <div>
      <b>${chtype === 'SMS' ? chmessage : chsubject}</b>
      <span class="sub">${dates.display(chdateiso)} ${measures.clock(chtime)} - ${party(letter)}</span>
      ${isKey(chnumber) ? html`<span class="sub">${chnumber}</span>` : nothing}
      ${chtype === 'SMS' ? nothing : html`<p class="messageStart">${shorten(chmessage, chread === 'N' ? 90 : 96)}</p>`}
    </div>
    ${icon('next')}`;
}

const messagesListTemplate = { look, row };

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
