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

/**
 * Returns with whom the user has exchanged a message: the sender of a message in the inbox, or else the recipient. A
 * text message has a telephone number.
 */
function otherPerson({ chtype, chmobile, chfrom, chfromname, chto, chtoname }: Chat): string {
  if (chtype === 'SMS') return chmobile || chfrom;
  if (messageFilter.folder !== 'inbox' || chfrom === current.user.ccode) return chtoname || chto;
  return chfromname || chfrom;
}

const rowClass = ({ chread }: Chat): string => (chread === 'Y' ? 'messageRow' : 'messageRow messageUnread');

function row(message: Chat) {
  const { chtype, chread, chsubject, chmessage, chnumber, chdateiso, chtime } = message;
  return html`
    <div>
      <b>${chtype === 'SMS' ? chmessage : chsubject}</b>
      <span class="sub">${dates.display(chdateiso)} ${measures.displayTime(chtime)} - ${otherPerson(message)}</span>
      ${isValidKey(chnumber) ? html`<span class="sub">${chnumber}</span>` : nothing}
      ${chtype === 'SMS' ? nothing : html`<p class="messageStart">${shorten(chmessage, chread === 'N' ? 90 : 96)}</p>`}
    </div>
    ${icon('next')}`;
}

const messagesListTemplate = { rowClass, row };

/** The heading and the text that are shown for an empty folder. */
const emptyText = ['No Messages', 'No messages exist in the current folder'] as const;

/** The page that lists the messages of a folder. */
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
      emptyText,
    })}`,
);
